/*
 * Checks how settings are read, beds laid out and numbered, rooms changed and capacities worked
 * out. The functions for room changes return settings and leave the residents alone, so a test
 * that looks at the beds after a move must also pass residents whose rooms are already changed.
 * `bedsOf` joins the two into one string of letters. `settings` is shared by the tests, which
 * spread it instead of writing to it.
 */
import { expect, test } from 'vitest';
import { bedNumberLabel, framesOnPaper, layoutBedPage, placeOccupantsInBeds, toggleBedNumber } from './beds.ts';
import { defaultDormitorySettings, parseDormitorySettings } from './dormitory-settings.ts';
import { expandDormitoryCapacities, summarizeDormitoryOccupancy } from './occupancy.ts';
import {
  bedsSwapped,
  capacitiesExpanded,
  occupantRenumbered,
  type RoomEdit,
  roomDeleted,
  roomEdited,
  roomsCreated,
  studentImported,
  studentMoved,
} from './room-changes.ts';
import { expandRoomNumbers, sortRoomNumbers } from './room-numbers.ts';
import { dormitoryRoom, dormitoryRooms, placementOf, type Resident } from './rooms.ts';

/**
 * The id serves as number and name too. The residency type matters where the residents decide the
 * kind of a room.
 */
const resident = (id: string, dormitory: string | null = null, residencyType = 'BOARDING'): Resident => ({
  id,
  studentNo: id,
  fullName: id,
  gender: null,
  dormitory,
  residencyType,
  version: 1,
});
/**
 * Spreading the string makes one resident of each letter, in that order: 'ABC' gives A, B and C.
 */
const residentsIn = (room: string, ids: string) => [...ids].map((id) => resident(id, room));
const settings = defaultDormitorySettings();

/** The beds of a room as `A-B`: A in the first, nobody in the second, B in the third. */
function bedsOf(room: string, now: typeof settings, residents: readonly Resident[]): string {
  const placement = placementOf(dormitoryRoom(now, residents, room));
  // The string ends with the last bed taken, so free beds after it don't show.
  const last = Math.max(...placement.keys());
  return Array.from({ length: last + 1 }, (_, bed) => placement.get(bed)?.id ?? '-').join('');
}

test('whatever is stored, each value that makes sense is read', () => {
  // What isn't a plain object gives the defaults, not an error.
  for (const odd of [undefined, null, 7, [], 'rooms']) expect(parseDormitorySettings(odd)).toEqual(settings);
  // A capacity may come as text, '6', but a bed may not: c is gone from the result. 0, 2.5 and
  // true are no capacities, and ' 301 ' is the same room as '301'. constructor is a name that
  // plain objects inherit, so it shows that such a room is read like the others.
  const read = parseDormitorySettings({
    capacity: '6',
    defaultBedLevel: 4,
    rooms: [' 301 ', '301', '', 5, '1号楼 1001', '1号楼 302'],
    roomCapacities: { 301: 0, 302: '6', constructor: 8, 303: 2.5, 304: true },
    roomBedLevels: { 301: 5, 302: 2 },
    roomKinds: { 301: 'lunch', 302: 'LUNCH' },
    roomLeaders: { 301: 7 },
    mixedRooms: 'all',
    roomBedAssignments: { 301: { a: 1, b: -1, c: '2' }, 302: [1] },
    roomBedNumberOrders: { 301: [3, 3, -1, '2'], 302: [0, 1, 2, 3] },
  });
  expect(read).toEqual({
    ...settings,
    capacity: 6,
    rooms: ['1号楼 302', '1号楼 1001', '301'],
    roomCapacities: { 302: 6, constructor: 8 },
    roomBedLevels: { 301: 1, 302: 2 },
    roomKinds: { 302: 'LUNCH' },
    roomBedAssignments: { 301: { a: 1 } },
    roomBedNumberOrders: { 301: [3], 302: [0, 1] }, // of two beds each
  });
  // 2 ** 60 is whole but beyond the safe integers.
  for (const capacity of [0, -2, 2.5, 2 ** 60]) expect(parseDormitorySettings({ capacity }).capacity).toBe(4);
});

// The width of the digits is kept, so A09 goes on to A10, and 099 to 100. Only the digits at the
// end count: the 1 of 1号楼 stays. A single room needs no number to count on from, two do, and after
// the largest safe integer there is no counting on.
test.each([
  ['301', 3, ['301', '302', '303']],
  ['1号楼 301', 2, ['1号楼 301', '1号楼 302']],
  ['A09', 3, ['A09', 'A10', 'A11']],
  ['099', 2, ['099', '100']],
  ['A栋', 1, ['A栋']],
  ['A栋', 2, null],
  [String(Number.MAX_SAFE_INTEGER), 2, null],
])('%s and on, %d rooms', (start, count, rooms) => {
  expect(expandRoomNumbers(start, count)).toEqual(rooms);
});

