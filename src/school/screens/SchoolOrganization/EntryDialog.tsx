/*
 * Form for adding or editing one directory member. Its state and actions come from the directory
 * object of useDirectory, so the dialog keeps nothing itself: inputs send partial patches through
 * change, and submitting calls save without arguments. Both cases share the form, with isEditing
 * choosing the title.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { StoredNow } from '#core/kit/StoredNow.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_REASON } from '../../contract/units.ts';
import { UnitOptions } from './UnitOptions.tsx';
import type { Directory } from './use-directory.ts';

/**
 * Each name is the draft key that the input reads and that change patches, so it must match a
 * property of the draft. What remains besides name and label is spread onto the input. The const
 * assertion keeps the names literal, so draft[name] type-checks.
 */
const FIELDS = [
  { name: 'displayName', label: '姓名', maxLength: 60 },
  { name: 'title', label: '职务', maxLength: 60, placeholder: '如：年级主任' },
  { name: 'staffNo', label: '校内工号', maxLength: 40 },
  { name: 'email', label: '邮箱', maxLength: 254, type: 'email' },
  { name: 'phone', label: '手机号', maxLength: 30, type: 'tel' },
] as const;

export function EntryDialog({ directory }: { directory: Directory }) {
  // A name of blanks trims to nothing and keeps the save button disabled; the other fields do not
  // hold it back. unseen is asked about the text fields in FIELDS, not about the unit or the
  // reason.
  const { isOpen, isEditing, isBusy, draft, tree, change, unseen, close, save } = directory;
  return (
    <Dialog
      open={isOpen}
      onClose={close}
      busy={isBusy}
      title={isEditing ? '编辑通讯录成员' : '添加通讯录成员'}
      description="手工成员不会自动创建登录账号；可在后续邀请或 SSO 开通流程中绑定。"
      onSubmit={() => void save()}
      cancellable
      footer={
        <Button type="submit" disabled={!draft.displayName.trim()} loading={isBusy}>
          保存
        </Button>
      }
    >
      <div className="grid gap-3 sm:grid-cols-2">
        {FIELDS.map(({ name, label, ...input }) => (
          <Field key={name} label={label}>
            <StoredNow name={label} value={unseen(name)} />
            <TextInput {...input} value={draft[name]} onChange={({ target }) => change({ [name]: target.value })} />
          </Field>
        ))}
        <Field label="主部门">
          <Select value={draft.unitId} onChange={({ target }) => change({ unitId: target.value })}>
            <option value="">暂不分配</option>
            <UnitOptions tree={tree} />
          </Select>
        </Field>
        <Field label="变更原因" className="sm:col-span-2">
          <TextInput
            maxLength={LONGEST_REASON}
            value={draft.reason}
            onChange={({ target }) => change({ reason: target.value })}
          />
        </Field>
      </div>
    </Dialog>
  );
}
