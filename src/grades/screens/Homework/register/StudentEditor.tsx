/*
 * Lets a teacher keep a note on one student and record, take back or judge that student's
 * submission. The editor starts at the note and replaces it with one of two further dialogs;
 * neither leads back to the note. Changes to the row run through useSaving, carry a version taken
 * from the current row and hand the answer to onSaved, so that the parent can show it. Typed text
 * belongs to its own step, which is why closing or moving on goes through useLeaving first.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { StatusBadge, type StatusBadgeTone } from '#core/kit/StatusBadge.tsx';
import { StoredNow } from '#core/kit/StoredNow.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { useEdits } from '#core/use-edits.ts';
import {
  recordCheckinSubmission,
  reviewSubmission,
  saveStudentNote,
  voidCheckinSubmission,
} from '../../../client/checkin-tasks.ts';
import { uploadTaskPicture } from '../../../client/task-pictures.ts';
import {
  type CheckinTask,
  LONGEST_ANSWER,
  LONGEST_REMARK,
  PICTURE_TYPES,
  type ReviewTarget,
  type SubmissionPayload,
  type SubmissionStatus,
  type TaskSubmission,
} from '../../../contract/checkin.ts';
import { isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { formatTaskTime } from '../../../model/task-labels.ts';
import { nameOf } from '../../../model/task-submissions.ts';
import { TaskPicture } from './TaskPicture.tsx';

interface StudentEditorProps {
  task: CheckinTask;
  /**
   * May be replaced by a newer one while a step is on screen; the steps read versions and stored
   * texts from it anew at each render.
   */
  row: TaskSubmission;
  /** Notes and submissions can be changed. */
  isOpen: boolean;
  /**
   * Whether the dialog is shown, whereas isOpen tells whether anything in it may be changed.
   */
  open: boolean;
  onClose: () => void;
  /** Shows the saved row, and says what was done. */
  onSaved: (saved: Partial<TaskSubmission>, notice: string) => void;
  /** Somebody else was quicker: reads the row again, so that the next try knows it. */
  onStale: () => unknown;
}

/** Does what was asked for, but asks first when something typed would be lost. */
function useLeaving(isTyped: boolean) {
  // Reports the typed text to the page as well, since the question below is asked only for ways
  // out that use the returned function.
  useUnsavedWork(isTyped);
  // With nothing typed, go runs at once. Otherwise the answer decides, and a refusal leaves
  // everything as it was.
  return (go: () => unknown) => {
    if (!isTyped || window.confirm('填写的内容还没有保存，继续会丢失。是否继续？')) go();
  };
}

/** What the teacher does about one student: a note, and what there is to do about the submission. */
export function StudentEditor(props: StudentEditorProps) {
  // A review step is named by its target, so after the two checks below step can be passed on as
  // the target. The state starts at the note on mounting and is not reset when open changes.
  const [step, setStep] = useState<'note' | 'submission' | ReviewTarget>('note');
  if (step === 'note') return <NoteStep {...props} onStep={setStep} />;
  if (step === 'submission') return <SubmissionStep {...props} />;
  return <ReviewStep {...props} target={step} />;
}

/**
 * Typed as a Record over the statuses, so a new status does not compile until it has a badge.
 */
const SUBMISSION_BADGES: Record<SubmissionStatus, { label: string; tone: StatusBadgeTone }> = {
  PENDING: { label: '未提交', tone: 'muted' },
  VOID: { label: '已更正为未提交', tone: 'muted' },
  SUBMITTED: { label: '已提交', tone: 'info' },
  APPROVED: { label: '已通过', tone: 'success' },
  REVISION_REQUIRED: { label: '待订正', tone: 'warning' },
};

/** Where a tick from the student's own hand tells something. */
const asksForAnswer = (task: CheckinTask, { version }: TaskSubmission) =>
  version > 0 || task.mode !== 'ONE_CLICK' || task.assignmentType === 'ELECTRONIC' || isChainCheckinTask(task);

/**
 * onStep is taken out of the props because only this step can move on to another.
 */
