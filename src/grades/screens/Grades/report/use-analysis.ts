import { useMemo, useState } from 'react';
import { namesById } from '#roster/model/student-names.ts';
import { computeExamStatistics } from '../../../model/statistics/exam-statistics.ts';
import { computeScoreProgress } from '../../../model/statistics/score-progress.ts';
import { countedScores } from '../../../model/statistics/score-rows.ts';
import { fullScoresDiffer } from '../../../model/statistics/score-trend.ts';
import { computeSubjectSnapshots } from '../../../model/statistics/subject-snapshots.ts';
import type { ScoreAnalysisProps } from './ScoreAnalysisSections.tsx';

/** What several sections show; each works out the rest itself, as long as it is on screen. */
export function useAnalysis(props: ScoreAnalysisProps) {
  /** Outlives a time in which nobody goes that way, and its section. */
  const [selectedFlow, selectFlow] = useState('');
  const { exam, exams, scores, absenceStrategy: strategy, previousScores, scoreSets } = props;
  const { fullScore } = exam;
  const typed = Number(props.customAbsentScore);
  const absentScore = Number.isFinite(typed) ? Math.min(fullScore, Math.max(0, typed)) : 0;
  const previousExam = exams.find(({ id }) => id === props.previousExamId);
  const previousFull = previousExam?.fullScore;

  const sample = useMemo(
    () => [scores, fullScore, strategy, absentScore] as const,
    [scores, fullScore, strategy, absentScore],
  );
  const statistics = useMemo(() => computeExamStatistics(...sample), [sample]);
  const counted = useMemo(() => countedScores(scores, strategy, absentScore).length, [scores, strategy, absentScore]);
  const progress = useMemo(
    () => (previousScores ? computeScoreProgress(scores, previousScores, fullScore, previousFull) : []),
    [scores, previousScores, fullScore, previousFull],
  );
  const snapshots = useMemo(() => {
    const sets = new Map(scoreSets).set(exam.id, scores);
    return computeSubjectSnapshots(exams, exam, sets, strategy, absentScore);
  }, [exams, exam, scores, scoreSets, strategy, absentScore]);
  const names = useMemo(
    () =>
      namesById(
        scores.map(({ studentId: id, fullName, studentNo }) => ({ id, fullName, studentNo })),
        'LAST_DIGITS',
      ),
    [scores],
  );

  return {
    ...props,
    /** Of the students, by id, where only the name stands. */
    names,
    absentScore,
    /** The arguments of the statistics that count absent students as wished. */
    sample,
    statistics,
    /** How many students count. */
    counted,
    progress,
    snapshots,
    selectedFlow,
    selectFlow,
    previousExam,
    hasComparison: props.previousExamId !== '' && previousScores !== null,
    /** Exams with different full scores are compared as shares of them. */
    comparesRates: fullScoresDiffer(exam, previousExam),
  };
}

export type Analysis = ReturnType<typeof useAnalysis>;
