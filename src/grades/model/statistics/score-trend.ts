import type { Exam } from '../../contract/exams.ts';
import type { ExamScore } from '../../contract/scores.ts';
import { computeExamStatistics, type ExamStatistics } from './exam-statistics.ts';
import type { AbsenceStrategy } from './score-rows.ts';

/** All in percent, but for the mean of two exams with the same full score. */
export interface TrendPoint {
  label: string;
  mean: number | null;
  passRate: number | null;
  excellentRate: number | null;
}

const LONGEST_LABEL = 10;

/** Scores of exams with different full scores are compared as shares of them. */
export const fullScoresDiffer = (current: Exam, previous: Exam | undefined) =>
  previous !== undefined && previous.fullScore !== current.fullScore;

/** The earlier exam, where there are rows of it, and the current one. */
export function computeTrendPoints(
  statistics: ExamStatistics,
  exam: Exam,
  previousExam: Exam | undefined,
  previousRows: readonly ExamScore[] | null,
  strategy?: AbsenceStrategy,
  customAbsentScore = 0,
): TrendPoint[] {
  const asShare = fullScoresDiffer(exam, previousExam);
  const point = (label: string, { mean, passRate, excellentRate }: ExamStatistics, fullScore: number): TrendPoint => ({
    label,
    mean: mean === null || !asShare ? mean : Math.round((mean / fullScore) * 10_000) / 100,
    passRate: percentOf(passRate),
    excellentRate: percentOf(excellentRate),
  });

  const now = point('本次考试', statistics, exam.fullScore);
  if (!previousRows?.length) return [now];
  const fullScore = previousExam?.fullScore ?? exam.fullScore;
  const absentScore = Math.min(customAbsentScore, fullScore);
  const before = computeExamStatistics(previousRows, fullScore, strategy, absentScore);
  return [point(previousExam ? shortened(previousExam.title) : '上次考试', before, fullScore), now];
}

const percentOf = (rate: number | null) => (rate === null ? null : Math.round(rate * 100));

function shortened(title: string): string {
  const characters = [...title];
  return characters.length > LONGEST_LABEL ? `${characters.slice(0, LONGEST_LABEL).join('')}…` : title;
}
