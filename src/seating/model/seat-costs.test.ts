/*
 * Checks the pure cost functions and then the first arrangement built from them. The cost cases go
 * through one helper, which turns a list of places and weights into a seat choice for student d,
 * so each expected number can be recomputed from the weights and the 5 by 5 room. The last test
 * runs the greedy start itself on a single row.
 */
import { expect, test } from 'vitest';
import { greedyStart } from './greedy-start.ts';
import { seatsInOrder } from './input-lookups.ts';
import {
  genderBalanceCost,
  gradeLevel,
  gradePlacementCost,
  groupBalanceCost,
  historyCost,
  interleaveByGender,
  seatChoice,
  targetRowForHeight,
} from './seat-costs.ts';
import { createSeededRandom } from './seeded-random.ts';
import type { SeatingRequest, SeatingStudent, SeatNode } from './solver-records.ts';
import { buildInput, buildRoom, constraint, seated, withoutWeights } from './testing.ts';

// Names are trimmed and upper-cased before the lookup, so the first case becomes A级 and b becomes
// B. D and null match no list and fall to 3, one past the last real level.
test.each([
  [' a级 ', 0],
  ['优秀', 0],
  ['b', 1],
  ['待提升', 2],
  ['D', 3],
  ['', 3],
  [null, 3],
])('%j is level %d', (name, level) => {
  expect(gradeLevel(name)).toBe(level);
});

test('the taller, the further back', () => {
  // Row 8 has no active seat, so heights spread over rows 1 to 7 only: 115 cm gives 1 + 35/140 × 6
  // = 2.5, rounded to 3.
  const room = buildRoom(8, 2, { change: ({ row }) => ({ active: row < 8 }) });
  expect([80, 115, 150, 220, null].map((height) => targetRowForHeight(height, room))).toEqual([1, 3, 4, 7, null]);
});

test('boys and girls take turns while there are both', () => {
  const { students } = buildInput({
    students: [
      { id: 'b1', gender: 'M' },
      { id: 'x' },
      { id: 'b2', gender: 'M' },
      { id: 'g', gender: 'F' },
      { id: 'b3', gender: 'M' },
    ],
  });
  const order = interleaveByGender(students, createSeededRandom(1));
  // The one girl follows the first boy, the boys left over run on, and whoever has no gender comes
  // last.
  expect(order.map(({ gender }) => gender)).toEqual(['M', 'F', 'M', 'M', null]);
});

// Groups are pairs of columns. d is to be seated.
const layout = buildRoom(5, 5);
type Weights = Partial<SeatingRequest['strategyWeights']>;
function choice(strategyWeights: Weights, places: Record<string, string>, seatId: string, previous = {}) {
  const students = [
    { id: 'a', gender: 'M' as const, academicGroup: 'B' },
    { id: 'b', gender: 'F' as const, academicGroup: 'B' },
    { id: 'c', gender: 'M' as const, academicGroup: 'B' },
    { id: 'd', gender: 'M' as const, academicGroup: 'B' },
  ];
  const request = { strategyWeights: { ...withoutWeights, ...strategyWeights } };
  const input = buildInput({ layout, students, previousAssignments: seated(previous), request });
  const student = (id: string) => input.students.find((one) => one.id === id) as SeatingStudent;
  // Sitters and surroundings are keyed by seat object, so seats must come from this input's
  // layout; an equal copy would find nobody.
  const own = (id: string) => input.layout.seats.find((seat) => seat.seatId === id) as SeatNode;
  const sitters = new Map(Object.entries(places).map(([id, place]) => [own(place), student(id)]));
  return seatChoice(input, student('d'), own(seatId), sitters);
}

test('what a seat costs', () => {
  // R2C3 lies at 0.5 between middle and edge, and level B pays for closeness to the middle: (1 −
  // 0.5) × 1000 × 0.8.
  expect(gradePlacementCost(choice({ gradePlacement: 0.8 }, {}, 'R2C3'))).toBe(400);
  expect(gradePlacementCost(choice({ gradePlacement: -0.8 }, {}, 'R3C3'))).toBe(-800);
  // Only a and b share columns 1 and 2 with d, while c sits in the next group: 360 × 0.8 × 2.
  expect(groupBalanceCost(choice({ groupBalance: 0.8 }, { a: 'R1C1', b: 'R5C2', c: 'R1C3' }, 'R3C1'))).toBe(576);

  const before = { d: 'R1C2', a: 'R1C1', b: 'R1C3' };
  const weights = { previousSeat: 1, previousGroup: 0.7, previousNeighbor: 0.9 };
  expect(historyCost(choice(weights, { a: 'R1C1', b: 'R1C3' }, 'R1C2', before))).toBe(450 + 175 + 540);
  expect(historyCost(choice(weights, { a: 'R1C1', b: 'R1C3' }, 'R1C2'))).toBe(0);

  // A boy between a boy and a girl; his group holds the boy too.
  const between = { a: 'R1C1', b: 'R1C3' };
  // 300 is for the boy beside; 360 and 420 are for a group of two boys, fully imbalanced with its
  // one transition alike.
  expect(genderBalanceCost(choice({ genderBalance: 1 }, between, 'R1C2'))).toBe(300 + 360 + 420);
  // A negative weight also takes 1000 off for the girl beside, so the sum is 80 before the sign
  // turns.
  expect(genderBalanceCost(choice({ genderBalance: -1 }, between, 'R1C2'))).toBe(-(300 - 1000 + 360 + 420));
});

test('without weights seats are filled from the front, but nobody beside whom to keep away from', () => {
  const room = buildRoom(1, 4);
  const rules = [constraint('apart', 'not_adjacent', { studentAId: 'a', studentBId: 'b' })];
  const start = (count: number) => {
    const input = buildInput({ layout: room, rules, request: { studentIds: ['a', 'b'] } });
    const [seats, random] = [seatsInOrder(input.layout).slice(0, count), createSeededRandom(1)];
    return [...greedyStart({ input, studentIds: ['a', 'b'], seats, fixed: new Map(), random }).values()];
  };
  expect(start(4).map(({ seatId }) => seatId)).toEqual(['R1C1', 'R1C3']);
  // With just two seats both are still placed, side by side: here the first arrangement breaks the
  // rule rather than fail.
  expect(start(2).map(({ seatId }) => seatId)).toEqual(['R1C1', 'R1C2']);
  expect(() => start(1)).toThrow('排座候选座位不足，硬约束预检状态不一致');
});
