/*
 * Shows one student's term comment and lets a teacher write, save, finalize or correct it. The
 * text isn't kept here but in the drafts of the parent, and the state of that draft decides
 * between plain reading and the form. A save reports its course to the draft as started and then
 * as succeeded, failed or in conflict. Publishing and correcting have dialogs of their own, and
 * like a save they end in onWritten, by which the parent brings its list up to date.
 */
import { ArrowLeft } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { StoredNow } from '#core/kit/StoredNow.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { isVersionConflictError } from '#core/request/errors.ts';
import { classifyGrowthError, describeGrowthError } from '#growth/model/growth-errors.ts';
import { saveTermComment } from '../../client/term-comments.ts';
import { type ClassTermComment, LONGEST_TERM_COMMENT } from '../../contract/term-comments.ts';
import type { TermSelection } from '../../contract.ts';
import { withMaterial } from '../../model/comment-material.ts';
import {
  canCorrectTermComment,
  canPublishTermComment,
  normalizeTermSelection,
  type TermCommentEditorAction,
  validateTermCommentBody,
} from '../../model/term-comments-page.ts';
import { CommentBadge } from './CommentBadge.tsx';
import { CommonComments } from './CommonComments.tsx';
import { CorrectionDialog } from './CorrectionDialog.tsx';
import { PublishDialog } from './PublishDialog.tsx';
import type { CommentDrafts } from './use-comment-drafts.ts';
import { isSameTerm, type WrittenComment } from './use-comment-list.ts';

interface CommentEditorProps {
  classId: string;
  comment: ClassTermComment;
  /**
   * Where a save goes. It may be unusable or differ from loadedTerm, as the fields can be edited
   * at any moment.
   */
  typedTerm: TermSelection;
  /**
   * The term that the shown comment belongs to. The draft is filed under it, and publishing and
   * correcting apply to it.
   */
  loadedTerm: TermSelection;
  /**
   * Held by the parent, so that a text outlives this editor, for instance when a save fails after
   * another student was chosen.
   */
  drafts: CommentDrafts;
  mayWrite: boolean;
  /**
   * Takes the term along because a save may go to one that isn't loaded.
   */
  onWritten: (term: TermSelection, written: WrittenComment) => Promise<void>;
  onNotice: (notice: string) => void;
  /** Somebody else was quicker: reads the comments again. */
  onStale: () => Promise<unknown>;
  /** On phones: to the list of students. */
  onBack: () => void;
}

