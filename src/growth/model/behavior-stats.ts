import { randomUuidV4 } from '#core/random-uuid.ts';
import type { BehaviorEvent, BehaviorStatsState, FollowUp, ThresholdRule } from '../contract/behavior-stats.ts';
import { type Behavior, type BehaviorCountMap, countBehavior, LATENESS, withCount } from './behavior-counts.ts';
import { rulePeriodDates, rulePeriodKey } from './behavior-periods.ts';

// Each change makes a new state: the one given is never touched.

export const MOST_AT_ONCE = 100;
export const LONGEST_NOTE = 240;

/** For lateness, until the class has a rule of its own. */
export const defaultLatenessRule: ThresholdRule = {
  behaviorId: LATENESS.id,
  period: 'MONTH',
  warningAt: 5,
  active: true,
  thresholds: [
    { id: 'late-6', count: 6, measure: '与学生沟通并记录原因' },
    { id: 'late-9', count: 9, measure: '联系家长并共同制定改进计划' },
    { id: 'late-12', count: 12, measure: '安排阶段复盘与持续观察' },
  ],
};

/** The rule that the class has, in use or not. */
export const latenessRuleOf = ({ rules }: BehaviorStatsState): ThresholdRule =>
  rules.find(({ behaviorId }) => behaviorId === LATENESS.id) ?? defaultLatenessRule;

/** First one is warned, then each tier comes later than the one before, and says what to do. */
export const isCompleteRule = ({ warningAt, thresholds }: ThresholdRule): boolean =>
  Number.isInteger(warningAt) &&
  warningAt >= 0 &&
  thresholds.every(
    ({ count, measure }, index) =>
      Number.isInteger(count) && count > (thresholds[index - 1]?.count ?? warningAt) && measure.trim() !== '',
  );

export const withLatenessRule = (state: BehaviorStatsState, rule: ThresholdRule): BehaviorStatsState => ({
  ...state,
  rules: [...state.rules.filter(({ behaviorId }) => behaviorId !== LATENESS.id), rule],
});

/** By which rule students have something to be followed up, if there is one. */
export function activeRuleOf({ rules }: BehaviorStatsState, behaviorId: string): ThresholdRule | null {
  const own = rules.find((rule) => rule.behaviorId === behaviorId);
  const rule = own ?? (behaviorId === LATENESS.id ? defaultLatenessRule : null);
  return rule?.active ? rule : null;
}

/** What was registered and, of lateness, called in the roll, less what was taken out: never below 0 over all the days. */
export function netBehaviorCount(
  { records, revoked }: Pick<BehaviorStatsState, 'records' | 'revoked'>,
  lateMarks: BehaviorCountMap,
  days: readonly string[],
  studentId: string,
  behavior: Behavior,
): number {
  const countIn = (counts: BehaviorCountMap) => countBehavior(counts, days, studentId, behavior);
  const called = behavior.id === LATENESS.id ? countIn(lateMarks) : 0;
  return Math.max(0, countIn(records) + called - countIn(revoked));
}

export interface BehaviorRegistration {
  studentId: string;
  behaviorId: string;
  date: string;
  note?: string;
  amount?: number;
  /** How often the student did it in the rule's period before; without it the registered ones are counted. */
  priorCount?: number;
  semesterStartsOn?: string | null;
  ownerId?: string;
  ownerName?: string;
}

