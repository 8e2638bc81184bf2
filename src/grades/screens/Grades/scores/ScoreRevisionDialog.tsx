import { useState } from 'react';
import { messageOf } from '#core/errors.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useLoad } from '#core/load.tsx';
import { useSaving } from '#core/use-saving.ts';
import { getScoreDetail, listScoreRevisions, reviseScore } from '../../../client/scores.ts';
import type { ScoreDetail, ScoreRevision } from '../../../contract/scores.ts';
import { scoreStatusLabel } from '../../../model/score-status.ts';
import type { GradeCentre } from '../use-grade-centre.ts';
import { ScoreFields } from './ScoreFields.tsx';
import { draftOf, draftProblem, hasChanged, type ScoreDraft, writtenScore } from './score-draft.ts';
import { useClosing } from './use-closing.ts';

const READING_FAILED = '成绩详情或修订记录读取失败，请稍后重试';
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
  const score = useLoad(['grades', 'score', scoreId], () => getScoreDetail(scoreId), open);
  const revisions = useLoad(['grades', 'revisions', scoreId], () => listScoreRevisions(scoreId), open);
  const detail = score.data;
  /** Kept when a newer version is read. */
  const [typed, setTyped] = useState<ScoreDraft>();
  const [isDone, setDone] = useState(false);
  const { isSaving, message, setMessage, save } = useSaving();
  const draft = typed ?? (detail && draftOf(detail));

  const isUnsaved = Boolean(
    open && !isDone && detail && draft && hasChanged(draft, { ...draftOf(detail), status: detail.status }),
  );
  const close = useClosing(isUnsaved, onClose);

  const readLatest = () =>
    save(async () => {
      const [latest] = await Promise.all([score.refetch(), revisions.refetch()]);
      if (latest.error) throw latest.error;
      if (detail) setMessage(READ_ANEW);
    }, '最新版本读取失败');

  function submit() {
    if (!detail || !draft || isDone) return;
    const problem = draftProblem(draft, detail.items, (total) => {
      if (total === null || !(total >= 0)) return '请填写有效分数。';
      return total > detail.exam.fullScore ? `分数不能超过满分 ${detail.exam.fullScore}。` : null;
    });
    if (problem) return setMessage(problem);
    return save(async () => {
      await reviseScore(detail.id, { expectedVersion: detail.version, ...writtenScore(draft, detail.items) });
      setDone(true);
      const [read] = await Promise.all([revisions.refetch(), centre.readAgain()]);
      if (read.isError) setMessage('修订已保存，修订记录暂未同步。关闭后重新打开可读取记录。');
    }, '成绩修订失败，请稍后重试');
  }

  const failure = score.error ?? (detail && !isDone ? revisions.error : null);
  const shownMessage = message || (failure ? messageOf(failure, READING_FAILED) : '');
  return (
    <Dialog
      open={open}
      busy={isSaving}
      onClose={close}
      onSubmit={submit}
      title="成绩修订"
      description="修订写入新的成绩版本并保留完整留痕；原因将随修订记录一同保存。"
      footer={
        <>
          {!detail && failure ? (
            <Button variant="secondary" loading={isSaving} loadingText="正在读取…" onClick={readLatest}>
              重新读取
            </Button>
          ) : null}
          <Button variant="secondary" disabled={isSaving} onClick={close}>
            关闭
          </Button>
          {detail && !isDone ? (
            <Button type="submit" loading={isSaving} loadingText="正在提交…">
              保存修订
            </Button>
          ) : null}
        </>
      }
    >
      <div className="flex flex-col gap-4">
        {!detail && !shownMessage ? <p role="status">正在读取成绩详情…</p> : null}
        {detail ? <ScoreOnRecord detail={detail} /> : null}
        {detail && draft ? (
          <ScoreFields
            draft={draft}
            items={detail.items}
            onChange={setTyped}
            disabled={isSaving || isDone}
            totalLabel="分数"
            reasonPlaceholder="例如：答题卡登分错误，经复核更正"
          />
        ) : null}
        {shownMessage ? (
          <div role="alert" className="flex flex-col items-start gap-2 text-small">
            <p className={shownMessage === READ_ANEW ? 'text-info' : 'text-bad'}>{shownMessage}</p>
            {detail && !isDone ? (
              <Button variant="secondary" size="sm" disabled={isSaving} onClick={readLatest}>
                读取最新版本，保留草稿
              </Button>
            ) : null}
          </div>
        ) : null}
        {isDone ? (
          <p role="status" className="rounded-control bg-good-soft px-3 py-2 text-good text-small">
            {isSaving || centre.isUnsynced
              ? '修订已保存，正在同步或等待重新读取。请勿重复提交。'
              : '修订已保存，成绩列表已同步。'}
          </p>
        ) : null}
        <Revisions revisions={revisions.data ?? []} />
      </div>
    </Dialog>
  );
}

function ScoreOnRecord({ detail: { student, exam, version, rawScore, status } }: { detail: ScoreDetail }) {
  return (
    <section className="rounded-sheet border border-line px-4 py-3">
      <p className="flex items-baseline gap-2">
        <span className="font-semibold text-ink">{student.fullName}</span>
        <span className="font-mono text-note">{student.studentNo}</span>
      </p>
      <p className="text-note">
        {exam.title} · 满分 {exam.fullScore} · 当前版本 v{version} · 服务器成绩 {rawScore ?? '—'} ·{' '}
        {scoreStatusLabel(status)}
      </p>
    </section>
  );
}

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
