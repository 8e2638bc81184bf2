/*
 * Exercises the changes to the behavior state and the counting on top of it. Most tests register
 * events for one student and read the follow-ups that come out, since these show which tiers were
 * crossed. Others check how amounts and notes are limited, how counts are taken out again, and
 * which rules may be saved.
 */
import { expect, test } from 'vitest';
import { type BehaviorStatsState, noBehaviorStats } from '../contract/behavior-stats.ts';
import { defaultBehaviors } from './behavior-counts.ts';
import {
  defaultLatenessRule,
  excludeRegistration,
  isCompleteRule,
  netBehaviorCount,
  registerBehaviorEvent,
  sortByCountDesc,
} from './behavior-stats.ts';

const DAY = '2024-03-06';
const LATE = 'attendance-late';

/**
 * The prior count is passed in by hand, so a test can start just below a tier without registering
 * anything first.
 */
const late = (state: BehaviorStatsState, priorCount: number, amount = 1) =>
  registerBehaviorEvent(state, { studentId: 'a', behaviorId: LATE, date: DAY, priorCount, amount });
const tiers = ({ followups }: BehaviorStatsState) => followups.map(({ thresholdId }) => thresholdId);

// A tier counts when before < count <= before + amount. From 5, adding 7 gives 12 and crosses 6, 9
// and 12 together; from 6, adding 1 gives 7, and 6 has already been passed.
test.each([
  [5, 1, ['late-6']],
  [5, 7, ['late-6', 'late-9', 'late-12']],
  [6, 1, []],
])('after %i times, %i more lead to %j', (before, amount, expected) => {
  const after = late(noBehaviorStats, before, amount);
  expect(tiers(after)).toEqual(expected);
  // The default rule is stored with the first registration, even when no tier is reached.
  expect(after.rules).toEqual([defaultLatenessRule]);
});

test('a tier is reached once in each period; a rule saved since opens a new one', () => {
  const reached = late(noBehaviorStats, 5);
  // The same crossing again adds nothing, because a follow-up for this student, behavior, period
  // and tier is there.
  expect(tiers(late(reached, 5))).toEqual(['late-6']);
  // The start date of the rule becomes part of the period key, so late-6 is not known under the
  // new key.
  const saved = { ...reached, rules: [{ ...defaultLatenessRule, effectiveFromDate: '2024-03-05' }] };
  expect(late(saved, 5).followups.map(({ periodKey }) => periodKey)).toEqual(['2024-03', '2024-03@2024-03-05']);
  // A rule of the class that is switched off doesn't fall back to the default one.
  expect(tiers(late({ ...noBehaviorStats, rules: [{ ...defaultLatenessRule, active: false }] }, 5))).toEqual([]);
});

test('without a count given, what was registered in the period is taken', () => {
  let state = noBehaviorStats;
  // February stays out: March goes from 0 to 3, then from 3 to 6. With the 3 of February counted
  // too, late-9 would also appear.
  for (const date of ['2024-02-29', '2024-03-01', DAY]) {
    state = registerBehaviorEvent(state, { studentId: 'a', behaviorId: LATE, date, amount: 3 });
  }
  expect(tiers(state)).toEqual(['late-6']);
});

test.each([
  [2.7, 2],
  [0, 1],
  [250, 100],
  [undefined, 1],
])('%d times are registered as %i', (amount, expected) => {
  // The blanks go first and then the cut is made, so 240 characters of the 300 remain.
  const input = { studentId: 'a', behaviorId: 'talking', date: DAY, amount, note: ` ${'长'.repeat(300)} ` };
  const { records, events, rules, followups } = registerBehaviorEvent(noBehaviorStats, input);
  expect(records).toEqual({ [DAY]: { a: { talking: expected } } });
  expect([events[0]?.amount, events[0]?.note?.length, rules, followups]).toEqual([expected, 240, [], []]);
  expect(registerBehaviorEvent(noBehaviorStats, { ...input, note: '  ' }).events[0]).not.toHaveProperty('note');
});

test('what was taken out lowers the whole period, but never below nothing', () => {
  const [lateness, leaving] = defaultBehaviors;
  const state = {
    records: { '2024-03-04': { a: { 'late-study-water': 2, 'late-study-restroom': 1, [LATE]: 1 } } },
    revoked: { '2024-03-05': { a: { 'late-study-restroom': 1 } } },
  };
  // Marks are added for lateness alone, so the 5 under another behavior must not count.
  const marks = { '2024-03-05': { a: { [LATE]: 2, 'late-study-restroom': 5 } } };
  const count = (days: string[], behavior = leaving) => behavior && netBehaviorCount(state, marks, days, 'a', behavior);
  // 2 + 1 registered less 1 taken out on the other day makes 2. The second day alone would be -1
  // and is held at 0.
  expect(count(['2024-03-04', '2024-03-05'])).toBe(2);
  expect(count(['2024-03-05'])).toBe(0);
  expect(count(['2024-03-04', '2024-03-05'], lateness)).toBe(3);
});

test('students with equal counts keep their order', () => {
  // The text '2' is read as a number, while 'x' counts as 0 and goes last.
  const counts: Record<string, unknown> = { a: 1, b: '2', c: 'x', d: 1 };
  expect(sortByCountDesc(['a', 'b', 'c', 'd'], (id) => counts[id])).toEqual(['b', 'a', 'd', 'c']);
});

test('a registration is taken out once, as a whole, and stays on record', () => {
  const registered = registerBehaviorEvent(noBehaviorStats, {
    ...{ studentId: 'a', behaviorId: 'talking', date: DAY, amount: 3 },
  });
  const id = registered.events[0]?.id ?? '';
  const excluded = excludeRegistration(registered, id);
  expect(excluded).toMatchObject({ records: registered.records, revoked: { [DAY]: { a: { talking: 3 } } } });
  expect(excluded.events).toHaveLength(2);
  // The very same state comes back, so nothing was booked twice.
  expect(excludeRegistration(excluded, id)).toBe(excluded);
  // The entry that records the exclusion can't be excluded itself, because it carries a kind.
  expect(excludeRegistration(excluded, excluded.events[1]?.id ?? '')).toBe(excluded);
});

// The first tier must lie above the warning and each later one above its predecessor, so 6 after 6
// and 6 after a warning at 6 both fail.
test.each([
  [5, [6, 9, 12], true],
  [5, [6, 6, 12], false],
  [6, [6, 9, 12], false],
  [-1, [6, 9, 12], false],
  [5, [6.5, 9, 12], false],
])('a rule that warns at %d with tiers %j can be saved: %s', (warningAt, counts, isComplete) => {
  const thresholds = counts.map((count) => ({ id: `${count}`, count, measure: '沟通' }));
  expect(isCompleteRule({ ...defaultLatenessRule, warningAt, thresholds })).toBe(isComplete);
  // The tier of 6 fits the warning at 5; the blank measure alone makes the rule incomplete.
  expect(isCompleteRule({ ...defaultLatenessRule, thresholds: [{ id: '1', count: 6, measure: ' ' }] })).toBe(false);
});
