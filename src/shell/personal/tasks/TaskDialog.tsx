/*
 * Shows one task as a form in a dialog, with the caller's own fields above the shared ones. The
 * draft belongs to the caller: each edit leaves as a partial change and returns through the draft
 * prop. Submitting checks and tidies the values, runs onSave inside useSaving, and closes the
 * dialog once onSave has resolved.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { PriorityPicker } from './PriorityPicker.tsx';
import { defaultTaskCategory, type PersonalTask, personalTaskLimits } from './personal-task.ts';
import { TodoAttachmentsField } from './TodoAttachmentsField.tsx';

/**
 * What onSave receives. The remark may be null here, while a draft holds a string because a text
 * field needs one.
 */
type TaskDetails = Pick<PersonalTask, 'title' | 'dueOn' | 'priority' | 'category' | 'remark' | 'attachments'>;

/** A task as its fields have it. */
export type TaskDraft = TaskDetails & { remark: string };

/** One task as a form. What is asked above its priority differs: those fields are the children. */
export function TaskDialog({
  open,
  title,
  description,
  saveLabel,
  draft,
  onDraftChange,
  onSave,
  failureText,
  onClose,
  children,
}: {
  open: boolean;
  title: string;
  description: string;
  saveLabel: string;
  draft: TaskDraft;
  /**
   * Gets only the fields that changed, so the caller must merge them into its draft rather than
   * replace it.
   */
  onDraftChange: (changes: Partial<TaskDraft>) => void;
  onSave: (task: TaskDetails) => void | Promise<void>;
  failureText: (error: unknown) => string;
  onClose: () => void;
  children: ReactNode;
}) {
  const { isSaving, message, setMessage, save } = useSaving({ wordsFor: failureText });
  // Set by the attachments field, and keeps the save button disabled until the upload has ended.
  const [uploading, setUploading] = useState(false);
  // A title of nothing but blanks becomes empty and blocks saving. One that is too long is cut
  // without a word, unlike the remark, which is refused.
  const name = draft.title.trim().slice(0, personalTaskLimits.title);
  const remark = draft.remark.trim();

  function submit() {
    // The same conditions that disable the button, checked again because submitting arrives
    // through the Dialog's onSubmit and not through a click handler.
    if (!name || !draft.dueOn) return;
    // Measured after trimming, and a remark of exactly the limit passes. Returning here means that
    // nothing is saved and the dialog stays open with its message.
    if (remark.length > personalTaskLimits.remark) {
      setMessage(`备注说明超出 ${personalTaskLimits.remark} 字限制。`);
      return;
    }
    void save(async () => {
      // A category of only blanks trims to an empty string and so becomes the default.
      const category = draft.category.trim().slice(0, personalTaskLimits.category) || defaultTaskCategory;
      // The draft is spread first so that the tidied values replace its raw ones. An empty remark
      // is handed on as null.
      await onSave({ ...draft, title: name, category, remark: remark || null });
      // Not reached when onSave rejects, so the form stays open with its entries.
      onClose();
    });
  }

  return (
    <Dialog
      open={open}
      title={title}
      description={description}
      onClose={onClose}
      onSubmit={submit}
      busy={isSaving}
      cancellable
      footer={
        <Button
          type="submit"
          // A file on its way would miss the task.
          disabled={!name || !draft.dueOn || uploading}
          loading={isSaving}
          loadingText="正在保存…"
        >
          {saveLabel}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        {children}
        <PriorityPicker value={draft.priority} onChange={(priority) => onDraftChange({ priority })} />
        <Field label="备注说明（可选）">
          <LimitedTextarea
            maxLength={personalTaskLimits.remark}
            value={draft.remark}
            onValueChange={(text) => onDraftChange({ remark: text })}
            placeholder="可直接粘贴通知内容或补充细节"
          />
        </Field>
        <TodoAttachmentsField
          attachments={draft.attachments}
          onChange={(attachments) => onDraftChange({ attachments })}
          onUploadingChange={setUploading}
          disabled={isSaving}
        />
        {message ? (
          <p role="alert" className="rounded-control bg-bad-soft px-3 py-2 text-bad text-small">
            {message}
          </p>
        ) : null}
      </div>
    </Dialog>
  );
}
