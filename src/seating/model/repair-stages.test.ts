/*
 * Checks that a repair frees students in widening steps, and that a saved plan yields to today's
 * locks and room. The tests share one row of six seats whose last seat is inactive. In the plan
 * that the first two tests repair, d is locked and new has no seat.
 */
import { expect, test } from 'vitest';
import { makeConflict } from './conflicts.ts';
import { assignmentsUnderLocks, repairStages } from './repair-stages.ts';
import { buildInput, buildRoom, constraint, seated } from './testing.ts';

const layout = buildRoom(1, 6, { change: ({ column }) => ({ active: column !== 6 }) });
const everybody = ['a', 'b', 'c', 'd', 'new'];
const plan = seated({ a: 'R1C1', b: 'R1C2', c: 'R1C3', d: 'R1C4' }, 'd');
const about = (studentIds: string[], seatIds: string[] = []) => [
  makeConflict('student-zone-conflict', 'rule', '…', '…', studentIds, seatIds),
];

test('each stage frees one more, nearest to the trouble first', () => {
  // gone is no student here and group-1 no seat, so both drop out. b sits nearer to R1C3 than a;
  // new, without a seat, is infinitely far and comes last.
  const stages = repairStages(everybody, plan, layout.seats, about(['c', 'gone'], ['R1C3', 'group-1']));
  expect(stages).toEqual([
    { movableStudentIds: ['c'], fixedSeats: { a: 'R1C1', b: 'R1C2', d: 'R1C4' } },
    { movableStudentIds: ['c', 'b'], fixedSeats: { a: 'R1C1', d: 'R1C4' } },
    { movableStudentIds: ['c', 'b', 'a'], fixedSeats: { d: 'R1C4' } },
    { movableStudentIds: ['c', 'b', 'a', 'new'], fixedSeats: { d: 'R1C4' } },
  ]);
});

test('whoever sits on a seat in trouble may move too; who is locked never', () => {
  const [first] = repairStages(everybody, plan, layout.seats, about(['d'], ['R1C1']));
  expect(first?.movableStudentIds).toEqual(['a']);
  // Only d is concerned, and d is locked: with nobody to begin with there is no stage at all.
  expect(repairStages(everybody, plan, layout.seats, about(['d'], ['R1C4']))).toEqual([]);
});

test.each([
  [0, 1],
  [12, 12],
  [500, 100],
])('a limit of %d gives %d stages', (limit, expected) => {
  const many = Array.from({ length: 150 }, (_, index) => `s${index}`);
  // Besides s0 there are 149 to free, so 150 stages are possible: 500 is cut to 100, and 0 is
  // raised to 1.
  expect(repairStages(many, seated({ s0: 'R1C1' }), layout.seats, about(['s0']), limit)).toHaveLength(expected);
});

test("today's locks hold in a saved plan, and nobody is pinned to a seat that is gone", () => {
  const rules = [
    constraint('temporary-lock:1', 'fixed_seat', { studentId: 'a', seatId: 'R1C2' }),
    constraint('fixed', 'fixed_seat', { studentId: 'new', seatId: 'R1C5' }),
  ];
  const input = buildInput({ layout, rules, request: { studentIds: everybody } });
  // b loses R1C2 to the lock of a, c sat on the inactive seat, and left is not among the students
  // asked for.
  const saved = seated({ a: 'R1C1', b: 'R1C2', c: 'R1C6', d: 'R1C4', left: 'R1C3' }, 'd');
  expect(assignmentsUnderLocks(input, saved)).toEqual([
    ...seated({ new: 'R1C5', a: 'R1C2' }, 'new a').map((one) => ({ ...one, source: 'fixed-seat' })),
    ...seated({ d: 'R1C4' }),
  ]);
});
