/*
 * Enters a first score for a student who has none in this exam. The items of the exam are read,
 * the fields edit a local draft, and submit checks that draft before it is sent. After a
 * successful save the form is locked and the page's scores are read again, so the dialog stays
 * open to tell whether they have caught up.
 */
import { useState } from 'react';
import { useClosing } from '#core/page/use-closing.ts';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { trackOutcome } from '#core/telemetry/track-outcome.ts';
import { listExamItems } from '../../../client/exams.ts';
import { enterScore } from '../../../client/scores.ts';
import type { Exam } from '../../../contract/exams.ts';
import type { ExamScore } from '../../../contract/scores.ts';
import { totalProblem } from '../../../model/score-check.ts';
import { WITHOUT_CLASS } from '../../../model/statistics/class-comparison.ts';
import type { GradeCentre } from '../use-grade-centre.ts';
import { SavedNote, ScoreDialog, ScoreSubject } from './ScoreDialog.tsx';
import { ScoreFields } from './ScoreFields.tsx';
import { draftProblem, EMPTY_DRAFT, hasChanged, writtenScore } from './score-draft.ts';

/** Makes the first record of a student in an exam. The page makes a new one for each student. */
export function ScoreEntryDialog({
  row,
  exam,
  open,
  onClose,
  centre,
}: {
  row: ExamScore;
  exam: Exam;
  open: boolean;
  onClose: () => void;
  centre: GradeCentre;
}) {
  // Nothing has been recorded for this student, so each item gets a selectedOption of null to have
  // the shape that the draft functions work with.
  const reading = useLoad(
    ['grades', 'items', exam.id],
    async () => (await listExamItems(exam.id)).map((item) => ({ ...item, selectedOption: null })),
    open,
  );
  const items = reading.data ?? [];
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const [isDone, setDone] = useState(false);
  const { isSaving, message, setMessage, save } = useSaving();
  // The flag is true only while the open dialog holds typed input that is not saved. Setting
  // isDone clears it, so a saved draft no longer counts as something to lose.
  const close = useClosing(open && !isDone && hasChanged(draft, EMPTY_DRAFT), onClose);

  function submit() {
    // The save button disappears once isDone is set, but submit remains the dialog's onSubmit, so
    // a second submission has to be stopped here as well.
    if (isDone) return;
    // A problem ends the submission before any request and is shown as the message. The total is
    // checked against the full score of this exam.
    const problem = draftProblem(draft, items, (total) => totalProblem(total, exam.fullScore));
    if (problem) return setMessage(problem);
    return save(async () => {
      const { studentId, classGroupId } = row;
      const score = writtenScore(draft, items);
      await trackOutcome('grade_entered', () =>
        enterScore(exam.id, { studentId, classGroupId, expectedVersion: 0, ...score }),
      ).catch((error: unknown) => {
        // The list behind is out of date: read again, it shows what is on record.
        if (hasStatus(error, 409)) void centre.reload();
        // Thrown on so that setDone is not reached and save learns of the failure. The draft stays
        // as typed.
        throw error;
      });
      // Set before the scores are read again: the record exists by now, whatever becomes of that
      // reading, and the locked form keeps it from being sent twice.
      setDone(true);
      await centre.readAgain();
    }, '成绩补录失败，请稍后重试');
  }

  const shownMessage = message || (reading.error ? messageOf(reading.error, '考试题目读取失败，请稍后重试') : '');
  return (
    <ScoreDialog
      open={open}
      title="手工补录成绩"
      description="补录会创建新的成绩版本，并保留修订原因、历史和审计记录。"
      saveText="保存补录"
      canSave={!reading.isPending}
      isSaving={isSaving}
      isDone={isDone}
      onSave={submit}
      onClose={close}
    >
      <ScoreSubject name={row.fullName} studentNo={row.studentNo}>
        {exam.title} · {row.className || WITHOUT_CLASS} · 满分 {exam.fullScore}
      </ScoreSubject>
      <ScoreFields
        draft={draft}
        items={items}
        onChange={setDraft}
        disabled={isSaving || isDone}
        totalLabel="总分"
        reasonPlaceholder="例如：核对纸质成绩单后补录"
      />
      {shownMessage ? (
        <p role="alert" className="text-bad text-small">
          {shownMessage}
        </p>
      ) : null}
      {isDone ? <SavedNote what="成绩" isSynced={!isSaving && !centre.isUnsynced} /> : null}
    </ScoreDialog>
  );
}