// Places without a bed are null, in a frame that is partly filled as in one that is empty. Page
// 7.5 lies beyond the end and gives the last of 3 pages, with beds 16 to 19.
test.each([
  { beds: 4, level: 1, page: 0, shown: [[0], [1], [2], [3]], pages: 1 },
  {
    beds: 6,
    level: 2,
    page: 0,
    shown: [
      [0, 1],
      [2, 3],
      [4, 5],
      [null, null],
    ],
    pages: 1,
  },
  {
    beds: 5,
    level: 2,
    page: 0,
    shown: [
      [0, 1],
      [2, 3],
      [4, null],
      [null, null],
    ],
    pages: 1,
  },
  { beds: 20, level: 1, page: 7.5, shown: [[16], [17], [18], [19]], pages: 3 },
] as const)('$beds beds, $level on top of each other', ({ beds, level, page, shown, pages }) => {
  // All cases end on the last page, hence `pages - 1`.
  expect(layoutBedPage(beds, 0, level, page)).toEqual({ current: pages - 1, pages, count: beds, frames: shown });
});

test('paper shows everybody who sleeps in a large room', () => {
  // Bed 16 is the highest taken. The paper goes on to bed 17, and the free beds 18 and 19 are left
  // off.
  const beds = framesOnPaper(
    new Map([
      [2, 'A'],
      [16, 'B'],
    ]),
    1,
    20,
  ).flat();
  expect(beds).toEqual(Array.from({ length: 18 }, (_, bed) => bed));
});

test('frames are numbered in the order in which they were chosen, the others follow', () => {
  // A second toggle takes a frame out again: [0], then [0, 7], [7], [7, 2].
  const order = [7, 0, 2].reduce<number[]>((chosen, frame) => toggleBedNumber(chosen, frame), [0]);
  expect(order).toEqual([7, 2]);
  // With two beds to a frame, beds 5, 0, 2 and 6 are in frames 2, 0, 1 and 3. The order [2, 0]
  // makes frame 2 the first and frame 0 the second; 1 and 3 follow.
  expect([5, 0, 2, 6].map((bed) => bedNumberLabel(bed, 2, [2, 0]))).toEqual(['1号-下', '2号-上', '3号-上', '4号-上']);
  expect([bedNumberLabel(4, 3, []), bedNumberLabel(4, 1, [])]).toEqual(['2号-中', '5号']);
});

test('a saved bed is kept unless somebody has it or the room has none such', () => {
  // B has bed 2 before C comes to it, and 9 is beyond the 4 beds. A, C and D then fill 0, 1 and 3
  // in turn.
  const placement = placeOccupantsInBeds(residentsIn('301', 'ABCD'), { B: 2, C: 2, D: 9 }, 4);
  expect([0, 1, 2, 3].map((bed) => placement.get(bed)?.id)).toEqual(['A', 'C', 'B', 'D']);
});

test('whoever comes or leaves, the others stay in the beds in which they are shown', () => {
  const residents = [...residentsIn('301', 'ABCD'), resident('E')];
  const find = (id: string) => residents.find((student) => student.id === id) as Resident;
  // Does the residents' part of a move, which `studentMoved` leaves to its caller.
  const without = (id: string, room: string | null) =>
    residents.map((student) => (student.id === id ? { ...student, dormitory: room } : student));

  // Nobody had a saved bed. `studentMoved` saves those shown; otherwise B, C and D would move up
  // into beds 0 to 2.
  const left = studentMoved(settings, residents, find('A'), '302');
  expect(bedsOf('301', left, without('A', '302'))).toBe('-BCD');
  expect(bedsOf('302', left, without('A', '302'))).toBe('A');

  // E takes bed 1 from B. The other beds of the four are taken, so B goes to bed 4, and the room
  // needs 5.
  const displacing = studentMoved(settings, residents, find('E'), '301', 1);
  expect(bedsOf('301', displacing, without('E', '301'))).toBe('AECDB');
  expect(displacing.roomCapacities).toEqual({ 301: 5 });

  const swapped = bedsSwapped(settings, residents, find('A'), 2);
  expect(bedsOf('301', swapped, residents)).toBe('CBAD');
  // `toBe` asks for the same object, not an equal one: E has no room to swap in, so nothing is
  // rebuilt.
  expect(bedsSwapped(settings, residents, find('E'), 2)).toBe(settings);
});

test('a leader who moves out loses the post, and an empty room stays', () => {
  const residents = residentsIn('301', 'A');
  // The 6 is only the default here; when A leaves it is stored as the room's own.
  const led = { ...settings, capacity: 6, roomLeaders: { 301: 'A' } };
  const left = studentMoved(led, residents, residents[0] as Resident, null);
  expect(left).toMatchObject({ rooms: ['301'], roomCapacities: { 301: 6 }, roomLeaders: {} });
});

