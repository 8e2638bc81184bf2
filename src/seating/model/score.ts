/*
 * Weighs the penalties of all score lines into one number from 0 to 100. `exactScore` gives the
 * bare fraction for comparing arrangements; `scoreAssignment` walks the same lines again for the
 * texts and the soft rules met or missed, then rounds the exact score.
 */
import { arrangementOf } from './arrangement.ts';
import { scoreLinesOf } from './score-lines.ts';
import type { ScoreItem, SeatAssignment, SeatingSolverInput, SoftViolation } from './solver-records.ts';

/** From 0 to 100, not rounded: one exchange of two students is worth a fraction of a point. */
export function exactScore(input: SeatingSolverInput, assignments: readonly SeatAssignment[]): number {
  const arrangement = arrangementOf(input, assignments);
  let [whole, lost] = [0, 0];
  for (const { weight, measure } of scoreLinesOf(input)) {
    const measured = measure(arrangement);
    // Skipped before its weight is added, so a line with nobody to measure neither helps nor
    // harms.
    if (!measured) continue;
    whole += Math.abs(weight);
    lost += Math.abs(weight) * (weight < 0 ? 1 - measured.penalty : measured.penalty);
  }
  // Penalties of 0.5, 1 and 0.75 at weight 1 lose 2.25 of 3 and leave 25. Without weights the
  // division would give NaN.
  return whole === 0 ? 100 : Math.min(Math.max(100 - (lost / whole) * 100, 0), 100);
}

/** How well a plan does what is wished, and why. */
export function scoreAssignment(input: SeatingSolverInput, assignments: readonly SeatAssignment[]) {
  const arrangement = arrangementOf(input, assignments);
  const scoreBreakdown: ScoreItem[] = [];
  const softViolations: SoftViolation[] = [];
  const satisfiedSoftConstraints: string[] = [];
  for (const { id, label, weight, ruleId, measure } of scoreLinesOf(input)) {
    const measured = measure(arrangement);
    if (!measured) continue;
    const { penalty, detail } = measured;
    scoreBreakdown.push({ id, label, weight, penalty, detail: detail() });
    // Only a penalty of exactly 0 counts as met; a rule kept by half is listed as violated.
    if (ruleId && penalty === 0) satisfiedSoftConstraints.push(ruleId);
    else if (ruleId) {
      softViolations.push({ constraintId: ruleId, reason: `软约束未满足：${ruleId}，已计入方案评分。` });
    }
  }
  const score = Math.round(exactScore(input, assignments));
  return { score, scoreBreakdown, softViolations, satisfiedSoftConstraints };
}
