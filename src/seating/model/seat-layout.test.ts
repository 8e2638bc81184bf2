/*
 * Checks the classroom from its first size to later changes: growing, aisles, podium seats, groups
 * and colours. Most tests build a room, apply one change and read the seats back through small
 * helpers that list inactive seats, aisles or groups. Comparisons with toBe matter here: they
 * require the very same object when a change has no effect, where toEqual asks only for equal
 * content.
 */
import { expect, test } from 'vitest';
import { toFunctionalRoomLayout } from './room-desks.ts';
import { detectAisleColumns, hasPodiumSideSeats, seatToneForColumn, seatToneForGroup } from './seat-grid.ts';
import {
  activeSeatCount,
  applyAisleColumns,
  buildClassroomLayout,
  defaultClassroomLayout,
  groupLayoutSeats,
  growLayoutToFit,
  moveAisle,
  resizeClassroomLayout,
  setPodiumSideSeats,
  toggleAisle,
} from './seat-layout.ts';
import type { SeatLayout } from './solver-records.ts';

const inactiveOf = ({ seats }: SeatLayout) => seats.filter(({ active }) => !active).map(({ seatId }) => seatId);
const seatOf = ({ seats }: SeatLayout, id: string) => seats.find(({ seatId }) => seatId === id);
const aislesOf = (layout: SeatLayout) => [...detectAisleColumns(layout)];
const groupsOf = ({ seats }: SeatLayout) => {
  const groups: Record<string, string[]> = {};
  // Seats without a group gather under the text 'null', which is the key the podium seats are
  // expected under further down.
  for (const { seatId, groupId } of seats) groups[String(groupId)] = [...(groups[String(groupId)] ?? []), seatId];
  return groups;
};
const row = (number: number, columns: number) =>
  Array.from({ length: columns }, (_, index) => `R${number}C${index + 1}`);

// 50 students give a side of 8, the root rounded up, and 7 for the other; the larger becomes the
// rows, and 56 - 50 = 6 seats of the last row are switched off. For 101 the side stops at 10. For
// 600 the rows stop at 50, so 500 seats are all in use and not everybody has one.
test.each([
  [0, 1, 1, row(1, 1)],
  [2, 2, 1, []],
  [45, 7, 7, row(7, 4)],
  [50, 8, 7, row(8, 6)],
  [101, 11, 10, row(11, 9)],
  [600, 50, 10, []],
])('a room for %d students has %d rows of %d', (students, height, width, inactive) => {
  const layout = defaultClassroomLayout(students);
  expect(layout).toMatchObject({ height, width });
  expect(inactiveOf(layout)).toEqual(inactive);
});

test('the usual room has desks in pairs, an aisle and three zones', () => {
  const layout = defaultClassroomLayout(45);
  expect(layout.layoutVersionId).toBe('layout-classroom-draft-7x7-aisle-4-podium-side-seats-disabled');
  // Column 5 starts at x 4 and moves one on for the aisle behind column 4. The usual aisle at 8
  // falls away in a room of seven columns.
  expect(seatOf(layout, 'R3C5')).toMatchObject({ x: 5, y: 2, zone: 'middle', groupId: 'group-3' });
  expect(Array.from({ length: 7 }, (_, index) => seatOf(layout, `R${index + 1}C1`)?.zone)).toEqual([
    'front',
    'front',
    'middle',
    'middle',
    'middle',
    'back',
    'back',
  ]);
  // With three rows the second is both among the first two and next to last; front is decided
  // first.
  expect(buildClassroomLayout(3, 1).seats.map(({ zone }) => zone)).toEqual(['front', 'front', 'back']);
});

test('a room grows at the back and keeps what was switched off', () => {
  const layout = defaultClassroomLayout(45);
  expect(growLayoutToFit(layout, 45)).toBe(layout);
  // The four seats switched off don't count as places: (48 + 4) / 7 rounds up to 8 rows, which
  // leaves 56 - 4 = 52 in use.
  const grown = growLayoutToFit(layout, 48);
  expect(grown.height).toBe(8);
  expect(activeSeatCount(grown)).toBe(52);
  expect(inactiveOf(grown)).toEqual(row(7, 4));
  // The two podium seats take two of the seven students, and the other five need three rows of
  // two.
  expect(growLayoutToFit(setPodiumSideSeats(buildClassroomLayout(2, 2), true), 7).height).toBe(3);
  expect(growLayoutToFit(layout, 1000).height).toBe(50);
});

test('an aisle moves the seats behind it', () => {
  const layout = toggleAisle(buildClassroomLayout(2, 4), 2);
  expect(layout.seats.slice(0, 4).map(({ x }) => x)).toEqual([0, 1, 3, 4]);
  expect(layout.layoutVersionId).toContain('-2x4-aisle-2-');
  // An aisle needs a column on either side, so in four columns only 1 to 3 are possible.
  expect(toggleAisle(layout, 0)).toBe(layout);
  expect(toggleAisle(layout, 4)).toBe(layout);
  expect(aislesOf(moveAisle(layout, 2, 3))).toEqual([3]);
  // There is no aisle behind column 1 to move, and in the next line the target already has one.
  expect(moveAisle(layout, 1, 3)).toBe(layout);
  expect(moveAisle(layout, 2, 2)).toBe(layout);
});

