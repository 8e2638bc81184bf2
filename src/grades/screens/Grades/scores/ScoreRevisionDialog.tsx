/*
 * Revises a score that is on record, guarded by its version number. The detail and its earlier
 * revisions are read first, and the draft starts from that detail until something is typed. Submit
 * sends the draft with the version last read; readLatest fetches a newer version without touching
 * what was typed, so that the user can compare and save again. After saving, the form is locked
 * while the revisions, the score and the page's list are read again.
 */
import { useId, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { useClosing } from '#core/page/use-closing.ts';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { getScoreDetail, listScoreRevisions, reviseScore } from '../../../client/scores.ts';
import type { ScoreRevision } from '../../../contract/scores.ts';
import { scoreStatusLabel } from '../../../model/score-status.ts';
import type { GradeCentre } from '../use-grade-centre.ts';
import { SavedNote, ScoreDialog, ScoreSubject } from './ScoreDialog.tsx';
import { ScoreFields } from './ScoreFields.tsx';
import { draftOf, draftProblem, hasChanged, type ScoreDraft, writtenScore } from './score-draft.ts';

/**
 * Also serves as a marker: the dialog compares the shown message with this constant to colour it
 * as information and not as an error.
 */
const READ_ANEW = '已读取最新版本，保留了你的草稿。请对照服务器当前成绩，再确认保存。';

/** Changes a score on record. Each change is a new version with its reason. The page makes a new one for each score. */
export function ScoreRevisionDialog({
  scoreId,
  open,
  onClose,
  centre,
}: {
  scoreId: string;
  open: boolean;
  onClose: () => void;
  centre: GradeCentre;
}) {
  /** What an earlier opening has read is of an older version: nothing may be typed upon it. */
  const opening = useId();
  const score = useLoad(['grades', 'score', scoreId, opening], () => getScoreDetail(scoreId), open);
  const revisions = useLoad(['grades', 'revisions', scoreId, opening], () => listScoreRevisions(scoreId), open);
  const detail = score.data;
  /** Kept when a newer version is read. */
  const [typed, setTyped] = useState<ScoreDraft>();
  const [isDone, setDone] = useState(false);
  const { isSaving, message, setMessage, save } = useSaving();
  // Until the first edit the draft follows the detail as read. From then on the typed one wins,
  // even when detail is replaced: typed on version 3 and read anew as version 4, the draft is kept
  // and is then submitted with expectedVersion 4.
  const draft = typed ?? (detail && draftOf(detail));

  // Compared with the record as it stands, including its own status. Should draftOf begin with a
  // different status, that difference already counts as unsaved.
  const isUnsaved = Boolean(
    open && !isDone && detail && draft && hasChanged(draft, { ...draftOf(detail), status: detail.status }),
  );
  const close = useClosing(isUnsaved, onClose);

  // Runs through save, so the dialog is busy meanwhile and a failure ends up in the same message
  // as one of saving.
  const readLatest = () =>
    save(async () => {
      const [latest] = await Promise.all([score.refetch(), revisions.refetch()]);
      // A failed read comes back as a result with an error, so it is thrown here for save to
      // report. The revisions do not stop the process; only the score is needed to go on.
      if (latest.error) throw latest.error;
      // detail is still the value from the render in which the button was clicked. If it was
      // undefined, this was a first read tried again, with no draft to keep. Otherwise its version
      // is the old one to compare with: 3 against a fresh 4 reloads the list, 3 against 3 does
      // not.
      if (!detail) return;
      setMessage(READ_ANEW);
      if (latest.data?.version !== detail.version) void centre.reload(); // the list behind shows the old one, too
    }, '最新版本读取失败');

  function submit() {
    if (!detail || !draft || isDone) return;
    const { fullScore } = detail.exam;
    // The null test is needed because null >= 0 is true in JavaScript. The negated comparison
    // turns away negative numbers and would catch NaN, too. With a full score of 100, both 0 and
    // 100 pass and 100.5 does not.
    const problem = draftProblem(draft, detail.items, (total) => {
      if (total === null || !(total >= 0)) return '请填写有效分数。';
      return total > fullScore ? `分数不能超过满分 ${fullScore}。` : null;
    });
    if (problem) return setMessage(problem);
    return save(async () => {
      await reviseScore(detail.id, { expectedVersion: detail.version, ...writtenScore(draft, detail.items) });
      // From here on the revision stands, so the form is locked before the slower reading starts.
      // The revisions come first in the list below because their result is the one looked at: if
      // they fail, the message says that the change itself was saved.
      setDone(true);
      const [read] = await Promise.all([revisions.refetch(), score.refetch(), centre.readAgain()]);
      if (read.isError) setMessage('修订已保存，修订记录暂未同步。关闭后重新打开可读取记录。');
    }, '成绩修订失败，请稍后重试');
  }

  // After a successful save a read error is no longer shown here, as it would look as if the
  // revision had failed.
  const failure = isDone ? null : (score.error ?? revisions.error);
  const shownMessage = message || (failure ? messageOf(failure, '成绩详情或修订记录读取失败，请稍后重试') : '');
  return (
    <ScoreDialog
      open={open}
      title="成绩修订"
      description="修订写入新的成绩版本并保留完整留痕；原因将随修订记录一同保存。"
      saveText="保存修订"
      canSave={detail !== undefined}
      isSaving={isSaving}
      isDone={isDone}
      onSave={submit}
      onClose={close}
    >
      {!detail && !shownMessage ? <p role="status">正在读取成绩详情…</p> : null}
      {detail && draft ? (
        <>
          <ScoreSubject name={detail.student.fullName} studentNo={detail.student.studentNo}>
            {detail.exam.title} · 满分 {detail.exam.fullScore} · 当前版本 v{detail.version} · 服务器成绩{' '}
            {detail.rawScore ?? '—'} · {scoreStatusLabel(detail.status)}
          </ScoreSubject>
          <ScoreFields
            draft={draft}
            items={detail.items}
            onChange={setTyped}
            disabled={isSaving || isDone}
            totalLabel="分数"
            reasonPlaceholder="例如：答题卡登分错误，经复核更正"
          />
        </>
      ) : null}
      {shownMessage ? (
        <div role="alert" className="flex flex-col items-start gap-2 text-small">
          <p className={shownMessage === READ_ANEW ? 'text-info' : 'text-bad'}>{shownMessage}</p>
          {isDone ? null : (
            <Button variant="secondary" size="sm" disabled={isSaving} onClick={readLatest}>
              {detail ? '读取最新版本，保留草稿' : '重新读取'}
            </Button>
          )}
        </div>
      ) : null}
      {isDone ? <SavedNote what="修订" isSynced={!isSaving && !centre.isUnsynced} /> : null}
      {detail ? <Revisions revisions={revisions.data ?? []} /> : null}
    </ScoreDialog>
  );
}

/**
 * Shows nothing for a score that was never revised. The first 19 characters of an ISO time reach
 * to the seconds; the T becomes a space and the time is not converted to another zone. An entry
 * without createdAt leaves that part out.
 */
function Revisions({ revisions }: { revisions: readonly ScoreRevision[] }) {
  if (revisions.length === 0) return null;
  return (
    <section className="text-note">
      <h3 className="font-semibold text-ink text-small">修订记录</h3>
      <ul>
        {revisions.map(({ id, versionBefore, versionAfter, reason, createdAt }) => (
          <li key={id}>
            v{versionBefore} → v{versionAfter} · {reason}
            {createdAt ? ` · ${createdAt.slice(0, 19).replace('T', ' ')}` : ''}
          </li>
        ))}
      </ul>
    </section>
  );
}
