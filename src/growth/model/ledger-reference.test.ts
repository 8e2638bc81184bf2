/*
 * Checks the reducer of the reference page by running lists of actions from a fresh state and
 * comparing the outcome. The expected figures come from the reference data, so changing a balance,
 * status, score or rule there changes them too. Several tests compare object identity, to prove
 * that a refused action leaves data untouched.
 */
import { expect, test } from 'vitest';
import {
  countAssignmentStatuses,
  createLedgerReferenceState,
  formatTimerSeconds,
  type LedgerReferenceAction,
  type LedgerReferenceState,
  reduceLedgerReference,
  summarizeScores,
} from './ledger-reference.ts';
import { referenceRules } from './ledger-reference-data.ts';

/**
 * Shared by all tests here, so it also relies on the reducer never changing a state in place.
 */
const start = createLedgerReferenceState();
/**
 * `reduce` also passes an index and the array, which the reducer ignores.
 */
const after = (actions: LedgerReferenceAction[], state: LedgerReferenceState = start) =>
  actions.reduce(reduceLedgerReference, state);

/**
 * The empty place skips the third rule, so `reminder` is the fourth; the order of the rules
 * matters here.
 */
const [focus, together, , reminder] = referenceRules;
const apply = (rule = focus): LedgerReferenceAction => ({
  type: 'APPLY_BEHAVIOR',
  rule: rule ?? (focus as NonNullable<typeof focus>),
  occurredAt: '2026-07-28T02:25:00.000Z',
});
/**
 * The fixed zero in the id limits this to the numbers 1 to 9.
 */
const choose = (...numbers: number[]): LedgerReferenceAction[] =>
  numbers.map((number) => ({ type: 'TOGGLE_STUDENT', studentId: `student-0${number}` }));

test('an evaluation moves both balances and can be taken back once', () => {
  // The first student starts with 36 and 18; the rule adds 3 and 2.
  const applied = after([...choose(1, 2), apply(together)]);
  expect(applied.students[0]).toMatchObject({ points: 39, beans: 20 });
  expect(applied.behaviorEvents).toMatchObject([{ id: 'preview-event-1', studentIds: ['student-01', 'student-02'] }]);
  const reversal: LedgerReferenceAction = { type: 'REVERSE_BEHAVIOR', eventId: 'preview-event-1' };
  const reversed = after([reversal], applied);
  expect(reversed.students).toEqual(start.students);
  expect(reversed.behaviorEvents[0]?.reversed).toBe(true);
  // Taking the same event back again returns the very same state object, so no balance moves
  // twice.
  expect(after([reversal], reversed)).toBe(reversed);
});

test('a reminder moves nothing, and without students nothing is recorded', () => {
  expect(after([...choose(1), apply(reminder)]).students).toEqual(start.students);
  expect(after([apply()])).toEqual({ ...start, notice: '请先选择至少一名学生。' });
});

test('after the roll is submitted a change reopens it; a draft stays one', () => {
  const late: LedgerReferenceAction = { type: 'SET_ATTENDANCE', studentId: 'student-01', status: 'LATE' };
  expect(after([{ type: 'SUBMIT_ATTENDANCE' }, late]).attendancePhase).toBe('UNSAVED');
  // The same change is made twice to show that the student is listed once.
  const draft = after([{ type: 'SAVE_ATTENDANCE_DRAFT' }, late, late]);
  expect([draft.attendancePhase, draft.attendanceChangedStudentIds]).toEqual(['DRAFT', ['student-01']]);
});

test.each([
  [87.25, 87.3],
  [120, 100],
  [-5, 0],
  [null, null],
])('score %s is kept as %s, and publishing has to be done again', (score, kept) => {
  // Publishing comes first, so that the false expected below can only come from entering the
  // score. 87.25 is rounded as 872.5 to 873, then divided by 10.
  const state = after([{ type: 'PUBLISH_GRADES' }, { type: 'SET_SCORE', studentId: 'student-01', score }]);
  expect([state.scores['student-01'], state.gradesPublished]).toEqual([kept, false]);
});

test('the figures follow what is entered', () => {
  expect(countAssignmentStatuses(start)).toEqual({ PENDING: 2, SUBMITTED: 8, LATE: 1, EXEMPT: 1 });
  // The nine scores add up to 786, and 786 / 9 is 87.33.
  expect(summarizeScores(start)).toEqual({ entered: 9, missing: 3, average: 87.3 });
  const cleared = after([{ type: 'SET_SCORE', studentId: 'student-01', score: null }]);
  // Without the first score of 82, 704 / 8 is exactly 88.
  expect(summarizeScores(cleared)).toEqual({ entered: 8, missing: 4, average: 88 });
});

test('a stale plan is never overwritten, a fixed seat never moved', () => {
  const swap = (first: string, second: string, expectedVersion: number): LedgerReferenceAction => ({
    ...{ type: 'SWAP_SEATS', firstSeatId: first, secondSeatId: second, expectedVersion },
  });
  // A fresh state has version 3, so expecting 2 is stale.
  const stale = after([swap('seat-01', 'seat-03', 2)]);
  expect([stale.seatingConflict, stale.seats]).toEqual([true, start.seats]);
  const reloaded = after([{ type: 'DISMISS_SEATING_CONFLICT' }], stale);
  // Dismissing the conflict has raised the version from 3 to 4, and the swap raises it to 5.
  const swapped = after([swap('seat-01', 'seat-03', 4)], reloaded);
  expect(swapped.seats.slice(0, 3).map(({ studentId }) => studentId)).toEqual([
    'student-03',
    'student-02',
    'student-01',
  ]);
  expect([swapped.seatingVersion, swapped.seatingConflict]).toEqual([5, false]);
  // The version is right here; the swap is refused because `seat-02` is fixed.
  expect(after([swap('seat-01', 'seat-02', 3)]).seats).toBe(start.seats);
});

test('the timer runs down to nothing, stops there and leaves the notice alone', () => {
  const timer = (seconds: number) => after([{ type: 'SET_TIMER_SECONDS', seconds }, { type: 'TOGGLE_TIMER' }]);
  const tick: LedgerReferenceAction = { type: 'TICK_TIMER' };
  // The notice is put in by hand, since setting and starting the timer don't write one.
  expect(after([tick], { ...timer(1), notice: '留着' })).toMatchObject({
    ...{ timerSeconds: 0, timerRunning: false, notice: '留着' },
  });
  // A timer can be switched on at zero; the next tick switches it off without going negative.
  expect(after([tick], timer(0))).toMatchObject({ timerSeconds: 0, timerRunning: false });
  expect([timer(5000).timerSeconds, timer(-10).timerSeconds]).toEqual([3600, 0]);
  expect([300, 59, 3600].map(formatTimerSeconds)).toEqual(['05:00', '00:59', '60:00']);
});
