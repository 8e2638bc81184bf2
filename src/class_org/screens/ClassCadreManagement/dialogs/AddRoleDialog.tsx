/*
 * Collects a position name and a department and adds the position to the chart. Both inputs live
 * in local state, and each render combines them with the store into one flag, `canAdd`, which
 * disables the button and also guards `add`. The write goes through `change`; selecting the new
 * position, the message and closing follow only when it succeeds, so a refused edit leaves the
 * form open with its text.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { rolesOf } from '../../../model/cadre/cadre-store.ts';
import { addCadreRole } from '../../../model/cadre/edit-cadre-store.ts';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

export function AddRoleDialog({ open, about }: CadreDialogProps<'addRole'>) {
  const { chart, close, change, selectRole, say, isLocked } = useCadreWorkspace();
  const [name, setName] = useState('');
  const { groups } = chart.store;
  const [groupId, setGroupId] = useState(about.groupId);
  const role = name.trim();
  // The comparison uses the trimmed name and must match exactly: with “班长” in the chart, “ 班长 ” is
  // taken.
  const isTaken = rolesOf(chart.store).includes(role);
  // `groupId` is copied from `about` when the component mounts, so it's checked against the
  // current departments in case the chosen one is no longer there.
  const canAdd = !isLocked && role !== '' && !isTaken && groups.some(({ id }) => id === groupId);

  function add() {
    if (!canAdd || !change((store) => addCadreRole(store, groupId, role))) return;
    selectRole(role);
    say(`已添加自定义岗位“${role}”。`);
    close('addRole');
  }

  return (
    <Dialog
      open={open}
      onClose={() => close('addRole')}
      onSubmit={add}
      title="新增班干部岗位"
      description="岗位会放入选定部门，并出现在组织架构图中。"
      cancellable
      footer={
        <Button type="submit" disabled={!canAdd}>
          添加岗位
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="岗位名称" error={isTaken ? '岗位名称已存在' : chart.editError}>
          <TextInput
            value={name}
            disabled={isLocked}
            placeholder="例如：信息委员"
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        <Field label="所属部门">
          <Select value={groupId} disabled={isLocked} onChange={(event) => setGroupId(event.target.value)}>
            {groups.map(({ id, label }) => (
              <option key={id} value={id}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
      </div>
    </Dialog>
  );
}