function NoteStep({ onStep, ...props }: StudentEditorProps & { onStep: (step: 'submission' | ReviewTarget) => void }) {
  const { task, row, isOpen, open, onClose, onSaved } = props;
  const edits = useEdits({ remark: row.remark ?? '' });
  const { remark } = edits.form;
  const { isSaving, message, save } = useSaving({ readAgain: props.onStale });
  // Trimmed, so a blank added at the end does not count: 'late ' against a stored 'late' is not
  // typed. While the dialog is not shown nothing counts.
  const leave = useLeaving(open && remark.trim() !== (row.remark ?? ''));
  const close = () => leave(onClose);
  const name = nameOf(row, '该学生');
  const { student, status, version } = row;

  const saveNote = () =>
    save(async () => {
      // The note goes by assignmentVersion, which is separate from the version of the submission
      // that record and takeBack send.
      const saved = await saveStudentNote(task.id, row.studentId, row.assignmentVersion, remark);
      // The answer calls its fields status and version, names that the row uses for the
      // submission. They are renamed here, since handing them on unchanged would overwrite the
      // submission's status and version with those of the note.
      const noted = { assignmentStatus: saved.status, assignmentVersion: saved.version, remark: saved.remark };
      onSaved(noted, `已保存 ${name} 的备注。`);
    }, '保存备注失败，请稍后重试');

  function record() {
    // A ONE_CLICK task needs no content and is recorded right here with an empty payload. Any
    // other mode needs a text or a picture, which SubmissionStep asks for.
    if (task.mode !== 'ONE_CLICK') return onStep('submission');
    void save(async () => {
      onSaved(await recordCheckinSubmission(task.id, row.studentId, version, {}), `已记录 ${name} 的提交。`);
    }, '记录提交失败，请稍后重试');
  }
  // Voids the submission under the version on screen and hands the resulting row to onSaved. It
  // starts from a single click, so the question in useLeaving appears only when a note is typed.
  const takeBack = () =>
    save(async () => {
      // Sent along with the request as the reason; the teacher is not asked for one.
      const reason = '教师在任务明细中更正为未提交';
      const voided = await voidCheckinSubmission(task.id, row.studentId, version, reason);
      onSaved(voided, `已将 ${name} 更正为未提交，原记录仍保留。`);
    }, '更正提交状态失败，请稍后重试');

  const badge = SUBMISSION_BADGES[status];
  // Without isOpen there is no submit handler and the note is only shown. The buttons depend on
  // the status: SUBMITTED can be approved, sent back or voided; APPROVED offers nothing; PENDING,
  // VOID and REVISION_REQUIRED can be recorded, but only while the task is IN_PROGRESS. Each of
  // these buttons passes through leave, so an unsaved note is asked about first.
  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isSaving}
      title={`快速备注 ${student?.name?.trim() || '未命名学生'}`}
      onSubmit={isOpen ? saveNote : undefined}
      footer={
        isOpen ? (
          <>
            <Button variant="secondary" disabled={isSaving} onClick={close}>
              取消
            </Button>
            <Button type="submit" loading={isSaving}>
              保存备注
            </Button>
          </>
        ) : (
          <Button variant="secondary" onClick={close}>
            关闭
          </Button>
        )
      }
    >
      <Field label="备注" error={message} hint={isOpen ? undefined : '发布后才可修改；结束或提交后停止登记。'}>
        <StoredNow name="备注" value={edits.unseen('remark')} />
        <LimitedTextarea
          data-unwatched
          quiet
          maxLength={LONGEST_REMARK}
          value={remark}
          onValueChange={(text) => edits.change({ remark: text })}
          disabled={!isOpen || isSaving}
        />
      </Field>
      {asksForAnswer(task, row) && (
        <section aria-label="学生提交" className="mt-4 border-line border-t pt-3">
          <h3 className="flex items-center gap-2 font-semibold text-ink text-small">
            学生提交
            <StatusBadge tone={badge.tone}>{badge.label}</StatusBadge>
            {row.submittedAt && (
              <span className="font-normal text-ink-3 text-note">{formatTaskTime(row.submittedAt)}</span>
            )}
          </h3>
          <Answer row={row} />
          {isOpen && (
            <div className="mt-2 flex flex-wrap gap-2">
              {status === 'SUBMITTED' ? (
                <>
                  <Button
                    variant="secondary"
                    size="sm"
                    disabled={isSaving}
                    onClick={() => leave(() => onStep('APPROVED'))}
                  >
                    通过
                  </Button>
                  <Button
                    variant="secondary"
                    size="sm"
                    disabled={isSaving}
                    onClick={() => leave(() => onStep('REVISION_REQUIRED'))}
                  >
                    退回订正
                  </Button>
                  <Button variant="secondary" size="sm" disabled={isSaving} onClick={() => leave(takeBack)}>
                    更正为未提交
                  </Button>
                </>
              ) : (
                status !== 'APPROVED' &&
                task.status === 'IN_PROGRESS' && (
                  <Button variant="secondary" size="sm" disabled={isSaving} onClick={() => leave(record)}>
                    记录提交
                  </Button>
                )
              )}
            </div>
          )}
        </section>
      )}
    </Dialog>
  );
}

