/*
 * Asks for confirmation and then finalises one comment by its id and version. The dialog closes
 * whether the request succeeds or fails, so a failure is told through onNotice on the page behind
 * it. After a success the parent receives the new status and version and refreshes its list.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { trackOutcome } from '#core/telemetry/track-outcome.ts';
import { describeGrowthError } from '#growth/model/growth-errors.ts';
import { publishTermComment } from '../../client/term-comments.ts';
import type { ClassTermComment } from '../../contract/term-comments.ts';

interface PublishDialogProps {
  open: boolean;
  comment: ClassTermComment;
  onClose: () => void;
  onPublished: (stored: Pick<ClassTermComment, 'status' | 'version'>) => Promise<void>;
  onNotice: (notice: string) => void;
}

export function PublishDialog({ open, comment, onClose, onPublished, onNotice }: PublishDialogProps) {
  const { commentId, version, fullName } = comment;
  const { isSaving, save } = useSaving({ wordsFor: describeGrowthError, say: onNotice });

  async function publish() {
    if (commentId === null || version === null) return;
    // Only the request is tracked; closing and refreshing lie outside the measured outcome.
    const write = () => trackOutcome('term_comment_published', () => publishTermComment(commentId, version));
    await save(async () => {
      // `finally` passes a failure on, so onPublished runs only after a success, and `save` still
      // learns of the error.
      const stored = await write().finally(onClose);
      void onPublished({ status: stored.status, version: stored.version });
    }, '评语定稿失败，请稍后重试');
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      title="确认定稿"
      description={`定稿后将无法直接编辑「${fullName}」的评语；后续修改需通过带原因的更正流程并全程留痕。确定要定稿吗？`}
      cancellable
      footer={
        <Button loading={isSaving} loadingText="确认定稿" onClick={() => void publish()}>
          确认定稿
        </Button>
      }
    />
  );
}
