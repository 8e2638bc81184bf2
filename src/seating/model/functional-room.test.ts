/*
 * Checks how a classroom turns into a room of desks, how desks are added, moved, removed and
 * described, and that the solver respects desk-mate rules in such a room. Successful edits mostly
 * go through the helpers add and move, which throw on a refusal so that layouts can be chained.
 * Refusals themselves are tested by calling the functions directly.
 */
import { expect, test } from 'vitest';
import {
  addFunctionalRoomDesk,
  describeFunctionalRoomSeat,
  ensureFunctionalRoomCapacity,
  isRefused,
  losesOwnDesks,
  moveFunctionalRoomDesk,
  removeFunctionalRoomDesk,
} from './functional-room.ts';
import { type DeskTypeId, listFunctionalRoomDesks, toFunctionalRoomLayout } from './room-desks.ts';
import { deskMatePairs } from './seat-history.ts';
import { activeSeatCount, buildClassroomLayout, defaultClassroomLayout } from './seat-layout.ts';
import { solveSeating } from './solve-seating.ts';
import type { SeatLayout } from './solver-records.ts';
import { buildInput, constraint } from './testing.ts';

const add = (room: SeatLayout, type: DeskTypeId) => {
  const added = addFunctionalRoomDesk(room, type);
  if (isRefused(added)) throw new Error(added.error);
  return added;
};
const move = (room: SeatLayout, deskId: string, x: number, y: number) => {
  const moved = moveFunctionalRoomDesk(room, deskId, { x, y });
  if (isRefused(moved)) throw new Error(moved.error);
  return moved.layout;
};
const deskIds = (room: SeatLayout) => listFunctionalRoomDesks(room).map(({ id }) => id);

// The largest desks come first and the remainder goes to smaller ones: 41 is 6 × 6 + 2 × 2 + 1.
test.each([
  [9, 'hexagon pair single'],
  [40, 'hexagon hexagon hexagon hexagon hexagon hexagon pair pair'],
  [41, 'hexagon hexagon hexagon hexagon hexagon hexagon pair pair single'],
])('%d seats of a classroom stand at desks for six, two and one', (count, shapes) => {
  const classroom = buildClassroomLayout(count, 1);
  const room = toFunctionalRoomLayout(classroom);
  expect(
    listFunctionalRoomDesks(room)
      .map(({ shape }) => shape)
      .join(' '),
  ).toBe(shapes);
  // Seat ids must survive the change, or assignments that refer to them would lose their seats.
  // Sets are compared because the order may differ.
  expect(new Set(room.seats.map(({ seatId }) => seatId))).toEqual(new Set(classroom.seats.map(({ seatId }) => seatId)));
});

test('a classroom keeps its seats as a room of desks, once and for all', () => {
  const room = toFunctionalRoomLayout(defaultClassroomLayout(45));
  expect(activeSeatCount(room)).toBe(45);
  expect(room.layoutVersionId).toMatch(/^functional-room-v1:layout-classroom-draft-7x7-aisle-4-/);
  // The same object comes back, so converting twice costs nothing and adds no second prefix.
  expect(toFunctionalRoomLayout(room)).toBe(room);
  // Two Chinese characters and the blank each become a hyphen, while the digit stays.
  expect(toFunctionalRoomLayout({ ...defaultClassroomLayout(2), layoutVersionId: '座位 1' }).layoutVersionId).toBe(
    'functional-room-v1:---1',
  );
  // The id no longer tells the position: R1C1 is now the top seat of a hexagon, one column in from
  // its corner, and row and column are y + 1 and x + 1.
  expect(room.seats.find(({ seatId }) => seatId === 'R1C1')).toMatchObject({ x: 1, y: 0, row: 1, column: 2 });
});

