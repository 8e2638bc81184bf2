/*
 * Flattens the stored counts into one sorted list. Each day and student with something stored
 * gives two candidates per behavior, the amount taken out and the net count, and candidates at
 * zero are dropped before sorting.
 */
import { compareNames } from '#core/name-order.ts';
import type { BehaviorStatsState } from '../contract/behavior-stats.ts';
import { type Behavior, type BehaviorCountMap, countBehavior } from './behavior-counts.ts';
import { netBehaviorCount } from './behavior-stats.ts';

export interface BehaviorRecord {
  day: string;
  student: { id: string; fullName: string };
  behavior: Behavior;
  count: number;
  /** Taken out of the statistics that day. */
  isRevoked: boolean;
}

/** What happened, day by day: the latest first, on each day what was taken out before what counts, and the most of it. */
export function listBehaviorRecords(
  state: Pick<BehaviorStatsState, 'records' | 'revoked'>,
  lateMarks: BehaviorCountMap,
  days: readonly string[],
  students: readonly BehaviorRecord['student'][],
  behaviors: readonly Behavior[],
): BehaviorRecord[] {
  // Looks for entries, not for amounts: a student with an empty entry still passes and is dropped
  // later by the filter on count.
  const isQuiet = (day: string, id: string) =>
    !state.records[day]?.[id] && !state.revoked[day]?.[id] && !lateMarks[day]?.[id];

  function recordsOf(day: string, student: BehaviorRecord['student']): BehaviorRecord[] {
    if (isQuiet(day, student.id)) return [];
    // Both counts are for this day alone, so with 1 registered and 3 taken out, the day shows 3 as
    // revoked and no net line.
    return behaviors.flatMap((behavior) => [
      {
        ...{ day, student, behavior, isRevoked: true },
        count: countBehavior(state.revoked, [day], student.id, behavior),
      },
      {
        ...{ day, student, behavior, isRevoked: false },
        count: netBehaviorCount(state, lateMarks, [day], student.id, behavior),
      },
    ]);
  }

  const records = days.flatMap((day) => students.flatMap((student) => recordsOf(day, student)));
  // The filter makes a new array, so sorting in place touches nothing else.
  return records
    .filter(({ count }) => count > 0)
    .sort(
      (a, b) =>
        b.day.localeCompare(a.day) ||
        Number(b.isRevoked) - Number(a.isRevoked) ||
        b.count - a.count ||
        compareNames(a.student.fullName, b.student.fullName),
    );
}
