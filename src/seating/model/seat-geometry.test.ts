/*
 * Pins down adjacency and distance, the wording of positions, where podium seats are drawn, and
 * the orders that make a plan repeatable. Most cases sit on a boundary, such as an aisle, a third
 * of the room or a tie in rank, where a small change in a comparison would show.
 */
import { expect, test } from 'vitest';
import {
  areDeskMates,
  assignmentKey,
  describeSeatPosition,
  orderCandidateSeats,
  seatAsDrawn,
  seatPositionFeatures,
  withinSeatDistance,
} from './seat-geometry.ts';
import { createSeededRandom, seededShuffle } from './seeded-random.ts';
import type { SeatNode } from './solver-records.ts';
import { buildRoom } from './testing.ts';

const seatOf = ({ seats }: { seats: SeatNode[] }, id: string) => seats.find(({ seatId }) => seatId === id) as SeatNode;

test('an aisle parts desk mates, and keeps them a step apart', () => {
  // The aisle takes a seat width, so columns 2 and 3 are neighbours by number but two apart in x,
  // and R1C3 is three steps from R1C1.
  const room = buildRoom(2, 4, { aisleAfter: 2 });
  const [first, second, third] = ['R1C1', 'R1C2', 'R1C3'].map((id) => seatOf(room, id)) as [
    SeatNode,
    SeatNode,
    SeatNode,
  ];
  const areMates = (a: SeatNode, b: SeatNode) => areDeskMates(a, b, room);
  expect([areMates(first, second), areMates(second, third), areMates(first, first)]).toEqual([true, false, false]);
  // Seats are told apart by id, not by place: another id on the same spot is within distance 0,
  // while a seat is never near itself.
  const sameSpot = { ...first, seatId: 'other' };
  for (const [other, distance, expected] of [
    [second, undefined, true],
    [third, 2, false],
    [third, 3, true],
    [sameSpot, 0, true],
    [sameSpot, -1, false],
    [second, Number.POSITIVE_INFINITY, false],
    [first, 5, false],
  ] as const) {
    expect(withinSeatDistance(first, other, distance)).toBe(expected);
  }
});

// In 4 rows of 7, R2C4 has an edge proximity of 1 − 2 × ⅓, which floating point puts just above ⅓;
// without the small tolerance it would not count as central.
test.each([
  [1, 1, 'R1C1', '前排 · 靠边'],
  [5, 5, 'R3C3', '中排 · 居中'],
  [5, 5, 'R2C3', '前排 · 中间区域'],
  [4, 7, 'R2C4', '前排 · 居中'],
  [4, 7, 'R3C4', '后排 · 居中'],
])('in %d rows of %d, %s is %s', (rows, columns, id, expected) => {
  const room = buildRoom(rows, columns);
  expect(describeSeatPosition(seatOf(room, id), room)).toBe(expected);
});

test('a room of one seat is all front and edge', () => {
  const room = buildRoom(1, 1);
  expect(seatPositionFeatures(seatOf(room, 'R1C1'), room)).toEqual({ frontness: 1, backness: 0, edgeProximity: 1 });
});

// Seven columns leave a podium two wide between columns 2 and 5, so x is 1 and 4; an aisle after
// column 4 pushes column 5 to x 5. With two columns the sides are held to columns 1 and 2.
test.each([
  [7, 0, [1, 4]],
  [7, 4, [1, 5]],
  [4, 0, [0, 3]],
  [3, 0, [0, 2]],
  [2, 0, [0, 1]],
])('with %d columns and an aisle after %d the podium has its seats at %j', (columns, aisleAfter, places) => {
  const room = buildRoom(2, columns, { aisleAfter });
  const beside = (seatId: string): SeatNode => ({ ...seatOf(room, 'R1C1'), seatId, x: columns + 3, groupId: null });
  const drawn = ['PODIUM-L', 'PODIUM-R'].map((seatId) => seatAsDrawn(beside(seatId), room));
  expect(drawn.map(({ x }) => x)).toEqual(places);
  expect(drawn.map(({ y }) => y)).toEqual([-1, -1]);
});

test('one seed is one row of numbers, and one order', () => {
  const draws = (seed: number) => Array.from({ length: 3 }, createSeededRandom(seed));
  expect(draws(1)).toEqual([0.6270739405881613, 0.002735721180215478, 0.5274470399599522]);
  expect(draws(4_294_967_296)).toEqual(draws(0));
  // Frozen, so a shuffle that worked in place would throw instead of returning a copy.
  const list = Object.freeze([1, 2, 3, 4, 5, 6]);
  const shuffled = seededShuffle(list, createSeededRandom(7));
  expect(shuffled).not.toEqual(list);
  expect([...shuffled].sort()).toEqual(list);
  expect(seededShuffle(list, createSeededRandom(7))).toEqual(shuffled);
});

test('seats are tried by the first arrangement, then by lot, then in their order', () => {
  const { seats } = buildRoom(1, 4);
  const rank = new Map([
    ['R1C1', 3],
    ['R1C2', 1],
  ]);
  const order = orderCandidateSeats('a', seats, new Map([['a', 'R1C1']]), rank);
  // R1C1 goes first as the earlier choice despite its rank of 3. R1C3 and R1C4 have no rank, count
  // as 0 and keep grid order ahead of R1C2.
  expect(order.map(({ seatId }) => seatId)).toEqual(['R1C1', 'R1C3', 'R1C4', 'R1C2']);
});

test('a plan has one key, in whatever order it comes', () => {
  const plan = [
    { studentId: 'b', seatId: 'R1C1' },
    { studentId: 'B', seatId: 'R1C2' },
  ];
  // Ids are compared by code unit, which puts B before b on every machine.
  expect(assignmentKey(plan)).toBe('B:R1C2|b:R1C1');
});
