import type { ExamScore } from '../../contract/scores.ts';
import { computeExamStatistics, type ExamStatistics } from './exam-statistics.ts';
import type { AbsenceStrategy } from './score-rows.ts';

interface ClassComparisonRow extends Pick<ExamStatistics, 'total' | 'present' | 'mean' | 'passRate' | 'excellentRate'> {
  className: string;
}

export const WITHOUT_CLASS = '未分班';

/** The classes of the sample, the best mean first, those without one last. */
export function computeClassComparison(
  rows: readonly ExamScore[],
  fullScore: number,
  strategy?: AbsenceStrategy,
  customAbsentScore?: number,
): ClassComparisonRow[] {
  const groups = new Map<string, ExamScore[]>();
  for (const row of rows) {
    const className = row.className || WITHOUT_CLASS;
    const group = groups.get(className);
    if (group) group.push(row);
    else groups.set(className, [row]);
  }
  return [...groups]
    .map(([className, group]) => {
      const statistics = computeExamStatistics(group, fullScore, strategy, customAbsentScore);
      const { total, present, mean, passRate, excellentRate } = statistics;
      return { className, total, present, mean, passRate, excellentRate };
    })
    .sort((a, b) => (b.mean ?? Number.NEGATIVE_INFINITY) - (a.mean ?? Number.NEGATIVE_INFINITY) || 0);
}

interface ClassStanding {
  className: string;
  mean: number | null;
  /** null for a class without a mean. */
  rank: number | null;
  total: number;
}

/** The classes with their ranks by the mean. Two with the same mean are ranked one after the other. */
export const computeClassStandings = (...sample: Parameters<typeof computeClassComparison>): ClassStanding[] =>
  computeClassComparison(...sample).map(({ className, mean }, index, { length: total }) => ({
    className,
    mean,
    rank: mean === null ? null : index + 1,
    total,
  }));
