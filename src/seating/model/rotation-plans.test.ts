/*
 * Follows a rotation plan from its making to a preview of its rounds. The first tests cover dates,
 * refusals and seeds; the next ones move, order and complete rounds, each time on a new plan
 * object. The last test chains the steps as a preview does: input for a round, solving, forecast,
 * then input for the next round. It runs the real solver under a fixed clock, since what still
 * holds depends on today as well as on the date of the round.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { CustomSeatRule, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import {
  buildRotationPlan,
  completeRound,
  forecastAfterRound,
  formatRoundDate,
  inputForRound,
  isNextToSave,
  nextRoundSeed,
  rescheduleRound,
  rotationRoundStatusLabel,
  roundsInOrder,
} from './rotation-plans.ts';
import { solveSeating } from './solve-seating.ts';
import { buildDraft } from './testing-draft.ts';

const wanted = {
  id: 'plan',
  name: ' 十月轮换 ',
  firstDate: '2025-03-03',
  roundCount: 3,
  intervalDays: 7,
  searchBudget: 256,
  // The first round passes undefined, so the default makes the seeds 1, 2, 3.
  nextSeed: (previous = 0) => previous + 1,
};
const datesOf = (plan: ReturnType<typeof buildRotationPlan>) => plan.rounds.map(({ scheduledFor }) => scheduledFor);

// The preview test sets the clock; without this the fake time would leak into whatever runs after
// it.
afterEach(() => void vi.useRealTimers());

test('rounds follow at their interval, over the end of February too', () => {
  const plan = buildRotationPlan(wanted);
  expect(plan.name).toBe('十月轮换');
  expect(datesOf(plan)).toEqual(['2025-03-03', '2025-03-10', '2025-03-17']);
  expect(plan.rounds.map(({ id, seed }) => `${id} ${seed}`)).toEqual([
    'plan:round:1 1',
    'plan:round:2 2',
    'plan:round:3 3',
  ]);
  // 2024 is a leap year: three days after 26 February is the 29th, and three more lead to 3 March.
  expect(datesOf(buildRotationPlan({ ...wanted, firstDate: '2024-02-26', intervalDays: 3 }))).toEqual([
    '2024-02-26',
    '2024-02-29',
    '2024-03-03',
  ]);
});

// Where two fields are wrong, the message is that of the check that comes first: name, date,
// number of rounds, interval, budget.
test.each([
  [{ name: ' ', firstDate: 'x' }, '请填写轮换计划名称。'],
  [{ firstDate: '2025-02-30', roundCount: 0 }, '请选择有效的首轮日期。'],
  [{ roundCount: 11, intervalDays: 0 }, '轮换计划应包含 1 至 10 轮。'],
  [{ intervalDays: 366 }, '轮换间隔应在 1 至 365 天之间。'],
  [{ searchBudget: 100_001 }, '求解预算超出当前支持范围。'],
])('%j is refused', (given, message) => {
  expect(() => buildRotationPlan({ ...wanted, ...given })).toThrow(message);
});

test('seeds stay below 2³¹ and never repeat at once', () => {
  expect(nextRoundSeed(0xffffffff)).toBe(0x7fffffff);
  // The mask gives 0x7fffffff, which equals the previous seed; one more would be 2³¹, and the mask
  // wraps that to 0.
  expect(nextRoundSeed(0xffffffff, 0x7fffffff)).toBe(0);
  expect(nextRoundSeed(5, 5)).toBe(6);
});

// The neighbours stand on 3 and 17 March. A day beyond either, or one that does not exist, leaves
// the round on the 10th; sharing a day with a neighbour is allowed.
test.each([
  ['2025-03-18', '2025-03-10'],
  ['2025-03-02', '2025-03-10'],
  ['2025-02-30', '2025-03-10'],
  ['0006-03-05', '2025-03-10'],
  ['2025-03-17', '2025-03-17'],
  ['2025-03-03', '2025-03-03'],
])('the second round moved to %s is on %s', (date, expected) => {
  const plan = buildRotationPlan(wanted);
  expect(rescheduleRound(plan, 'plan:round:2', date).rounds[1]?.scheduledFor).toBe(expected);
  const applied = completeRound(plan, 'plan:round:2', 'snap');
  // A completed round cannot move, and the very same plan object comes back, which toBe checks.
  expect(rescheduleRound(applied, 'plan:round:2', date)).toBe(applied);
});

test('rounds are saved one after the other, those of one day by their number', () => {
  const plan = buildRotationPlan({ ...wanted, roundCount: 10 });
  const oneDay = { ...plan, rounds: plan.rounds.map((round) => ({ ...round, scheduledFor: '2025-03-03' })).reverse() };
  // The rounds were reversed, so equal dates leave the order to the ids. Compared as plain text,
  // 10 would come right after 1.
  expect(roundsInOrder(oneDay).map(({ id }) => id.split(':').at(-1))).toEqual('1 2 3 4 5 6 7 8 9 10'.split(' '));
  expect(isNextToSave(plan, 'plan:round:1')).toBe(true);
  expect(isNextToSave(plan, 'plan:round:2')).toBe(false);
  expect(isNextToSave(completeRound(plan, 'plan:round:1', 'snap'), 'plan:round:2')).toBe(true);
});

// The first and last rows have the same past date: being saved outranks being overdue.
test.each([
  ['2025-03-03', false, false, '已过计划日期 · 待执行'],
  ['2025-03-11', false, false, '今天到期'],
  ['2025-03-17', true, false, '下一轮'],
  ['2025-03-24', false, false, '计划中'],
  ['2025-03-03', false, true, '已应用'],
])('a round on %s (next: %s, saved: %s) reads %s', (date, isNext, isApplied, label) => {
  expect(rotationRoundStatusLabel(date, '2025-03-11', isNext, isApplied)).toBe(label);
});

test('a date is written out', () => {
  expect(formatRoundDate('2025-10-08')).toBe('2025年10月8日周三');
});

test('each round of a preview begins where the one before would leave the class', () => {
  vi.setSystemTime(new Date(2025, 2, 1));
  const once: CustomSeatRule = {
    id: 'once',
    subject: { kind: 'student', ids: ['s1'] },
    condition: { kind: 'student-zone', parameters: { seatIds: ['R1C1'] } },
    strength: 'required',
    expiry: { kind: 'once' },
  };
  const untilMonday: CustomSeatRule = { ...once, id: 'monday', expiry: { kind: 'untilDate', date: '2025-03-03' } };
  const lock: TemporaryLock = {
    id: 'lock',
    kind: 'fixed-seat',
    studentIds: ['s2'],
    seatId: 'R1C2',
    expiry: { kind: 'untilDate', date: '2025-03-03' },
  };
  const { input } = buildDraft();
  const plan = buildRotationPlan(wanted);
  const [first, second] = plan.rounds;
  if (!first || !second) throw new Error('no rounds');
  const start = {
    customRules: [once, untilMonday],
    temporaryLocks: [lock],
    previousHistory: [],
    previousAssignments: [],
  };
  // The first three constraints of this draft are not the teacher's; what follows are the rules
  // and then the locks.
  const ids = (given: typeof input) => given.request.constraints.slice(3).map(({ id }) => id);

  const firstInput = inputForRound(input, first, start);
  // The round is on 3 March itself, and a rule until that day still counts on it.
  expect(ids(firstInput)).toEqual(['once:s1', 'monday:s1', 'temporary-lock:lock']);
  const result = solveSeating(firstInput);
  const after = forecastAfterRound(start, 'plan', first, firstInput, result);
  expect(after.previousAssignments).toBe(result.assignments);
  const secondInput = inputForRound(input, second, after);
  // The first round has used up the rule for one save, and by 10 March the one until the 3rd has
  // run out.
  expect(ids(secondInput)).toEqual(['temporary-lock:lock']); // the lock holds today, and the round may be saved today
  expect(secondInput.previousHistory).toMatchObject([{ id: 'rotation-preview:plan:plan:round:1' }]);
  // A preview works on copies: the rule it used up is still unused in the state it started from.
  expect(start.customRules[0]).toEqual(once);
});
