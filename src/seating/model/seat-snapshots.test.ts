/*
 * Checks the life of a seat snapshot: it is created and named, read back from storage, changed
 * within its list, and handed to the solver as history. The snapshots share one valid record built
 * from a small draft, and `stored` damages a chosen part of it, so each refusal has a single
 * cause.
 */
import { expect, test } from 'vitest';
import { buildSeatingPlan } from './saved-plan.ts';
import {
  capSnapshots,
  createSeatSnapshot,
  formatSnapshotTime,
  historyFromSnapshots,
  parseSeatSnapshot,
  readSnapshotList,
  type SeatSnapshot,
  snapshotDateStamp,
  withoutSnapshot,
  withSnapshot,
  withSnapshotName,
} from './seat-snapshots.ts';
import type { SeatingResult } from './solver-records.ts';
import { parseSeatingSolverInput } from './solver-records.ts';
import { buildClass, buildDraft } from './testing-draft.ts';

/**
 * The index fills the last digit, so the ids keep the shape of a UUID only while it has one digit.
 */
const students = buildClass(4, (index) => ({ id: `00000000-0000-4000-8000-00000000000${index}` }));
const { input, result } = buildDraft({ students });
const record = { classId: 'class', version: 1, plan: buildSeatingPlan(input, result as SeatingResult) };
const snapshot = (id: string, createdAt = '2026-07-24T08:00:00.000Z'): SeatSnapshot => ({
  id,
  name: id,
  createdAt,
  record,
});
/**
 * `change` replaces fields of the snapshot and `ofRecord` fields of the record inside it; the rest
 * stays valid.
 */
const stored = (change: object, ofRecord: object = {}) => ({
  ...snapshot('a'),
  ...change,
  record: { ...record, ...ofRecord },
});

test.each([
  ['as it was written', stored({}), 'a'],
  ['a blank name', stored({ name: '  ' }), '座位快照'],
  ['a long name', stored({ name: '名'.repeat(100) }), '名'.repeat(80)],
  ['another class', stored({}, { classId: 'other' }), undefined],
  ['version 0', stored({}, { version: 0 }), undefined],
  ['no time', stored({ createdAt: 'gestern' }), undefined],
  ['a damaged plan', stored({}, { plan: { ...record.plan, layout: null } }), undefined],
  ['no record', null, undefined],
])('a stored snapshot: %s', (_, value, name) => {
  // The round trip through JSON gives the parser plain data, as it would come from storage. A
  // refused snapshot has no name, so `undefined` stands for the refusal.
  expect(parseSeatSnapshot('class', JSON.parse(JSON.stringify(value)))?.name).toBe(name);
});

test('the newest ten are read, whatever else is stored', () => {
  const list = Array.from({ length: 12 }, (_, index) => snapshot(`s${index}`, `2026-07-${10 + index}T08:00:00Z`));
  // The two damaged entries are dropped before the limit applies, so they take none of the ten
  // places. Of the twelve good ones, s1 and s0 are the oldest and fall away.
  const read = readSnapshotList('class', [...list, 'damaged', stored({}, { version: 0 })]);
  expect(read.map(({ id }) => id)).toEqual('s11 s10 s9 s8 s7 s6 s5 s4 s3 s2'.split(' '));
  expect(readSnapshotList('class', { list })).toEqual([]);
  // A limit of 0 or 2.5 is no usable count and falls back to 10, and 20 is cut to 10.
  expect([3, 0, 2.5, 20].map((limit) => capSnapshots(list, limit).length)).toEqual([3, 10, 10, 10]);
});

test('a save adds one, a name and a deletion touch one', () => {
  const list = [snapshot('a'), snapshot('b'), snapshot('c')];
  const ids = (snapshots: SeatSnapshot[]) => snapshots.map(({ id }) => id).join(' ');
  expect(ids(withSnapshot(list, snapshot('new'), 3))).toBe('new a b');
  // Saving an id that is already in the list replaces that entry and moves it to the front, so no
  // id stands twice.
  expect(ids(withSnapshot(list, snapshot('b'), 10))).toBe('b a c');
  expect(ids(withoutSnapshot(list, 'b'))).toBe('a c');
  expect(withSnapshotName(list, 'b', ' 期中 ').map(({ name }) => name)).toEqual(['a', '期中', 'c']);
  expect(withSnapshotName(list, 'b', '  ')).toEqual(list);
});

test('a snapshot is called as the teacher wants, else after its day', () => {
  // Months count from 0, so 6 is July. The date is built from local parts, which keeps the
  // expected day the same in every time zone.
  const now = new Date(2026, 6, 24, 9);
  expect(createSeatSnapshot(record, ' 期中后 ', now).name).toBe('期中后');
  expect(createSeatSnapshot(record, ' ', now).name).toBe('260724座位快照');
  expect(snapshotDateStamp('no time')).toBe('');
  expect(formatSnapshotTime(new Date(2024, 4, 1, 8, 30).toISOString())).toBe('2024/05/01 08:30');
  expect(formatSnapshotTime('no time')).toBe('no time');
});

test('no stored snapshot stops the solver', () => {
  const { layout } = record.plan;
  const blankGroup = { ...layout, seats: layout.seats.map((seat) => ({ ...seat, groupId: ' ' })) };
  // Of these 27 snapshots the one with blank groups is refused, which leaves 26, and the cut to 20
  // comes after that. That s0 follows a directly shows that b is gone.
  const history = historyFromSnapshots([
    snapshot('a', '2026-07-24T16:00:00+08:00'),
    { ...snapshot('b'), record: { ...record, plan: { ...record.plan, layout: blankGroup } } },
    ...Array.from({ length: 25 }, (_, index) => snapshot(`s${index}`)),
  ]);
  expect(history).toHaveLength(20);
  expect(history[0]).toMatchObject({ id: 'a', createdAt: '2026-07-24T08:00:00.000Z' });
  expect(history[1]?.id).toBe('s0');
  expect(() => parseSeatingSolverInput({ ...input, previousHistory: history })).not.toThrow();
});
