import { type ReactNode, useState } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { isStale } from '#roster/client/request.ts';
import { LONGEST_REASON, SHORTEST_REASON } from '#roster/contract.ts';
import type { StudentDialogProps } from '../StudentDialogs.tsx';
import { useStudentPage } from '../student-page.ts';

interface MembershipDialogProps extends StudentDialogProps {
  title: string;
  description: string;
  /** Where the student goes. */
  target?: { label: string; classes: ClassRecord[]; missing: string };
  /** 转班, for the reason's label and messages. */
  action: string;
  placeholder: string;
  done: string;
  write: (reason: string, targetClassId: string) => Promise<void>;
  /** In place of the button that sends the form. */
  submitButton?: (submit: () => void, isSaving: boolean) => ReactNode;
}

/** Changes which class a student belongs to, and says why. Class and reason stay until it has worked. */
export function MembershipDialog(props: MembershipDialogProps) {
  const { open, onClose, title, description, target, action, placeholder, done, write, submitButton } = props;
  const { rereadStudent, rereadProfile } = useStudentPage();
  const [targetClassId, setTargetClassId] = useState('');
  const [reason, setReason] = useState('');
  const { isSaving, message, setMessage, save } = useSaving();

  function close() {
    setMessage('');
    onClose();
  }

  function submit() {
    const givenReason = reason.trim();
    if (target && !targetClassId) return setMessage(target.missing);
    if (givenReason.length < SHORTEST_REASON) return setMessage(`请填写${action}原因（至少 2 个字）。`);
    return save(async () => {
      try {
        await write(givenReason, targetClassId);
      } catch (error) {
        // With the record as it is now the next try can work.
        if (isStale(error)) void rereadStudent();
        throw error;
      }
      setTargetClassId('');
      setReason('');
      onClose();
      toastSuccess(done);
      void rereadStudent();
      void rereadProfile(); // its figures are those of the class
    }, `${action}失败，请稍后重试`);
  }

  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isSaving}
      onSubmit={submitButton ? undefined : submit}
      title={title}
      description={description}
      cancellable
      footer={
        submitButton?.(submit, isSaving) ?? (
          <Button type="submit" loading={isSaving} loadingText="正在提交…">
            确认{action}
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-3">
        {target && (
          <Field label={target.label}>
            <Select value={targetClassId} onChange={(event) => setTargetClassId(event.target.value)}>
              <option value="">请选择班级</option>
              {target.classes.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </Select>
          </Field>
        )}
        <Field label={`${action}原因`}>
          <Textarea
            value={reason}
            maxLength={LONGEST_REASON}
            placeholder={placeholder}
            onChange={(event) => setReason(event.target.value)}
          />
        </Field>
        {message && (
          <p role="alert" className="text-bad text-small">
            ⚠ {message}
          </p>
        )}
      </div>
    </Dialog>
  );
}