function Answer({ row: { payload, feedback, student } }: { row: TaskSubmission }) {
  // The three parts are independent, and each is left out when it is missing. A submission can
  // thus show only feedback, or nothing at all.
  return (
    <>
      {payload?.text && <p className="mt-1 whitespace-pre-wrap break-words text-ink">{payload.text}</p>}
      {payload?.assetRef && (
        <div className="mt-2">
          <TaskPicture assetRef={payload.assetRef} alt={`${student?.name ?? '学生'}提交的图片`} />
        </div>
      )}
      {feedback && <p className="mt-1 text-small">老师评语：{feedback}</p>}
    </>
  );
}

/** Enters a text or picture that the student brought by another way. */
function SubmissionStep(props: StudentEditorProps) {
  const { task, row, open, onClose, onSaved } = props;
  // Starts from the text already stored, so that a new entry after a correction need not be typed
  // from the beginning.
  const edits = useEdits({ text: row.payload?.text ?? '' });
  const { text } = edits.form;
  // Undefined until a file is chosen, and again if the choice is cleared, because files?.[0] then
  // finds nothing.
  const [picture, setPicture] = useState<File>();
  const { isSaving, message, setMessage, save } = useSaving({ readAgain: props.onStale });
  const leave = useLeaving(open && text.trim() !== (row.payload?.text ?? ''));
  const close = () => leave(onClose);
  const name = nameOf(row, '该学生');
  // Any mode other than TEXT is handled as a picture here; NoteStep records ONE_CLICK without
  // coming to this step.
  const asksForText = task.mode === 'TEXT';

  function record() {
    // Both checks put their text where a failed save would show its own, and return before any
    // request is made.
    if (asksForText && !text.trim()) return setMessage('请填写学生提交的文字内容。');
    if (!asksForText && !picture) return setMessage('请选择学生提交的图片。');
    void save(async () => {
      // The upload has to come first, because its result is the payload that is recorded. If it
      // fails, the line that records is not reached. A picture can only be set through the file
      // field, so a text task takes the other branch.
      const answer: SubmissionPayload = picture ? await uploadTaskPicture(task.id, picture) : { text: text.trim() };
      onSaved(await recordCheckinSubmission(task.id, row.studentId, row.version, answer), `已记录 ${name} 的提交。`);
    }, '记录提交失败，请稍后重试');
  }

  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isSaving}
      title={`记录 ${name} 的${asksForText ? '文字内容' : '图片'}`}
      onSubmit={record}
      footer={<Confirmation label="确认记录" isSaving={isSaving} onClose={close} />}
    >
      <Field label={asksForText ? '文字内容' : '图片'} error={message} required>
        <StoredNow name="内容" value={edits.unseen('text')} />
        {asksForText ? (
          <LimitedTextarea
            data-unwatched
            quiet
            maxLength={LONGEST_ANSWER}
            value={text}
            onValueChange={(typed) => edits.change({ text: typed })}
            disabled={isSaving}
          />
        ) : (
          <TextInput
            type="file"
            accept={PICTURE_TYPES.join()}
            disabled={isSaving}
            onChange={(event) => setPicture(event.target.files?.[0])}
            className="py-1.5"
          />
        )}
      </Field>
    </Dialog>
  );
}

