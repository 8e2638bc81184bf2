/*
 * Turns a share of the full score into a target score and measures the scored rows against it.
 */
import type { ExamScore } from '../../contract/scores.ts';
import { isScored, roundTo, type ScoredRow } from './score-rows.ts';

const MOST_CLOSEST = 5;

/** Who would reach that share of the full score, and who is closest to it. */
export function simulateTarget(rows: readonly ExamScore[], fullScore: number, targetRate: number) {
  const target = Math.round(fullScore * targetRate);
  const scored = rows.filter(isScored);
  // `filter` has made a new array, so sorting leaves `rows` in its order.
  const closest = scored
    .filter(({ rawScore }) => rawScore < target)
    .sort((a, b) => b.rawScore - a.rawScore)
    .slice(0, MOST_CLOSEST)
    .map((row: ScoredRow) => ({ row, gap: roundTo(target - row.rawScore) }));
  // Without scores this is 0 / 0, NaN, which the length check keeps out of `meanGap`.
  const mean = scored.reduce((sum, { rawScore }) => sum + rawScore, 0) / scored.length;
  return {
    target,
    scored: scored.length,
    reached: scored.filter(({ rawScore }) => rawScore >= target).length,
    closest,
    meanGap: scored.length > 0 ? Math.max(0, Math.round(target - mean)) : null,
  };
}