test('a new desk takes the first place that is wide enough, and its seats run around it', () => {
  // A hexagon at the upper left and a single desk leave a gap of one column between them.
  const room = move(toFunctionalRoomLayout(buildClassroomLayout(7, 1)), 'room-desk-2', 4, 0);
  const small = add(room, 'single-1');
  expect(small.layout.seats.at(-1)).toMatchObject({ seatId: 'room-desk-3-seat-1', x: 3, y: 0 });
  // The first row is now covered up to column 4, so the hexagon, three wide and four high, gets
  // its corner at 5, 0. That makes the room 5 + 3 = 8 wide.
  const large = add(small.layout, 'hexagon-6');
  expect(large.layout.seats.slice(-6).map(({ seatId, x, y }) => [seatId, x, y])).toEqual([
    ['room-desk-4-seat-1', 6, 0],
    ['room-desk-4-seat-2', 7, 1],
    ['room-desk-4-seat-3', 7, 2],
    ['room-desk-4-seat-4', 6, 3],
    ['room-desk-4-seat-5', 5, 2],
    ['room-desk-4-seat-6', 5, 1],
  ]);
  expect(large.layout).toMatchObject({ width: 8, height: 4 });
  // The text counts places in the desk's list of seats and not by the suffix of the id. Seat 4 has
  // the largest y of its desk and is listed sixth.
  expect(describeFunctionalRoomSeat(large.layout, 'room-desk-4-seat-4')).toBe('第 4 张桌，第 6 座');
  expect(describeFunctionalRoomSeat(large.layout, 'elsewhere')).toBe('座位');
});

test('desks are numbered on from the largest number in the room', () => {
  const room = toFunctionalRoomLayout(buildClassroomLayout(9, 1));
  // The cast is sound here because the room has three desks, for 6, 2 and 1, so removing one that
  // exists doesn't give null.
  const without = (deskId: string) => removeFunctionalRoomDesk(room, deskId)?.layout as SeatLayout;
  // With desk 3 gone the largest number is 2, so 3 is given out again. With desk 2 gone the
  // largest is still 3, so the gap stays and the new desk is 4.
  expect(add(without('room-desk-3'), 'pair-2').deskId).toBe('room-desk-3');
  expect(add(without('room-desk-2'), 'pair-2').deskId).toBe('room-desk-4');
});

test('a room holds 500 seats', () => {
  // Five of 500 seats are cut off, which leaves 495.
  const room = toFunctionalRoomLayout({
    ...buildClassroomLayout(50, 10),
    seats: buildClassroomLayout(50, 10).seats.slice(5),
  });
  // 495 + 8 would be 503, so the whole desk is refused instead of being added in part.
  expect(addFunctionalRoomDesk(room, 'octagon-8')).toEqual({
    error: '座位总数已达到 500 个上限，不能继续添加。',
  });
  expect(add(room, 'single-1').layout.seats).toHaveLength(496);
  // Single desks are added until the next one is refused, so a demand for 900 ends quietly at the
  // limit.
  expect(activeSeatCount(ensureFunctionalRoomCapacity(room, 900))).toBe(500);
});

// The desk moved is a hexagon three wide. At x = 48 its right edge would be 51, and at x = 2 it
// would cut into the first desk, which covers columns 0 to 2. Negative and fractional places are
// refused before any desk is looked up.
test.each([
  [48, 0, '桌子超出画布边界，请放在浅色画布范围内。'],
  [2, 0, '这里与另一张桌子重叠，请选择空位。'],
  [-1, 0, '桌子必须放在画布范围内。'],
  [0, 0.5, '桌子必须放在画布范围内。'],
])('a desk can not be moved to %d, %d', (x, y, error) => {
  const room = toFunctionalRoomLayout(buildClassroomLayout(12, 1));
  expect(moveFunctionalRoomDesk(room, 'room-desk-2', { x, y })).toEqual({ error });
});