test('a room without aisles gets the usual ones when it is built anew', () => {
  // Eight columns start with an aisle behind the fourth, so this toggle takes it away.
  const layout = toggleAisle(buildClassroomLayout(6, 8), 4);
  expect(aislesOf(layout)).toEqual([]);
  // An empty set of aisles can't be told from none given. At the same width the aisle follows from
  // the pairs of columns; at nine, the new column has no group yet, so the usual 4 and 8 apply.
  expect(aislesOf(resizeClassroomLayout(layout, 6, 8))).toEqual([4]);
  expect(aislesOf(resizeClassroomLayout(layout, 6, 9))).toEqual([4, 8]);
});

// Places outside the room are dropped, and so is the last column. The text '4' isn't a list, so
// the room stays as built, with its aisle at 4.
test.each([
  [[2, 10], [2]],
  [[0, 8], []],
  [[4], [4]],
  ['4', [4]],
])('the stored aisles %j give %j', (stored, aisles) => {
  expect(aislesOf(applyAisleColumns(buildClassroomLayout(2, 8), stored))).toEqual(aisles);
});

test('seats beside the podium stand behind the last column, also where its corners were turned before', () => {
  // A single column is too narrow for podium seats, so the wish is ignored and the name says so.
  expect(setPodiumSideSeats(buildClassroomLayout(3, 1), true).layoutVersionId).toContain('seats-disabled');

  const layout = buildClassroomLayout(2, 7);
  const turned = { R1C1: 'left', R1C7: 'right' } as const;
  const older: SeatLayout = {
    ...layout,
    seats: layout.seats.map((seat) => ({ ...seat, orientation: turned[seat.seatId as 'R1C1'] ?? 'front' })),
  };
  expect(hasPodiumSideSeats(older)).toBe(true);
  for (const room of [setPodiumSideSeats(layout, true), setPodiumSideSeats(older, true)]) {
    // Column 7 stands at x 7 because of the aisle, so the podium seats follow at 8 and 9. Another
    // aisle moves them on by one.
    expect(seatOf(room, 'PODIUM-L')).toMatchObject({ x: 8, y: 0, row: 1, column: 1, orientation: 'left' });
    expect(seatOf(room, 'PODIUM-R')).toMatchObject({ x: 9, y: 0, row: 1, column: 7, orientation: 'right' });
    expect(seatOf(room, 'R1C1')?.orientation).toBe('front');
    expect(aislesOf(room)).toEqual([4]);
    expect(seatOf(toggleAisle(room, 2), 'PODIUM-L')?.x).toBe(9);
    // Switching off also restores the older room to the plain one, since its turned corners were
    // set to the front.
    expect(setPodiumSideSeats(room, false)).toEqual(layout);
  }
});

test('nothing that shapes a classroom touches a room of desks, but for another size', () => {
  const room = toFunctionalRoomLayout(defaultClassroomLayout(45));
  const [aisle = 1] = detectAisleColumns(room);
  for (const changed of [
    toggleAisle(room, 1),
    moveAisle(room, aisle, aisle + 1),
    applyAisleColumns(room, []),
    setPodiumSideSeats(room, true),
    groupLayoutSeats(room, 4),
    growLayoutToFit(room, 100),
  ]) {
    expect(changed).toBe(room);
  }
  // A new size is the one change that does take effect: the desks give way to a freshly built
  // classroom.
  expect(resizeClassroomLayout(room, 7, 8)).toEqual(buildClassroomLayout(7, 8));
});

test('groups of seats are compact blocks, rows or columns', () => {
  const blocks = groupsOf(groupLayoutSeats(buildClassroomLayout(6, 5), 7));
  // Seven seats fit best in blocks of two rows by four columns, with one seat to spare. That
  // eighth seat, R2C4, waits until all blocks are dealt out.
  expect(blocks['group-1']).toEqual([...row(1, 4), ...row(2, 3)]);
  expect(blocks['group-4']).toContain('R2C4');
  // The blocks yield 27 seats in order, then come the three left over. R2C4 is the 28th and
  // completes group 4; the other two form group 5.
  expect(blocks['group-5']).toEqual(['R4C4', 'R6C4']);

  const small = buildClassroomLayout(2, 3, { inactiveSeatIds: new Set(['R1C1']), podiumSideSeats: true });
  // R1C1 is switched off and takes no part in the cutting, so it keeps the group-1 it had. That is
  // why this group shows four seats for a size of three.
  expect(groupsOf(groupLayoutSeats(small, 3, 'row'))).toMatchObject({
    'group-1': ['R1C1', 'R1C2', 'R1C3', 'R2C1'],
    'group-2': ['R2C2', 'R2C3'],
    null: ['PODIUM-L', 'PODIUM-R'],
  });
  expect(groupsOf(groupLayoutSeats(small, 3, 'column'))['group-2']).toEqual(['R1C3', 'R2C3']);
});

// The size is held between 1 and 20: 0 becomes 1 and gives nine groups, and 25 becomes 20, which
// takes all nine seats.
test.each([
  [0, 9],
  [25, 1],
  [8, 2],
])('%d seats a group make %d groups of nine seats', (size, count) => {
  expect(Object.keys(groupsOf(groupLayoutSeats(buildClassroomLayout(3, 3), size)))).toHaveLength(count);
});

test('neighbouring groups and sections have different colours', () => {
  expect([null, 'group-1', 'group-3', 'group-6', 'room-desk-8'].map(seatToneForGroup)).toEqual([
    'emerald',
    'emerald',
    'amber',
    'emerald',
    'amber',
  ]);
  // The colour changes behind an aisle, not with each column: 1 and 4 lie before the first aisle,
  // 5 after it and 9 after the second.
  expect([1, 4, 5, 9].map((column) => seatToneForColumn(column, new Set([4, 8])))).toEqual([
    'emerald',
    'emerald',
    'sky',
    'amber',
  ]);
});
