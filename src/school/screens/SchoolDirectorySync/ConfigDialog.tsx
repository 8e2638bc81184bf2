/*
 * Edits how one provider's directory is synced: its schedule, whether it is on, and an optional
 * secret. The dialog holds no state of its own. Each change sends a whole new draft up through
 * onChange and the parent hands it back, so one object decides both whether the dialog is open and
 * what a submit saves. A null draft means closed.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { PasswordInput } from '#core/kit/PasswordInput.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { DirectorySyncConfig, SsoProviderKind } from '../../contract/sign-on.ts';

/**
 * The two settings that are compared with the stored ones on save. The secret stays out, as the
 * form starts it blank and has no earlier value to compare.
 */
export type SyncPlan = Pick<DirectorySyncConfig, 'schedule' | 'status'>;

export interface DirectorySyncConfigDraft extends SyncPlan {
  providerId: string;
  providerName: string;
  /**
   * Chooses the hints; DINGTALK alone adds the quota warning under the schedule.
   */
  providerKind: SsoProviderKind;
  /** As it was when the dialog opened. */
  before: SyncPlan;
  /** Empty keeps the stored one. */
  directorySecret: string;
}

/**
 * A kind without an entry gets the general hint, through the ?? where the field is drawn.
 */
const secretHints: Partial<Record<SsoProviderKind, string>> = {
  WECOM: '可以填写另一个自建应用的 Secret，由它读取通讯录，它的可见范围应是全校；保存后不回显。',
  DINGTALK: '钉钉不需要，留空。',
  LARK: '飞书不需要，留空。',
};

interface ConfigDialogProps {
  draft: DirectorySyncConfigDraft | null;
  /**
   * Key of the write in progress on the whole page, '' when idle. Any key marks the dialog busy,
   * but only one starting with 'config:' makes the save button spin.
   */
  busy: string;
  onChange: (draft: DirectorySyncConfigDraft) => void;
  onSave: (draft: DirectorySyncConfigDraft) => void;
  onClose: () => void;
}

export function ConfigDialog({ draft, busy, onChange, onSave, onClose }: ConfigDialogProps) {
  const isBusy = busy !== '';
  // Both selects hand back plain strings, so a comparison narrows each to its literal type. An
  // unexpected value ends as MANUAL or DISABLED, which starts nothing.
  return (
    <Dialog
      open={draft !== null}
      busy={isBusy}
      onClose={onClose}
      onSubmit={() => draft && onSave(draft)}
      title="配置通讯录同步"
      description={draft && `${draft.providerName}。外部平台只管理来源资料，Kelvo 权限保持独立。`}
      cancellable
      footer={
        <Button type="submit" loading={busy.startsWith('config:')}>
          保存
        </Button>
      }
    >
      {draft && (
        <div className="grid gap-3">
          <Field
            label="同步计划"
            hint={
              draft.providerKind === 'DINGTALK' &&
              '钉钉按月计算接口调用次数，学校的所有程序合用。每小时同步一次，部门多时可能用完当月的次数。'
            }
          >
            <Select
              value={draft.schedule}
              onChange={({ target }) =>
                onChange({ ...draft, schedule: target.value === 'HOURLY' ? 'HOURLY' : 'MANUAL' })
              }
            >
              <option value="MANUAL">仅手动</option>
              <option value="HOURLY">每小时</option>
            </Select>
          </Field>
          <Field label="同步状态">
            <Select
              value={draft.status}
              onChange={({ target }) =>
                onChange({ ...draft, status: target.value === 'ACTIVE' ? 'ACTIVE' : 'DISABLED' })
              }
            >
              <option value="DISABLED">停用</option>
              <option value="ACTIVE">启用</option>
            </Select>
          </Field>
          <Field
            label="通讯录专用密钥（可选）"
            hint={secretHints[draft.providerKind] ?? '仅在平台要求通讯录专用凭证时填写；保存后不回显。'}
          >
            <PasswordInput
              value={draft.directorySecret}
              onChange={({ target }) => onChange({ ...draft, directorySecret: target.value })}
              autoComplete="new-password"
              placeholder="留空时保留现有密钥"
            />
          </Field>
        </div>
      )}
    </Dialog>
  );
}
