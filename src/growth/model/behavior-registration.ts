import type { BehaviorStatsState, FollowUp } from '../contract/behavior-stats.ts';
import type { Behavior, BehaviorCountMap } from './behavior-counts.ts';
import { rulePeriodDates } from './behavior-periods.ts';
import { activeRuleOf, type BehaviorRegistration, netBehaviorCount, registerBehaviorEvent } from './behavior-stats.ts';

/** What is registered for several students at once. */
export interface SharedRegistration extends Omit<BehaviorRegistration, 'studentId' | 'behaviorId' | 'priorCount'> {
  behavior: Behavior;
  /** From the roll calls, on the days that the rule counts. */
  lateMarks: BehaviorCountMap;
}

/** The days whose counts lead to a follow-up; none without a rule. */
export function countedDays(
  state: BehaviorStatsState,
  { behavior, date, semesterStartsOn }: Pick<SharedRegistration, 'behavior' | 'date' | 'semesterStartsOn'>,
): string[] {
  const rule = activeRuleOf(state, behavior.id);
  return rule ? rulePeriodDates(rule, date, semesterStartsOn) : [];
}

/** What was taken out on one day doesn't lower another. */
const countDayByDay = (
  state: BehaviorStatsState,
  { behavior, lateMarks }: SharedRegistration,
  days: readonly string[],
  studentId: string,
) => days.reduce((sum, day) => sum + netBehaviorCount(state, lateMarks, [day], studentId, behavior), 0);

export function registerForStudents(
  state: BehaviorStatsState,
  studentIds: readonly string[],
  shared: SharedRegistration,
): BehaviorStatsState {
  const { behavior, lateMarks: _, ...input } = shared;
  const days = countedDays(state, shared);
  return studentIds.reduce((before, studentId) => {
    const priorCount = countDayByDay(before, shared, days, studentId);
    return registerBehaviorEvent(before, { ...input, studentId, behaviorId: behavior.id, priorCount });
  }, state);
}

/** Tells the teacher what was registered, where the students stand by now, and what has to be followed up. */
export function describeRegistration(
  before: BehaviorStatsState,
  stored: BehaviorStatsState,
  students: readonly { id: string; fullName: string }[],
  shared: SharedRegistration,
): string {
  const { behavior, amount = 1 } = shared;
  const days = countedDays(stored, shared);
  const counts = students.map(({ id, fullName }) => `${fullName} ${countDayByDay(stored, shared, days, id)} 次`);
  const known = new Set(before.followups.map(({ id }) => id));
  const isNew = ({ id, studentId }: FollowUp) => !known.has(id) && students.some((student) => student.id === studentId);
  const created = stored.followups.filter(isNew).map(({ studentId, count }) => {
    const name = students.find(({ id }) => id === studentId)?.fullName;
    return `${name}达到第 ${count} 次，已生成待确认跟进`;
  });
  return [
    `${students.length} 名学生已登记“${behavior.name}”${amount > 1 ? ` ${amount} 次` : ''}，云端已同步`,
    ...(activeRuleOf(before, behavior.id) ? [`当前周期 ${counts.join('、')}`] : []),
    ...created,
  ].join('；');
}
