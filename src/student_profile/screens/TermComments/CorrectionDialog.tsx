/*
 * Lets a teacher replace the text of a finalised comment, with a reason. The text and the reason
 * live in local state, while the comment prop may be renewed by the parent during the dialog. A
 * press checks both, sends them with the version of that prop, then closes and hands the stored
 * text to the parent. After a conflict the dialog stays open and the parent reads again, so that
 * the next press carries the newer version.
 */
import { useState } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { StoredNow } from '#core/kit/StoredNow.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { classifyGrowthError, describeGrowthError } from '#growth/model/growth-errors.ts';
import { GrowthReasonDialog } from '#growth/parts/GrowthReasonDialog.tsx';
import { correctTermComment } from '../../client/term-comments.ts';
import { type ClassTermComment, LONGEST_TERM_COMMENT } from '../../contract/term-comments.ts';
import { validateCorrectionReason, validateTermCommentBody } from '../../model/term-comments-page.ts';

interface CorrectionDialogProps {
  open: boolean;
  comment: ClassTermComment;
  /** What she was writing when somebody else finalised it. */
  written: string | undefined;
  onClose: () => void;
  /** Reads the comments again; what is stored by now is shown meanwhile. */
  onCorrected: (stored?: Pick<ClassTermComment, 'body' | 'version'>) => Promise<void>;
}

/** Changes a finalised comment and says why. */
export function CorrectionDialog({ open, comment, written, onClose, onCorrected }: CorrectionDialogProps) {
  // Keeps the comment of the first render. Later props do not alter it, so a differing version
  // further down shows that somebody has saved meanwhile.
  const [begunFrom] = useState(comment);
  // Only a missing text falls back to the stored one; an emptied draft stays empty.
  const [body, setBody] = useState(written ?? comment.body);
  const [reason, setReason] = useState('');
  const { isSaving, message, setMessage, save } = useSaving({ wordsFor: describeGrowthError });
  // Text brought along in `written` counts as changed from the start if it differs from the stored
  // comment.
  const isChanged = body !== begunFrom.body;
  useUnsavedWork(open && isChanged);

  function close() {
    if (!isChanged || window.confirm('更正的文字还没有保存，关闭后将丢失。是否继续？')) onClose();
  }

  async function correct() {
    // The version is that of the current prop, not of begunFrom: if a reload brings 4 in place of
    // 3, the next press sends 4.
    const { commentId, version } = comment;
    if (commentId === null || version === null) return;
    // The text is checked first, so a fault in the reason shows only once the text passes.
    const fault = validateTermCommentBody(body) ?? validateCorrectionReason(reason);
    if (fault) return setMessage(fault);
    await save(async () => {
      const stored = await correctTermComment(commentId, version, body.trim(), reason.trim()).catch((error) => {
        // Otherwise every further press would fail, too.
        if (classifyGrowthError(error) === 'conflict') void onCorrected();
        // Thrown again so that the closing below is skipped and what she wrote stays in the
        // dialog.
        throw error;
      });
      onClose();
      void onCorrected({ body: body.trim(), version: stored.version });
    }, '评语更正失败，请稍后重试');
  }

  return (
    <GrowthReasonDialog
      open={open}
      title="更正已定稿评语"
      description="更正会保留旧文与新文并写入审计，请填写更正原因（2-500 字）。"
      reason={reason}
      submitLabel="确认更正"
      busy={isSaving}
      error={message}
      onOpenChange={(isOpen) => !isOpen && close()}
      onReasonChange={setReason}
      onConfirm={() => void correct()}
    >
      {begunFrom.version !== comment.version && <StoredNow name="评语" value={comment.body} />}
      <Field label="更正后的评语全文" required className="mb-3">
        <LimitedTextarea
          data-unwatched
          className="[&>textarea]:min-h-26"
          maxLength={LONGEST_TERM_COMMENT}
          value={body}
          onValueChange={setBody}
        />
      </Field>
    </GrowthReasonDialog>
  );
}
