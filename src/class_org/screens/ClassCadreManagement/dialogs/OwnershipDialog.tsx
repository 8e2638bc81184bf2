/*
 * Lists the positions of one department and moves each to another as soon as its select changes.
 * The department is looked up in the store on every render, so a position that has been moved away
 * drops out of the list by itself. Deletion is handed to the `remove` dialog with the position as
 * its selection. Local state remembers one position, which gets the focus in the chart when the
 * dialog is finished.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Select } from '#core/kit/Select.tsx';
import { moveCadreRoleToGroup } from '../../../model/cadre/edit-cadre-store.ts';
import { focusInChart } from '../chart/focus-in-chart.ts';
import { EditError } from '../EditError.tsx';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

/** The positions of one department, each to be given to another one. */
export function OwnershipDialog({ open: isOpen, about }: CadreDialogProps<'ownership'>) {
  const { chart, open, close, change, isLocked } = useCadreWorkspace();
  const { groupId, role: asked } = about;
  // Starts as the position the dialog was opened for and is replaced by each successful move, so
  // the last one moved wins. When neither exists, `finish` leaves the chart's focus alone.
  const [moved, setMoved] = useState(asked);
  const { groups } = chart.store;
  // If the department is no longer in the store this is undefined, and the optional chaining below
  // renders an empty list.
  const group = groups.find(({ id }) => id === groupId);

  function finish() {
    close('ownership');
    if (moved) focusInChart({ kind: 'role', nodeId: '', role: moved });
  }

  return (
    <Dialog
      open={isOpen}
      onClose={finish}
      title="编辑岗位归属"
      description="调整所属部门或删除空缺岗位，操作后立即保存。"
      footer={<Button onClick={finish}>完成</Button>}
    >
      <EditError />
      <h3 className="mb-2 font-semibold text-ink text-small">{group?.label} · 岗位归属</h3>
      <ul className="border-line border-y">
        {group?.roles.map((role) => (
          <li key={role} className="flex items-center gap-2 border-line py-1.5 not-first:border-t">
            <span className="min-w-0 flex-1 text-ink wrap-anywhere">{role}</span>
            <Select
              small
              aria-label={`${role}所属部门`}
              data-initial-focus={role === asked || undefined}
              className="w-36"
              value={group.id}
              disabled={isLocked}
              onChange={(event) => {
                const target = event.target.value;
                // The select is bound to `group.id`, so after a refused move it shows the present
                // department again, and `moved` keeps its former value.
                if (change((store) => moveCadreRoleToGroup(store, role, target))) setMoved(role);
              }}
            >
              {groups.map(({ id, label }) => (
                <option key={id} value={id}>
                  {label}
                </option>
              ))}
            </Select>
            <Button
              variant="danger"
              size="sm"
              aria-label={`删除岗位 ${role}`}
              disabled={isLocked}
              onClick={() => open('remove', { selection: { kind: 'role', nodeId: group.id, role } })}
            >
              删除岗位
            </Button>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}
