/*
 * Follows the settings of a class from memory into a draft and back, and to and from the account.
 * Most tests open a draft, change or rebuild it, and compare what would be remembered with what
 * was there before. The recurring concern is that nothing is lost on the way: locks of children
 * who are not seated, locks of the other room, and aisles. The last tests feed damaged, overlong
 * or used-up values to the reading and the upload.
 */
import { expect, test } from 'vitest';
import type { CustomSeatRule, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { describeSeatingRulesSyncLoss } from '#shell/preferences/model/seating-rules-loss.ts';
import {
  accountSettingsApplied,
  locksFor,
  openSeatingDraft,
  settingsToRemember,
  switchesApplied,
  withAccountLocks,
} from './class-settings.ts';
import { addFunctionalRoomDesk, isRefused } from './functional-room.ts';
import { parseSeatingRuleMemory, type SeatingRuleMemory, toSeatingRuleMemoryRecord } from './rule-memory.ts';
import { detectAisleColumns, isFunctionalRoomLayout } from './seat-grid.ts';
import { activeSeatCount, buildClassroomLayout, defaultClassroomLayout, toggleAisle } from './seat-layout.ts';
import { inputApplied, rebuildDraftInput, type SeatingDraft, type SeatingMode } from './seating-draft.ts';
import { fixedSeatMap, type InputRebuildOptions, notAdjacentPairs } from './solver-input.ts';
import type { SeatLayout } from './solver-records.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from './strategy-tables.ts';
import { buildClass } from './testing-draft.ts';

/**
 * Six children, of whom s1 is on long leave: in the class, but not seated under the default rules.
 */
const students = buildClass(6, (index) => ({ enrollmentStatus: index === 0 ? 'LONG_LEAVE' : 'ATTENDING' }));
const open = (memory?: SeatingRuleMemory, mode: SeatingMode = 'chart') =>
  openSeatingDraft({ classId: 'class', students, mode, memory });
/**
 * Goes through JSON as a browser's storage would, which drops undefined fields, and then through
 * the parser. The result is undefined when the whole memory is unusable.
 */
const stored = (memory: unknown) => parseSeatingRuleMemory(JSON.parse(JSON.stringify(memory)));

/**
 * Compared with undefined, so that a count of 0 still gives an expiry; without a count the field
 * is absent.
 */
const rule = (id: string, remaining?: number): CustomSeatRule => ({
  id,
  subject: { kind: 'class', ids: [] },
  condition: { kind: 'staggered-rows', parameters: {} },
  strength: 'preferred',
  ...(remaining !== undefined && { expiry: { kind: 'rotationsRemaining', remaining } }),
});
/**
 * Passes the id alone, so `rule` can be handed over as it is and makes rules without expiry.
 */
const many = <Item>(count: number, make: (id: string) => Item) =>
  Array.from({ length: count }, (_, index) => make(`${index}`));

test('a class without memory opens as usual', () => {
  const { input, algorithmRules, groupedSeatsPerGroup } = open();
  expect(input.layout).toEqual(defaultClassroomLayout(6));
  // s1 is missing from the request, though the layout is the one for six.
  expect(input.request).toMatchObject({ seed: 20_260_724, studentIds: ['s2', 's3', 's4', 's5', 's6'] });
  expect(algorithmRules).toEqual(DEFAULT_SEATING_RULES);
  expect(groupedSeatsPerGroup).toBe(4);
});

test('a class opens as it was left, and a damaged part of that as usual', () => {
  const { layout } = open().input;
  // Holds entries that cannot all apply: s1 is on leave, and `gone` is no child of this class.
  const memory: SeatingRuleMemory = {
    layout,
    fixedSeats: { s1: 'R1C1', s2: 'R1C2', gone: 'R2C1' },
    notAdjacentPairs: [
      ['s3', 's2'],
      ['s2', 'gone'],
    ],
    algorithmRules: { ...DEFAULT_SEATING_RULES, gender: true },
    algorithmWeights: { ...DEFAULT_STRATEGY_WEIGHTS, genderBalance: 9 },
    customRules: [rule('a')],
    showGender: true,
  };
  // Two of the three rules are damaged and drop out one by one; the good one stays.
  const draft = open(stored({ ...memory, customRules: [null, { id: 'x' }, rule('a')], emptySeatZone: ' ' }));
  expect(draft).toMatchObject({
    showGender: true,
    customRules: [{ id: 'a' }],
    algorithmWeights: DEFAULT_STRATEGY_WEIGHTS,
  });
  // The stored weight of 9 reaches neither the draft nor the request.
  expect(draft.input.request.strategyWeights.genderBalance).toBe(1);
  // Only s2 is both locked and seated, so the solver hears of no other lock.
  expect(fixedSeatMap(draft.input.request.constraints)).toEqual({ s2: 'R1C2' });
  // The pair was stored as s3, s2 and comes back in sorted order; the one with `gone` is dropped.
  expect(notAdjacentPairs(draft.input.request.constraints)).toEqual([['s2', 's3']]);
  // The lock of the child on leave is not lost by opening the page.
  expect(settingsToRemember(draft, memory).fixedSeats).toEqual({ s1: 'R1C1', s2: 'R1C2' });
  // Opening what was remembered must give the same draft, or a class would drift a little with
  // every visit.
  expect(open(settingsToRemember(draft, memory))).toEqual(draft);
});

test('a child who is seated again has the lock from before', () => {
  const memory = { fixedSeats: { s1: 'R1C1', s2: 'R1C2' } };
  // The draft's request has no lock for s1, so the old memory is needed again below.
  const draft = open(memory);
  const algorithmRules = { ...draft.algorithmRules, 'exclude-long-leave': false };
  // Switching the rule off brings s1 back into the request; the memory is passed along to supply
  // the lock in R1C1.
  const input = rebuildDraftInput(draft, switchesApplied(draft.input, { ...draft, algorithmRules }, memory));
  expect(input.request.studentIds).toContain('s1');
  expect(settingsToRemember({ ...draft, algorithmRules, input }, memory).fixedSeats).toEqual(memory.fixedSeats);
});

test('a class of more children gets more seats, and groups in the grouped view alone', () => {
  // Four seats for six children. The expected count is 6, so the child on leave gets a seat too.
  const layout = buildClassroomLayout(2, 2);
  expect(activeSeatCount(open({ layout }).input.layout)).toBe(6);
  // Three seats to a group turn the six seats into two groups.
  const grouped = open({ layout, groupedSeatsPerGroup: 3, groupedShape: 'row' }, 'grouped').input.layout;
  // One group number for each seat in layout order; a seat without a group gives an empty piece.
  const groupsOf = ({ seats }: SeatLayout) => seats.map(({ groupId }) => groupId?.replace('group-', '')).join(' ');
  expect(groupsOf(grouped)).toBe('1 1 1 2 2 2');
  // A layout saved from the grouped view opens in the chart with the same groups as the plain one,
  // so the grouping does not leak.
  expect(groupsOf(open({ layout: grouped }).input.layout)).toBe(groupsOf(open({ layout }).input.layout));
});

/**
 * The child is s4 each time, so two locks differ only in id and seat.
 */
const seatLock = (id: string, seatId: string): TemporaryLock => ({
  id,
  kind: 'fixed-seat',
  studentIds: ['s4'],
  seatId,
  expiry: { kind: 'once' },
});
/**
 * Read from the constraints, that is, from what the solver will be given.
 */
const fixedOn = ({ input }: SeatingDraft) => fixedSeatMap(input.request.constraints);
/**
 * Rebuilds the input with other options and puts it into the same draft, as an edit on the page
 * would.
 */
const withFixed = (draft: SeatingDraft, options: InputRebuildOptions) =>
  inputApplied(rebuildDraftInput(draft, options))(draft);

test('each room has its desks and its locks, though they share the ids of seats', () => {
  // R1C1 and R1C2 exist in both rooms, so a lock that strays would look valid in the wrong one.
  const classroom = { layout: defaultClassroomLayout(6), fixedSeats: { s1: 'R1C1', s2: 'R1C2' } };
  const temporaryLocks = [seatLock('a', 'R1C4')];
  const room = open(stored({ ...classroom, temporaryLocks }), 'function-room');
  expect(isFunctionalRoomLayout(room.input.layout)).toBe(true);
  // The functional room starts without locks, although the classroom has some on seats of the same
  // ids.
  expect([fixedOn(room), room.temporaryLocks]).toEqual([{}, []]);

  const added = addFunctionalRoomDesk(room.input.layout, 'single-1');
  // Narrows the type as well: past this line there is a layout.
  if (isRefused(added)) throw new Error(added.error);
  const desk = added.layout.seats.at(-1)?.seatId ?? '';
  // s3 gets R1C2, which s2 has in the classroom, and s5 the seat added last.
  const fixedSeats = { s3: 'R1C2', s5: desk };
  const locked = { ...withFixed(room, { layout: added.layout, fixedSeats }), temporaryLocks: [seatLock('b', 'R1C1')] };
  // The earlier memory goes in too, because this draft knows nothing of the classroom's locks.
  const memory = stored(settingsToRemember(locked, { ...classroom, temporaryLocks }));
  expect(memory).toMatchObject({ ...classroom, temporaryLocks, functionalRoomLayout: { width: added.layout.width } });
  // In the record for the account the plain lock fields still belong to the classroom.
  expect(toSeatingRuleMemoryRecord(memory ?? {})).toMatchObject({ fixedSeats: classroom.fixedSeats, temporaryLocks });
  const again = open(memory, 'function-room');
  expect([fixedOn(again), again.temporaryLocks]).toEqual([fixedSeats, [seatLock('b', 'R1C1')]]);

  // The page of the classroom may hold a version of the functional room: what is locked there belongs to that room.
  const back = open(memory);
  // The lock of s1 is remembered but not shown here, as the child is on leave.
  expect([fixedOn(back), back.temporaryLocks]).toEqual([{ s2: 'R1C2' }, temporaryLocks]);
  // The layout decides whose locks are returned, not the page that asks.
  expect(locksFor(again.input.layout, back, memory)).toEqual({ fixedSeats, temporaryLocks: again.temporaryLocks });
  // A classroom draft that holds the functional room's desks, with a single lock for s6.
  const version = withFixed(back, { layout: room.input.layout, fixedSeats: { s6: 'R1C3' } });
  // That lock replaces the functional room's locks, while its remembered desks and all of the
  // classroom stay as they were.
  expect(settingsToRemember(version, memory)).toMatchObject({
    ...classroom,
    functionalRoomLayout: memory?.functionalRoomLayout,
    functionalRoomFixedSeats: { s6: 'R1C3' },
  });
});

test('of locks that were kept together those at added desks go to the functional room, and the classroom loses none', () => {
  // The id alone tells that the seat is at an added desk; the numbered seats stay with the
  // classroom.
  const desk = 'room-desk-9-seat-1';
  const mixed = { fixedSeats: { s2: 'R1C2', s3: desk }, temporaryLocks: [seatLock('a', 'R1C4'), seatLock('b', desk)] };
  // Reading splits both kinds of lock, fixed and temporary, by their seat.
  expect(stored(mixed)).toMatchObject({
    fixedSeats: { s2: 'R1C2' },
    temporaryLocks: [{ id: 'a' }],
    functionalRoomFixedSeats: { s3: desk },
    functionalRoomTemporaryLocks: [{ id: 'b' }],
  });
  // The account may have them for ever: a lock that was opened in the functional room does not come back from there.
  const opened = withAccountLocks({ functionalRoomFixedSeats: {} }, toSeatingRuleMemoryRecord(mixed));
  expect(opened).toMatchObject({ fixedSeats: { s2: 'R1C2' }, temporaryLocks: [{ id: 'a' }] });
  // Needs toEqual, since an empty object inside toMatchObject would also match one with locks in
  // it.
  expect(opened.functionalRoomFixedSeats).toEqual({});
});

test('what the account has comes over what the page began with', () => {
  const draft = open({ layout: buildClassroomLayout(2, 6, { aisleColumns: new Set([3]) }), showRowNumbers: true });
  // The layout and the list of aisles disagree on purpose, to show which one counts.
  const elsewhere = {
    layout: toggleAisle(draft.input.layout, 2),
    aisleAfterColumns: [2, 4, 6],
    customRules: [rule('b')],
  };
  const synced = toSeatingRuleMemoryRecord({ ...elsewhere, fixedSeats: { s2: 'R2C6' } });
  const applied = accountSettingsApplied(synced)(draft);
  // The list wins: the page's aisle after column 3 is gone, and 6 is dropped because no seats
  // follow the last of six columns.
  expect([...detectAisleColumns(applied.input.layout)]).toEqual([2, 4]);
  // Row numbers were on and go off with the account's value. Taking settings over does not count
  // as a change made on the page.
  expect(applied).toMatchObject({ customRules: [{ id: 'b' }], showRowNumbers: false, touched: false });
  expect(applied.input.request.constraints.map(({ id }) => id)).toContain('fixed-s2-R2C6');
});

test('a classroom keeps its aisles when only the functional room was ever opened', () => {
  // Opened without memory and only in the functional room, so these settings have no aisles of a
  // classroom to tell.
  const memory = settingsToRemember(open(undefined, 'function-room'));
  const wide = open({ layout: buildClassroomLayout(1, 6) });
  const applied = accountSettingsApplied(toSeatingRuleMemoryRecord(memory))(wide);
  // The aisle after column 4 is the one that the wide layout had already.
  expect([...detectAisleColumns(applied.input.layout)]).toEqual([4]);
});

// Bad entries leave a list singly, while a value of the wrong kind is dropped whole. Text that is
// too long is cut to 64 characters, and a switch that is no boolean reads as false. A classroom is
// not accepted as a functional room, nor a layout that lists its seats twice.
test.each([
  ['aisleAfterColumns', [0, 4, 4.5, 51, 8], [4, 8]],
  ['aisleAfterColumns', '4', undefined],
  ['emptySeatZone', 'x'.repeat(100), 'x'.repeat(64)],
  ['emptySeatStrategy', 'front', undefined],
  ['groupedSeatsPerGroup', 2.5, undefined],
  ['groupedSeatsPerGroup', 20, 20],
  ['showGender', 'yes', false],
  ['functionalRoomLayout', defaultClassroomLayout(2), undefined],
  [
    'layout',
    {
      ...buildClassroomLayout(1, 1),
      seats: [...buildClassroomLayout(1, 1).seats, ...buildClassroomLayout(1, 1).seats],
    },
    undefined,
  ],
])('a stored %s of %j reads back as %j', (field, value, expected) => {
  // The cast only satisfies the type checker; `field` is a different name in most rows.
  expect(stored({ [field]: value })?.[field as 'layout']).toEqual(expected);
});

test('a browser remembers so many of each list', () => {
  // A complete plan, so that only the limit on their number can remove one.
  const plan = (id: string) => ({
    id,
    name: id,
    createdAt: '2026-09-01T00:00:00Z',
    rounds: [{ id, scheduledFor: '2026-09-01', seed: 1, searchBudget: 1 }],
  });
  const lock = (id: string) => ({
    id,
    kind: 'fixed-seat',
    studentIds: ['s1'],
    seatId: 'R1C1',
    expiry: { kind: 'once' },
  });
  // Each list is longer than its limit: 60 rules and 80 locks are cut to 50, and 7 plans to 5.
  const memory = stored({
    customRules: many(60, rule),
    rotationPlans: many(7, plan),
    temporaryLocks: many(80, lock),
    templates: 'none',
  });
  expect(memory?.customRules).toHaveLength(50);
  expect(memory?.rotationPlans).toHaveLength(5);
  expect(memory?.temporaryLocks).toHaveLength(50);
  // Something other than a list reads as an empty list, not as undefined.
  expect(memory?.templates).toEqual([]);
  // An array is no settings object, so nothing at all is read from it.
  expect(stored([])).toBeUndefined();
});

test('a rule that is used up stops no upload, and a count ends at 50', () => {
  const template = {
    id: 't',
    name: '常用',
    algorithmRules: DEFAULT_SEATING_RULES,
    algorithmWeights: DEFAULT_STRATEGY_WEIGHTS,
  };
  // Rule a and the lock have no rotations left, b has more than the limit, and c has no expiry.
  // The template carries a used-up rule of its own.
  const record = toSeatingRuleMemoryRecord({
    layout: buildClassroomLayout(2, 9),
    customRules: [rule('a', 0), rule('b', 99), rule('c')],
    templates: [{ ...template, customRules: [rule('a', 0), rule('c')] }],
    temporaryLocks: [
      {
        id: 'l',
        kind: 'fixed-seat',
        studentIds: ['s1'],
        seatId: 'R1C1',
        expiry: { kind: 'rotationsRemaining', remaining: 0 },
      },
    ],
  });
  // The lock is gone, and the aisles after columns 4 and 8 are derived from the layout of nine
  // columns.
  expect(record).toMatchObject({ schemaVersion: 2, aisleAfterColumns: [4, 8], temporaryLocks: [], showGender: false });
  // a is left out, 99 becomes 50, and c still has no expiry.
  expect(record.customRules.map(({ id, expiry }) => [id, expiry])).toEqual([
    ['b', { kind: 'rotationsRemaining', remaining: 50 }],
    ['c', undefined],
  ]);
  // The JSON copy is what would travel to the account. An empty list means that nothing in it
  // would be lost, which covers the rules inside the template too.
  expect(describeSeatingRulesSyncLoss({ class: JSON.parse(JSON.stringify(record)) })).toEqual([]);
});