test('a desk may touch another and overlap its own former place', () => {
  const room = toFunctionalRoomLayout(buildClassroomLayout(12, 1));
  const closer = move(room, 'room-desk-2', 3, 1);
  expect(listFunctionalRoomDesks(closer)[1]).toMatchObject({ id: 'room-desk-2', x: 3, y: 1 });
  expect(closer.height).toBe(5);
  // The hexagon's top seat lies one to the right of the corner at 3, 1, so x is 4 and the column
  // 5. Row and column have to follow x and y on every move.
  expect(closer.seats.find(({ groupId }) => groupId === 'room-desk-2')).toMatchObject({ row: 2, column: 5 });
  // The place itself is valid, so it is the unknown desk that causes the refusal.
  expect(moveFunctionalRoomDesk(room, 'room-desk-9', { x: 0, y: 9 })).toEqual({ error: '找不到这张桌子。' });
});

test('one desk always remains, and everybody gets a seat where there is room', () => {
  const room = toFunctionalRoomLayout(buildClassroomLayout(6, 1));
  expect(removeFunctionalRoomDesk(room, 'room-desk-1')).toBeNull();
  // Six seats at one hexagon grow to eight by two single desks.
  const grown = ensureFunctionalRoomCapacity(room, 8);
  expect(deskIds(grown)).toEqual(['room-desk-1', 'room-desk-2', 'room-desk-3']);
  expect(removeFunctionalRoomDesk(grown, 'room-desk-2')?.removedSeatIds).toEqual(['room-desk-2-seat-1']);
});

test('a desk of any size has a name', () => {
  // Four seats in a square share a group that matches no known desk type, so the label falls back
  // to the number of seats.
  const { seats } = buildClassroomLayout(2, 2, {
    groupIds: new Map(['R1C1', 'R1C2', 'R2C1', 'R2C2'].map((id) => [id, 'lab'])),
  });
  const [desk] = listFunctionalRoomDesks({ layoutVersionId: 'functional-room-v1:x', width: 2, height: 2, seats });
  expect(desk).toMatchObject({ id: 'lab', shape: 'unknown', presetId: null, label: '4 人桌组', capacity: 4 });
});

test('only desks that the teacher set up herself are asked for before they go', () => {
  const made = toFunctionalRoomLayout(defaultClassroomLayout(45));
  const other = toFunctionalRoomLayout(defaultClassroomLayout(50));
  const own = add(made, 'octagon-8').layout;
  // An untouched conversion may be replaced without asking. An added octagon counts as the
  // teacher's own, unless the next layout has the same desks in the same places.
  expect([losesOwnDesks(made, other), losesOwnDesks(own, made), losesOwnDesks(own, own)]).toEqual([false, true, false]);
  // Moving a desk is enough, since places are compared as well as sizes.
  expect(losesOwnDesks(move(made, 'room-desk-8', 20, 20), made)).toBe(true);
});

test('desk mates are those at one desk', () => {
  const layout = toFunctionalRoomLayout(buildClassroomLayout(8, 1));
  const pair = { studentAId: 'a', studentBId: 'b' };
  const deskOf = (rules: Parameters<typeof buildInput>[0]) => {
    const { assignments } = solveSeating(buildInput({ layout, ...rules }));
    const seats = new Map(layout.seats.map(({ seatId, groupId }) => [seatId, groupId]));
    // Makes sure that some students do share a desk; otherwise the check for those kept apart
    // could pass without meaning anything.
    expect(deskMatePairs(layout, assignments).size).toBeGreaterThan(0);
    return ['a', 'b'].map((id) => seats.get(assignments.find(({ studentId }) => studentId === id)?.seatId ?? ''));
  };
  // Several seeds, so that a lucky arrangement doesn't pass for a kept rule.
  for (const seed of [1, 2, 3, 4, 5]) {
    const [a, b] = deskOf({ rules: [constraint('mates', 'fixed_desk_mate', pair)], request: { seed } });
    expect(a).toBe(b);
    const apart = deskOf({ rules: [constraint('apart', 'not_adjacent', pair)], request: { seed } });
    expect(apart[0]).not.toBe(apart[1]);
  }
});