export function CommentEditor(props: CommentEditorProps) {
  const { classId, comment, typedTerm, loadedTerm, drafts, mayWrite, onWritten, onNotice, onStale, onBack } = props;
  const { studentId, fullName, hasLeft, status } = comment;
  const dialogs = useDialogs<'publish' | 'correct'>();
  const frame = useRef<HTMLElement>(null);
  const draft = drafts.draftOf(loadedTerm, studentId);
  // No draft counts as idle, so the rest needs to know only one case of nobody writing.
  const editor = draft?.editor ?? { kind: 'idle' };
  const isIdle = editor.kind === 'idle';
  const isSaving = editor.kind === 'saving';
  /** What somebody else has stored since she began is shown: she may replace it. */
  const isNewestShown = draft !== undefined && draft.begunFrom.version !== comment.version;
  const act = (action: TermCommentEditorAction) => drafts.act(loadedTerm, studentId, action);

  // What is written in takes the focus along when it goes.
  const wasWriting = useRef(false);
  // When the focused textarea is removed, the browser leaves the focus on the body, and keyboard
  // users would have to start from the top. The test for the body keeps this from stealing a focus
  // that has already gone elsewhere.
  useEffect(() => {
    if (isIdle && wasWriting.current && document.activeElement === document.body) {
      // The edit button stands last in the header, after the back button, so it is the one that
      // gets the focus when it is drawn.
      [...(frame.current?.querySelectorAll<HTMLElement>('header button') ?? [])].at(-1)?.focus();
    }
    // Noted only after the check, which thus sees the state before this change. It begins as
    // false, so merely opening a student moves no focus.
    wasWriting.current = !isIdle;
  }, [isIdle]);

  // Stores the text as a draft. The editor and comment used here are those of the render in which
  // the button was pressed: the actions sent on the way don't alter the body that is checked and
  // stored.
  async function save() {
    // A text in conflict can't be sent until the newer version stands beside it; otherwise it
    // would replace something the teacher hasn't seen.
    if (editor.kind === 'idle' || editor.kind === 'saving' || (editor.kind === 'conflict' && !isNewestShown)) return;
    // After a lost connection the same text is sent again by pressing again.
    if (editor.kind !== 'editing') act({ type: 'CHANGE', body: editor.body });
    // Comes before the checks, so that a fault found by them ends the save just as a failed
    // request does, with the text kept and a message below it.
    act({ type: 'SAVE_STARTED' });
    const fault = validateTermCommentBody(editor.body);
    if (fault) return act({ type: 'SAVE_FAILED', message: fault });
    // If this is the loaded term and the student has a comment of version 3, then 3 is sent as the
    // expected version. For another term, or without a stored comment, null is sent.
    const term = normalizeTermSelection(typedTerm);
    if (!term) return act({ type: 'SAVE_FAILED', message: '请先填写有效的学年与学期，再保存草稿。' });
    // Of a term that is typed but not loaded nothing is known: what is stored there is not to be overwritten.
    const expectedVersion = isSameTerm(term, loadedTerm) && comment.commentId ? comment.version : null;
    // The list is later given this same trimmed text, so it shows what was sent and not what stood
    // in the field.
    const body = editor.body.trim();
    try {
      // The id is taken out because the list calls it commentId; the other stored fields are
      // passed on under their own names.
      const { id, ...stored } = await saveTermComment({ classId, studentId, ...term, body, expectedVersion });
      act({ type: 'SAVE_SUCCEEDED' });
      await onWritten(term, { studentId, commentId: id, body, ...stored });
    } catch (error) {
      const message = describeGrowthError(error, '草稿保存失败，请稍后重试');
      const isConflict = classifyGrowthError(error) === 'conflict';
      // Awaited before the conflict is reported, so that the newer text can already be there when
      // the message appears. For a term that isn't loaded, rereading the list would show nothing
      // of the conflict.
      if (isConflict && isSameTerm(term, loadedTerm)) await onStale();
      // Not every conflict is about versions: the others keep the message described for them.
      act({
        type: isConflict ? 'SAVE_CONFLICT' : 'SAVE_FAILED',
        message: isVersionConflictError(error) ? '内容已在别处更新' : message,
      });
    }
  }

  // While idle, a published comment has no edit button and is changed through the correction
  // dialog. If the comment has become correctable while a text is being written, the form offers
  // the correction in place of saving and hands the written text to the dialog.
  return (
    <article ref={frame} className="flex min-w-0 flex-col gap-4 px-5 py-4 max-md:px-4">
      <header className="flex min-h-control flex-wrap items-center gap-x-3 gap-y-2">
        <Button variant="ghost" size="sm" className="-ml-2.5 md:hidden" onClick={onBack}>
          <ArrowLeft />
          学生
        </Button>
        <h2 className="font-semibold text-ink text-lead">
          {fullName}
          {hasLeft ? '（已离班）' : ' '}的期末评语
        </h2>
        <CommentBadge comment={comment} />
        {mayWrite && isIdle && status !== 'PUBLISHED' && (
          <Button
            variant={status ? 'secondary' : 'primary'}
            className="ml-auto"
            onClick={() => drafts.begin(loadedTerm, comment)}
          >
            {status ? '编辑草稿' : '撰写评语'}
          </Button>
        )}
      </header>

      {isIdle ? (
        <p className="max-w-[38em] whitespace-pre-wrap text-ink">
          {comment.body || <span className="text-ink-3">尚未撰写评语。</span>}
        </p>
      ) : (
        <>
          {isNewestShown && <StoredNow name="评语" value={comment.body} />}
          <Field label="评语正文" required>
            <LimitedTextarea
              data-unwatched
              autoFocus
              className="[&>textarea]:min-h-37"
              maxLength={LONGEST_TERM_COMMENT}
              value={editor.body}
              disabled={isSaving}
              placeholder="结合右侧行为、考勤与成绩素材撰写评语…"
              onValueChange={(body) => act({ type: 'CHANGE', body })}
            />
          </Field>
          {(editor.kind === 'conflict' || editor.kind === 'error') && (
            <p role="alert" className="text-bad text-small">
              ⚠ {editor.message}
              {editor.kind === 'conflict' && `（你的草稿已保留，请${isNewestShown ? '核对' : '刷新'}后再保存）`}
            </p>
          )}
          <div className="flex flex-wrap items-center justify-end gap-2">
            <CommonComments
              disabled={isSaving}
              onChoose={(text) => act({ type: 'CHANGE', body: withMaterial(editor.body, [text]) })}
            />
            <Button variant="secondary" disabled={isSaving} onClick={() => act({ type: 'CANCEL' })}>
              取消
            </Button>
            {canCorrectTermComment(comment) ? (
              <Button onClick={() => dialogs.show('correct')}>更正定稿</Button>
            ) : (
              <Button
                loading={isSaving}
                loadingText="保存草稿"
                disabled={editor.body.length > LONGEST_TERM_COMMENT}
                onClick={() => void save()}
              >
                保存草稿
              </Button>
            )}
          </div>
        </>
      )}

      {mayWrite && isIdle && (canPublishTermComment(comment) || canCorrectTermComment(comment)) && (
        <div className="flex justify-end gap-2 border-line border-t pt-4">
          {canPublishTermComment(comment) && <Button onClick={() => dialogs.show('publish')}>定稿</Button>}
          {canCorrectTermComment(comment) && (
            <Button variant="secondary" onClick={() => dialogs.show('correct')}>
              更正定稿
            </Button>
          )}
        </div>
      )}
      <PublishDialog
        open={dialogs.open === 'publish'}
        comment={comment}
        onClose={dialogs.close}
        onPublished={(stored) => onWritten(loadedTerm, { studentId, ...stored })}
        onNotice={onNotice}
      />
      {dialogs.openings.correct && (
        <CorrectionDialog
          key={dialogs.openings.correct}
          open={dialogs.open === 'correct'}
          comment={comment}
          written={isIdle ? undefined : editor.body}
          onClose={dialogs.close}
          onCorrected={(stored) => {
            // With a stored result the correction has gone through and the draft is done with.
            // Without one the written text stays.
            if (stored) act({ type: 'CANCEL' });
            // Runs in both cases, since the parent should read the list again either way.
            // Spreading a missing result adds nothing, and only the student's id is passed.
            return onWritten(loadedTerm, { studentId, ...stored });
          }}
        />
      )}
    </article>
  );
}
