import type { ExamScore } from '../../contract/scores.ts';
import { type AbsenceStrategy, countedScores, isScored, roundTo } from './score-rows.ts';

export interface ExamStatistics {
  total: number;
  present: number;
  absent: number;
  mean: number | null;
  median: number | null;
  /** The most frequent values; empty when none repeats. */
  mode: number[];
  min: number | null;
  max: number | null;
  range: number | null;
  standardDeviation: number | null;
  passRate: number | null;
  excellentRate: number | null;
  difficulty: number | null;
  discrimination: number | null;
  skewness: number | null;
  kurtosis: number | null;
}

export const PASS_RATE = 0.6;
const EXCELLENT_RATE = 0.85;
/** The discrimination compares this share of the best students with the same share of the weakest. */
const GROUP_SHARE = 0.27;
const SMALLEST_FOR_GROUPS = 4;

const meanOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Mean and population standard deviation, which is exactly 0 for equal scores: rounding would make a little more of it. */
export function meanAndDeviation(values: readonly number[]) {
  const mean = meanOf(values);
  const deviation = Math.sqrt(meanOf(values.map((value) => (value - mean) ** 2)));
  return { mean, deviation: deviation < 1e-9 ? 0 : deviation };
}

export function computeExamStatistics(
  rows: readonly ExamScore[],
  fullScore: number,
  strategy: AbsenceStrategy = 'exclude',
  customAbsentScore = 0,
): ExamStatistics {
  const counts = {
    total: rows.length,
    present: rows.filter(isScored).length,
    absent: rows.filter(({ scoreStatus }) => scoreStatus === 'ABSENT').length,
  };
  const sorted = countedScores(rows, strategy, customAbsentScore).sort((a, b) => a - b);
  const [min] = sorted;
  const max = sorted.at(-1);
  if (min === undefined || max === undefined) return { ...counts, ...NOTHING_COUNTED };

  const { mean, deviation } = meanAndDeviation(sorted);
  const shareFrom = (rate: number) => sorted.filter((value) => value >= rate * fullScore).length / sorted.length;
  const moment = (power: number) => meanOf(sorted.map((value) => ((value - mean) / deviation) ** power));
  return {
    ...counts,
    mean: roundTo(mean),
    median: roundTo(medianOf(sorted)),
    mode: modeOf(sorted),
    min,
    max,
    range: roundTo(max - min),
    standardDeviation: roundTo(deviation),
    passRate: shareFrom(PASS_RATE),
    excellentRate: shareFrom(EXCELLENT_RATE),
    difficulty: fullScore > 0 ? roundTo(mean / fullScore, 3) : null,
    discrimination: discriminationOf(sorted, fullScore),
    skewness: deviation > 0 ? roundTo(moment(3), 3) : null,
    kurtosis: deviation > 0 ? roundTo(moment(4) - 3, 3) : null,
  };
}

const NOTHING_COUNTED = {
  mean: null,
  median: null,
  mode: [],
  min: null,
  max: null,
  range: null,
  standardDeviation: null,
  passRate: null,
  excellentRate: null,
  difficulty: null,
  discrimination: null,
  skewness: null,
  kurtosis: null,
};

function medianOf(sorted: readonly number[]): number {
  const half = sorted.length / 2;
  return meanOf(sorted.slice(Math.ceil(half) - 1, Math.floor(half) + 1));
}

function modeOf(sorted: readonly number[]): number[] {
  const counts = new Map<number, number>();
  for (const value of sorted) counts.set(value, (counts.get(value) ?? 0) + 1);
  const highest = [...counts.values()].reduce((a, b) => Math.max(a, b), 0);
  return highest > 1 ? [...counts].flatMap(([value, count]) => (count === highest ? value : [])) : [];
}

function discriminationOf(sorted: readonly number[], fullScore: number): number | null {
  if (sorted.length < SMALLEST_FOR_GROUPS || fullScore <= 0) return null;
  const size = Math.max(1, Math.floor(GROUP_SHARE * sorted.length));
  return roundTo((meanOf(sorted.slice(-size)) - meanOf(sorted.slice(0, size))) / fullScore, 3);
}