test('where nobody chose the kind of a room, those who rest there at midday tell it', () => {
  const residents = [resident('A', '201', 'HALF_DAY'), resident('B', '202', 'HALF_DAY'), resident('C', '202')];
  expect(dormitoryRooms(settings, residents).map(({ number, kind }) => [number, kind])).toEqual([
    ['201', 'LUNCH'],
    ['202', 'ORDINARY'],
  ]);
  const chosen = { ...settings, roomKinds: { 201: 'ORDINARY' as const } };
  expect(dormitoryRoom(chosen, residents, '201').kind).toBe('ORDINARY');
  // D boards, and would make the room ordinary. So the kind is stored as it was before D came,
  // along with the default bed level.
  const imported = studentImported({ ...settings, defaultBedLevel: 2 }, residents, resident('D'), '201');
  expect(imported).toMatchObject({ roomKinds: { 201: 'LUNCH' }, roomBedLevels: { 201: 2 } });
  const [onlyOne] = residents as [Resident];
  // Only A told the kind of 201, so it is stored as A leaves.
  expect(studentMoved(settings, residents, onlyOne, null).roomKinds).toEqual({ 201: 'LUNCH' });
});

test('new rooms change neither the others nor what another tab made', () => {
  const look = { capacity: 6, bedLevel: 3, kind: 'ORDINARY', isMixed: true } as const;
  const inOtherTab = roomsCreated(settings, [], { ...look, numbers: ['constructor'], capacity: 8 });
  // The default goes from 8 to 6. 301 exists only on A's record and so far went by the 8, which is
  // now stored for it.
  const made = roomsCreated(inOtherTab, residentsIn('301', 'A'), { ...look, numbers: ['302'] });
  expect(made).toMatchObject({ capacity: 6, defaultBedLevel: 3, mixedRooms: ['constructor', '302'] });
  expect(made.roomCapacities).toEqual({ constructor: 8, 301: 8, 302: 6 });
  expect(roomDeleted(made, 'constructor')).toMatchObject({
    rooms: ['302'],
    mixedRooms: ['302'],
    roomKinds: { 302: 'ORDINARY' },
  });
});

test('a room renumbered in two goes keeps beds, leader and everybody in it', () => {
  const edit: RoomEdit = {
    number: '401',
    capacity: 4,
    bedLevel: 2,
    kind: 'ORDINARY',
    leaderId: 'B',
    isMixed: false,
    bedNumbers: [1],
  };
  let now = { ...settings, roomLeaders: { 301: 'A' }, roomBedAssignments: { 301: { C: 0 } } };
  let residents = residentsIn('301', 'ABC'); // shown as CAB
  // C stays behind for now, which is the state between the two goes. The second call needs the
  // settings and the residents that the first one left.
  for (const id of 'AB') {
    const student = residents.find((other) => other.id === id) as Resident;
    now = occupantRenumbered(now, residents, student, edit) as typeof now;
    residents = residents.map((other) => (other.id === id ? { ...other, dormitory: '401' } : other));
  }
  expect([bedsOf('301', now, residents), bedsOf('401', now, residents)]).toEqual(['C', '-AB']);
  // Still A, who brought the post along; the B of the edit comes in with `roomEdited`.
  expect(dormitoryRoom(now, residents, '401')).toMatchObject({ leaderId: 'A', bedLevel: 2 });
  residents = residents.map((other) => ({ ...other, dormitory: '401' }));
  // C's bed is stored under 301, those of A and B under 401; `roomEdited` joins them before 301
  // goes.
  const done = roomEdited(now, '301', edit);
  expect([done.rooms, bedsOf('401', done, residents)]).toEqual([['401'], 'CAB']);
  expect(done).toMatchObject({ roomLeaders: { 401: 'B' }, roomBedNumberOrders: { 401: [1] } });
  expect(roomEdited(done, '401', { ...edit, leaderId: null, bedNumbers: [] })).toMatchObject({
    roomLeaders: {},
    roomBedNumberOrders: {},
  });
});

test('rooms grow with those who were imported; the summary counts rooms that only a record names', () => {
  const students = [...residentsIn('301', 'ABC'), resident('D'), resident('E', ' ３０２ ')];
  // D and E make five in 301. 302 loses E but receives nobody, so it isn't in the results; nor is
  // 999, as no student has the id that goes with it.
  const results = expandDormitoryCapacities(
    students,
    [
      { studentId: 'D', dormitory: '301' },
      { studentId: 'E', dormitory: '301' },
      { studentId: 'gone', dormitory: '999' },
    ],
    { 301: 4 },
    4,
  );
  expect(results).toEqual([{ room: '301', occupants: 5, previousCapacity: 4, capacity: 5, expanded: true }]);
  expect(capacitiesExpanded(settings, results).roomCapacities).toEqual({ 301: 5 });

  // Still the students before the import: E is in 302, written ３０２ with spaces around it, and D
  // has no room. 302 isn't in the list passed in, and 1 is there without anybody.
  expect(summarizeDormitoryOccupancy(students, ['301', '1'], { 301: 2 }, 4)).toEqual({
    total: 5,
    assigned: 4,
    unassigned: 1,
    roomCount: 3,
    rooms: [
      { room: '1', occupants: 0, capacity: 4, overCapacity: false },
      { room: '301', occupants: 3, capacity: 2, overCapacity: true },
      { room: '302', occupants: 1, capacity: 4, overCapacity: false },
    ],
  });
  expect(sortRoomNumbers(['1号楼 1001', '10', '2', '1号楼 302'])).toEqual(['1号楼 302', '1号楼 1001', '2', '10']);
});
