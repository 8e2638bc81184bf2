import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { REMARK_MAX_LENGTH } from '../../../contract/displays.ts';

export interface DeviceRemarkDialogProps {
  open: boolean;
  name: string;
  value: string;
  busy: boolean;
  error: string;
  onChange(remark: string): void;
  onClose(): void;
  onSave(): void;
}

export function DeviceRemarkDialog(props: DeviceRemarkDialogProps) {
  const { open, name, value, busy, error, onChange, onClose, onSave } = props;
  return (
    <Dialog
      open={open}
      width="sm"
      title="设备备注"
      description={name}
      busy={busy}
      onClose={onClose}
      onSubmit={onSave}
      cancellable
      footer={
        <Button type="submit" loading={busy}>
          保存备注
        </Button>
      }
    >
      <Field label="备注内容" hint={`${value.length}/${REMARK_MAX_LENGTH} · 留空保存可清除备注，备注仅教师可见。`}>
        <Textarea
          rows={3}
          maxLength={REMARK_MAX_LENGTH}
          placeholder="例如：808 教室前屏"
          value={value}
          readOnly={busy}
          onChange={({ target }) => onChange(target.value)}
        />
      </Field>
      {error ? (
        <p role="alert" className="mt-2 text-bad text-small">
          {error}
        </p>
      ) : null}
    </Dialog>
  );
}
