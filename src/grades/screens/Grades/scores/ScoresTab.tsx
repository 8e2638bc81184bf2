/*
 * Ties the score table to the two dialogs that change it. A click in a row opens either the
 * revision, known by a score id, or the entry, known by the row; both dialogs get the centre so
 * that they can have the scores read again. The history of a student is opened by the caller.
 */
import { useOpening } from '#core/kit/use-opening.ts';
import type { ExamScore } from '../../../contract/scores.ts';
import { scoresProblem } from '../grade-queries.ts';
import type { GradeCentre } from '../use-grade-centre.ts';
import { ExamScoreTable } from './ExamScoreTable.tsx';
import { ScoreEntryDialog } from './ScoreEntryDialog.tsx';
import { ScoreRevisionDialog } from './ScoreRevisionDialog.tsx';

/** The tab 成绩明细. */
export function ScoresTab({ centre, onOpenHistory }: { centre: GradeCentre; onOpenHistory: (row: ExamScore) => void }) {
  // These four form the key of the table, so a change to one of them mounts a new table at its
  // first page. Written as JSON the parts stay apart: "a", "bc" and "ab", "c" give different keys.
  const { currentExam, classId, search, status } = centre;
  const revision = useOpening<string>();
  const entry = useOpening<ExamScore>();
  return (
    <>
      <ExamScoreTable
        key={JSON.stringify([currentExam?.id, classId, search, status])}
        scores={centre.scores}
        selectedExam={currentExam}
        scoreNotice={noticeOf(centre)}
        hasScores={Boolean(centre.currentScores.data?.length)}
        onCorrect={revision.open}
        onEnter={entry.open}
        onOpenHistory={onOpenHistory}
      />
      {revision.subject ? (
        <ScoreRevisionDialog
          key={`revision-${revision.number}`}
          scoreId={revision.subject}
          open={revision.isOpen}
          onClose={revision.close}
          centre={centre}
        />
      ) : null}
      {entry.subject && currentExam ? (
        <ScoreEntryDialog
          key={`entry-${entry.number}`}
          row={entry.subject}
          exam={currentExam}
          open={entry.isOpen}
          onClose={entry.close}
          centre={centre}
        />
      ) : null}
    </>
  );
}

/**
 * The order matters. A submission that is not yet synced comes before the count, which would
 * otherwise present outdated scores as current. Missing data means still reading, while an empty
 * array means that the exam has no scores.
 */
function noticeOf({ currentExam, currentScores: { data, error }, isUnsynced }: GradeCentre): string {
  if (!currentExam) return '请选择考试查看成绩。';
  if (isUnsynced) return '成绩已提交，页面尚未同步，请重新读取。';
  if (error) return scoresProblem(error);
  if (!data) return '正在读取成绩…';
  return data.length > 0 ? `已加载 ${data.length} 条成绩记录。` : '这场考试还没有成绩记录。';
}
