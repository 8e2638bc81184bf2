import { LONGEST_REASON } from '../contract/scores.ts';

/** Sums of decimals differ from their total by a last digit. */
const ROUNDING = 1e-8;
const SHORTEST_REASON = 2;

interface CheckedItem {
  code: string;
  fullScore: number;
  score: number | null;
}

const isWithin = (score: number | null, fullScore: number) => score !== null && score >= 0 && score <= fullScore;

// Each says what is wrong, in the words of the dialogs, or null. The service asks them again.

export const totalProblem = (total: number | null, fullScore: number): string | null =>
  isWithin(total, fullScore) ? null : `请填写 0 至 ${fullScore} 之间的有效分数。`;

export function itemsProblem(items: readonly CheckedItem[], total: number): string | null {
  const wrong = items.find(({ score, fullScore }) => !isWithin(score, fullScore));
  if (wrong) return `请填写 ${wrong.code} 的有效逐题分数。`;
  const sum = items.reduce((points, { score }) => points + (score ?? 0), 0);
  return items.length > 0 && Math.abs(sum - total) <= ROUNDING ? null : '逐题得分之和必须等于总分。';
}

export function reasonProblem(reason: string): string | null {
  const { length } = reason.trim();
  if (length < SHORTEST_REASON) return '请填写修订原因（至少 2 个字）。';
  return length > LONGEST_REASON ? `修订原因不得超过 ${LONGEST_REASON} 个字。` : null;
}