/** Registers what was seen. Who reaches a tier of the behavior's rule by it has something to be followed up. */
export function registerBehaviorEvent(
  state: BehaviorStatsState,
  input: BehaviorRegistration,
  now = new Date(),
): BehaviorStatsState {
  const { studentId, behaviorId, date, semesterStartsOn: termStart } = input;
  const amount = Math.min(MOST_AT_ONCE, Math.max(1, Math.floor(input.amount ?? 1)));
  const note = input.note?.trim().slice(0, LONGEST_NOTE);
  const createdAt = now.toISOString();
  const event: BehaviorEvent = {
    ...{ id: randomUuidV4(), studentId, behaviorId, date, amount, source: 'manual' },
    ...(note && { note }),
    createdAt,
  };
  const registered = {
    ...state,
    records: withCount(state.records, date, studentId, behaviorId, amount),
    events: [...state.events, event],
  };

  const rule = activeRuleOf(state, behaviorId);
  if (!rule) return registered;

  const before = input.priorCount ?? registeredBefore(state, rule, input);
  const periodKey = rulePeriodKey(rule, date, termStart);
  const isKnown = (thresholdId: string) =>
    state.followups.some(
      (item) =>
        item.studentId === studentId &&
        item.behaviorId === behaviorId &&
        item.periodKey === periodKey &&
        item.thresholdId === thresholdId,
    );
  const reached = rule.thresholds.filter(({ id, count }) => before < count && count <= before + amount && !isKnown(id));
  const followups = reached.map(
    ({ id: thresholdId, count, measure }): FollowUp => ({
      ...{ id: randomUuidV4(), studentId, behaviorId, periodKey, thresholdId, count, status: 'pending', measure },
      ...(input.ownerId && { ownerId: input.ownerId }),
      ownerName: input.ownerName || '当前教师',
      ...{ createdAt, updatedAt: createdAt },
    }),
  );
  return {
    ...registered,
    rules: state.rules.includes(rule) ? state.rules : [...state.rules, rule],
    followups: [...state.followups, ...followups],
  };
}

function registeredBefore(
  { records, revoked }: BehaviorStatsState,
  rule: ThresholdRule,
  { date, studentId, behaviorId: id, semesterStartsOn }: BehaviorRegistration,
): number {
  const days = rulePeriodDates(rule, date, semesterStartsOn);
  const countIn = (counts: BehaviorCountMap) => countBehavior(counts, days, studentId, { id, name: '' });
  return countIn(records) - countIn(revoked);
}

/** Books counts out of the statistics. What was registered and called stays as it is. */
function takeOut(
  state: BehaviorStatsState,
  event: Pick<BehaviorEvent, 'studentId' | 'behaviorId' | 'date' | 'amount' | 'reversesEventId' | 'reason'>,
  now: Date,
): BehaviorStatsState {
  const { studentId, behaviorId, date, amount } = event;
  const booked = { id: randomUuidV4(), ...event, source: 'manual', kind: 'excluded' } as const;
  return {
    ...state,
    revoked: withCount(state.revoked, date, studentId, behaviorId, amount),
    events: [...state.events, { ...booked, createdAt: now.toISOString() }],
  };
}

export const revokeOneCount = (
  state: BehaviorStatsState,
  event: Pick<BehaviorEvent, 'studentId' | 'behaviorId' | 'date'>,
  now = new Date(),
) => takeOut(state, { ...event, amount: 1, reason: '教师撤销统计计数' }, now);

export const isExcluded = ({ events }: BehaviorStatsState, eventId: string): boolean =>
  events.some(({ reversesEventId }) => reversesEventId === eventId);

/** Takes out a whole registration, once. */
export function excludeRegistration(state: BehaviorStatsState, eventId: string, now = new Date()): BehaviorStatsState {
  const event = state.events.find(({ id, kind }) => id === eventId && !kind);
  if (!event || isExcluded(state, eventId)) return state;
  const { studentId, behaviorId, date, amount } = event;
  const reason = '教师排除此条行为记录的统计计数；原始记录保留';
  return takeOut(state, { studentId, behaviorId, date, amount, reversesEventId: eventId, reason }, now);
}

/** The highest count first; equal ones stay as they were. */
export function sortByCountDesc<Item>(items: readonly Item[], countOf: (item: Item) => unknown): Item[] {
  const counted = items.map((item) => ({ item, count: Number(countOf(item)) || 0 }));
  return counted.sort((a, b) => b.count - a.count).map(({ item }) => item);
}

/** The first press on a behavior ranks by it, the second ends that. */
export const toggleRanking = (current: string | null, pressed: string): string | null =>
  pressed === current ? null : pressed;
