import type { ExamScore } from '../../contract/scores.ts';
import { meanAndDeviation } from './exam-statistics.ts';
import { type AbsenceStrategy, countedScores, isScored, roundTo, type StudentOfRow, studentOf } from './score-rows.ts';

export interface ScoreBin {
  label: string;
  lower: number;
  upper: number;
  count: number;
}

const within = (index: number, bins: number) => Math.min(bins - 1, Math.max(0, index));

/** Equal parts of the full score. A score on the border of two belongs to the lower one. */
function countIn(scores: readonly number[], fullScore: number, parts: number, decimals: number): ScoreBin[] {
  const width = fullScore > 0 ? fullScore / parts : 10;
  const bins = Array.from({ length: parts }, (_, index) => {
    const [lower, upper] = [index * width, (index + 1) * width];
    return { label: `${roundTo(lower, decimals)}-${roundTo(upper, decimals)}`, lower, upper, count: 0 };
  });
  for (const score of scores) (bins[within(Math.ceil(score / width) - 1, parts)] as ScoreBin).count += 1;
  return bins;
}

type Binned = [rows: readonly ExamScore[], fullScore: number, strategy?: AbsenceStrategy, customAbsentScore?: number];

export const computeScoreHistogram = (...[rows, fullScore, strategy, customAbsentScore]: Binned) =>
  countIn(countedScores(rows, strategy, customAbsentScore), fullScore, 10, 1);

export const computeScoreSegments = (...[rows, fullScore, strategy, customAbsentScore]: Binned) =>
  countIn(countedScores(rows, strategy, customAbsentScore), fullScore, 5, 2);

interface TScoreRow extends StudentOfRow {
  rawScore: number;
  /** null when all scores are equal. */
  t: number | null;
}

/** Where each student stands in the sample: 50 is its mean, 10 its standard deviation. The best first. */
export function computeTScores(rows: readonly ExamScore[]): TScoreRow[] {
  const scored = rows.filter(isScored);
  const { mean, deviation } = meanAndDeviation(scored.map(({ rawScore }) => rawScore));
  return scored
    .map((row) => ({
      ...studentOf(row),
      rawScore: row.rawScore,
      t: deviation > 0 ? roundTo(50 + (10 * (row.rawScore - mean)) / deviation, 1) : null,
    }))
    .sort((a, b) => b.rawScore - a.rawScore);
}

const LOWEST_T = 30;
const T_WIDTH = 4;
const T_BINS = 10;

export function computeTScoreHistogram(rows: readonly TScoreRow[]): ScoreBin[] {
  const bins = Array.from({ length: T_BINS }, (_, index) => {
    const lower = LOWEST_T + index * T_WIDTH;
    return { label: `${lower}-${lower + T_WIDTH}`, lower, upper: lower + T_WIDTH, count: 0 };
  });
  for (const { t } of rows) {
    if (t !== null) (bins[within(Math.floor((t - LOWEST_T) / T_WIDTH), T_BINS)] as ScoreBin).count += 1;
  }
  return bins;
}
