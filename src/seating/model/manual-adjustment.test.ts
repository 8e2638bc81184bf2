/*
 * Tries out changes to a finished plan: moving or swapping one student, a whole row or column, or
 * a selection, and carrying fixed seats along afterwards. The small room has an empty seat, a seat
 * out of use and one beside the podium, so that each kind of target comes up. A result is
 * condensed to its kind and the new places, or to the code of the refusal.
 */
import { expect, test } from 'vitest';
import {
  carryFixedSeats,
  dropSelectionOnSeat,
  type ManualAdjustmentResult,
  moveOrSwapLine,
  replaceSelection,
  swapOrMoveSeat,
} from './manual-adjustment.ts';
import type { SeatAssignment } from './solver-records.ts';
import { buildRoom } from './testing.ts';

// Two rows of three and a seat beside the podium. R2C3 is out of use.
const grid = buildRoom(2, 3, { change: ({ seatId }) => ({ active: seatId !== 'R2C3' }) });
const [corner] = grid.seats;
const podium = { ...corner, seatId: 'PODIUM-L', x: 3, orientation: 'left' as const };
const layout = { ...grid, seats: [...grid.seats, podium as typeof corner & object] };

const seated = (places: Record<string, string>): SeatAssignment[] =>
  Object.entries(places).map(([studentId, seatId]) => ({
    studentId,
    seatId,
    locked: studentId === 'a',
    source: studentId === 'a' ? 'fixed-seat' : 'seeded-generator',
  }));
/**
 * Listed out of order on purpose of the comparison: results come back sorted by student, even
 * after a swap.
 */
const plan = seated({ c: 'R2C1', a: 'R1C1', b: 'R1C2' });

/** `move a>R1C1 …` or the code of the refusal. */
const told = (result: ManualAdjustmentResult) =>
  result.ok
    ? [result.kind, ...result.assignments.map((one) => `${one.studentId}>${one.seatId}`)].join(' ')
    : result.code;

test.each([
  ['R1C1', 'R1C2', 'swap a>R1C2 b>R1C1 c>R2C1'],
  ['R1C1', 'PODIUM-L', 'move a>PODIUM-L b>R1C2 c>R2C1'],
  ['R9C9', 'R1C1', 'source-seat-missing'],
  ['R1C1', 'R9C9', 'target-seat-missing'],
  ['R2C3', 'R1C1', 'source-inactive'],
  ['R1C1', 'R2C3', 'target-inactive'],
  ['R1C1', 'R1C1', 'source-empty'],
  ['R1C3', 'R1C1', 'source-empty'],
])('one student from %s to %s: %s', (from, to, expected) => {
  expect(told(swapOrMoveSeat(layout, plan, from, to))).toBe(expected);
});

test('a lock goes with its student, and nothing given is changed', () => {
  // Writing to a frozen entry or list throws in a module, so the call passes only if it works on
  // copies.
  const result = swapOrMoveSeat(layout, Object.freeze(plan.map(Object.freeze)) as SeatAssignment[], 'R1C1', 'R1C3');
  expect(result).toMatchObject({ assignments: [{ studentId: 'a', locked: true, source: 'fixed-seat' }, {}, {}] });
});

// R1C3 faces the unusable R2C3. That matters only when somebody sits there: the first case swaps
// the rows, while a on R1C3 is refused. A student on PODIUM-L doesn't belong to row 1, so the row
// counts as empty.
test.each([
  ['row', 1, 2, plan, 'swap a>R2C1 b>R2C2 c>R1C1'],
  ['column', 2, 3, plan, 'move a>R1C1 b>R1C3 c>R2C1'],
  ['row', 1, 2, seated({ a: 'R1C3' }), 'target-inactive'],
  ['row', 2, 1, seated({ a: 'R1C3' }), 'source-inactive'],
  ['row', 1, 3, plan, 'target-seat-missing'],
  ['row', 3, 1, plan, 'source-seat-missing'],
  ['row', 1, 1, plan, 'source-empty'],
  ['row', 1, 2, seated({ a: 'PODIUM-L' }), 'source-empty'],
  ['row', 1, 2, seated({ a: 'R1C1', b: 'R1C1' }), 'duplicate-occupancy'],
] as const)('%s %d against %d', (axis, from, to, assignments, expected) => {
  expect(told(moveOrSwapLine(layout, assignments, axis, from, to))).toBe(expected);
});

test('a line with a gap takes nobody who would fall into it', () => {
  // b on R1C2 would land on the removed R2C2, so the whole row is refused and not just b.
  const gappy = { ...layout, seats: layout.seats.filter(({ seatId }) => seatId !== 'R2C2') };
  const result = moveOrSwapLine(gappy, plan, 'row', 1, 2);
  expect(result).toMatchObject({ code: 'target-seat-missing', message: '目标行或列缺少对应座位，无法整体调整。' });
});

// Seats are matched by position after repeats are dropped: R1C1 goes to R2C1 and R1C2 to R2C2,
// although R1C1 is named twice.
test.each([
  [['R1C1', 'R1C2', 'R1C1'], ['R2C1', 'R2C2'], 'swap a>R2C1 b>R2C2 c>R1C1'],
  [['R1C1'], ['PODIUM-L'], 'move a>PODIUM-L b>R1C2 c>R2C1'],
  [[], ['R1C1'], 'selection-empty'],
  [['R1C1'], ['R1C3', 'R2C2'], 'selection-size-mismatch'],
  [['R1C1', 'R1C2'], ['R1C2', 'R1C3'], 'selection-overlap'],
  [['R1C3'], ['R2C2'], 'source-empty'],
  [['R1C1'], ['R9C9'], 'target-seat-missing'],
  [['R1C1'], ['R2C3'], 'target-inactive'],
])('%j onto %j: %s', (from, to, expected) => {
  expect(told(replaceSelection(layout, plan, from, to))).toBe(expected);
});

// The step from the dragged seat to the drop applies to the whole selection. Dropping R1C1 on R2C2
// takes R1C2 to R2C3, which is out of use; dropping it on R1C3 takes R1C2 past the end of the row.
test.each([
  [['R1C1', 'R1C2'], 'R1C1', 'R2C1', 'swap a>R2C1 b>R2C2 c>R1C1'],
  [['R1C1', 'R1C2'], 'R1C1', 'R1C2', 'selection-overlap'],
  [['R1C1', 'R1C2'], 'R1C1', 'R1C3', 'target-seat-missing'],
  [['R1C1', 'R1C2'], 'R1C1', 'R2C2', 'target-inactive'],
  [['R1C1'], 'R1C1', 'PODIUM-L', 'target-inactive'],
  [['R1C1'], 'R1C2', 'R2C2', 'target-seat-missing'],
])('%j, dragged by %s onto %s: %s', (selected, dragged, drop, expected) => {
  expect(told(dropSelectionOnSeat(layout, plan, selected, dragged, drop))).toBe(expected);
});

test('fixed seats follow the students who sat on them', () => {
  const after = seated({ a: 'R1C3', b: 'R1C2', c: 'R2C2' });
  // Only a both sat on the fixed seat and moved. b stayed, c was fixed to R1C3 but sat on R2C1,
  // and away is in neither plan, so their entries stay as they are.
  const fixed = { a: 'R1C1', b: 'R1C2', c: 'R1C3', away: 'R2C1' };
  expect(carryFixedSeats(fixed, plan, after)).toEqual({ ...fixed, a: 'R1C3' });
});