/**
 * Words for each target of a review. The labels say whether feedback is optional or required, but
 * the rule itself is isMissing in ReviewStep, so the two have to change together.
 */
const REVIEWS = {
  APPROVED: {
    title: '通过作业',
    description: '可选：请填写批改评语，以鼓励学生或提供评价。',
    label: '评语 (选填)',
    placeholder: '例如：作图规范，书写工整。',
    notice: (name: string) => `已通过 ${name} 的作业。`,
  },
  REVISION_REQUIRED: {
    title: '退回订正',
    description: '请输入给学生的订正具体要求或修改建议，这能够帮助他们更有效地修改。',
    label: '订正建议 (必填)',
    placeholder: '例如：请补充第三题的计算过程。',
    notice: (name: string) => `已退回 ${name} 订正。`,
  },
};

function ReviewStep({ target, ...props }: StudentEditorProps & { target: ReviewTarget }) {
  const { task, row, open, onClose, onSaved } = props;
  // Starts empty even if the row already has feedback; what is entered here is sent as the new
  // feedback.
  const [feedback, setFeedback] = useState('');
  // Keeps the row as it was when this step began, since useState ignores later values. If the
  // version moves from 3 to 4 meanwhile, StoredNow gets the feedback now stored, or an empty text
  // if there is none; with an unchanged version it gets undefined.
  const [begunFrom] = useState(row);
  const { isSaving, message, save } = useSaving({ readAgain: props.onStale });
  const name = nameOf(row, '该学生');
  // Compared with nothing instead of the stored feedback, because the field starts empty.
  const leave = useLeaving(open && feedback.trim() !== '');
  const close = () => leave(onClose);
  const review = REVIEWS[target];
  // Sending back needs a text that is more than blanks; approval goes through without one.
  const isMissing = target === 'REVISION_REQUIRED' && !feedback.trim();

  function judge() {
    // Repeats the condition that disables the button, so that the rule does not depend on the
    // button alone.
    if (isMissing) return;
    void save(async () => {
      // Uses the version of the current row, not of begunFrom: once the row has been read again
      // after a conflict, the next try carries the new version. Blank feedback is sent as null.
      const judged = await reviewSubmission(task.id, row.studentId, row.version, target, feedback.trim() || null);
      onSaved(judged, review.notice(name));
    }, '批改提交失败，请稍后重试');
  }

  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isSaving}
      title={`${review.title}：${name}`}
      description={review.description}
      onSubmit={judge}
      footer={<Confirmation label="确认批改" isSaving={isSaving} isMissing={isMissing} onClose={close} />}
    >
      <Field label={review.label} error={message}>
        <StoredNow name="评语" value={row.version === begunFrom.version ? undefined : (row.feedback ?? '')} />
        <LimitedTextarea
          data-unwatched
          quiet
          maxLength={LONGEST_REMARK}
          value={feedback}
          onValueChange={setFeedback}
          placeholder={review.placeholder}
          disabled={isSaving}
        />
      </Field>
    </Dialog>
  );
}

/**
 * The footer shared by SubmissionStep and ReviewStep. The confirming button has no click handler,
 * because as a submit button it leads to the onSubmit given to the Dialog.
 */
function Confirmation({
  label,
  isSaving,
  isMissing = false,
  onClose,
}: {
  label: string;
  isSaving: boolean;
  /**
   * Blocks only the confirming button; cancelling stays possible. SubmissionStep leaves it out and
   * reports missing content as a message instead.
   */
  isMissing?: boolean;
  onClose: () => void;
}) {
  return (
    <>
      <Button variant="secondary" disabled={isSaving} onClick={onClose}>
        取消
      </Button>
      <Button type="submit" loading={isSaving} disabled={isMissing}>
        {label}
      </Button>
    </>
  );
}
