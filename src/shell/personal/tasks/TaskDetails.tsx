/*
 * Draws the remark, the attachments and an optional error line of a task form, and words the
 * refusal of an overlong remark. It keeps no state: values come in as props, and edits go out
 * through the callbacks.
 */
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { personalTaskLimits, type TaskAttachment } from './personal-task.ts';
import { TodoAttachmentsField } from './TodoAttachmentsField.tsx';

/**
 * Gives an empty string when the remark fits, which suits a message prop that shows nothing when
 * empty. Blanks at both ends don't count, and a remark of exactly the limit passes.
 */
export function tooLongRemark(remark: string): string {
  return remark.trim().length > personalTaskLimits.remark ? `备注说明超出 ${personalTaskLimits.remark} 字限制。` : '';
}

/** The lower half of both dialogs for a task: remark, files, and why it could not be saved. */
export function TaskDetails({
  remark,
  onRemarkChange,
  attachments,
  onAttachmentsChange,
  disabled,
  message,
}: {
  remark: string;
  onRemarkChange: (remark: string) => void;
  attachments: TaskAttachment[];
  onAttachmentsChange: (attachments: TaskAttachment[]) => void;
  /**
   * Reaches the attachments only; the remark can still be edited.
   */
  disabled: boolean;
  message: string;
}) {
  return (
    <>
      <Field label="备注说明（可选）">
        <LimitedTextarea
          maxLength={personalTaskLimits.remark}
          value={remark}
          onValueChange={onRemarkChange}
          placeholder="可直接粘贴通知内容或补充细节"
        />
      </Field>
      <TodoAttachmentsField attachments={attachments} onChange={onAttachmentsChange} disabled={disabled} />
      {message ? (
        <p role="alert" className="rounded-control bg-bad-soft px-3 py-2 text-bad text-small">
          {message}
        </p>
      ) : null}
    </>
  );
}
