/*
 * Checks how earlier seating plans are read: which entries count, what they tell of each student's
 * seats and neighbours, and which of today's pairs sat together lately. The tests share one room,
 * and two small builders turn a record of student to seat into assignments and then into a whole
 * plan. Only the test of the newest plans sets dates; elsewhere the outcome rests on counts or on
 * the position in the list.
 */
import { expect, test } from 'vitest';
import {
  deskMatePairs,
  exposureCost,
  historySnapshotFingerprint,
  isValidSeatNode,
  recentDeskMateCooldown,
  seatHistoryExposure,
  selectRecentHistory,
  uniqueAssignmentsOnly,
} from './seat-history.ts';
import type { SeatingHistoryEntry, SeatNode } from './solver-records.ts';
import { buildRoom } from './testing.ts';

const layout = buildRoom(4, 4, { aisleAfter: 2 });
const places = (seats: Record<string, string>) =>
  Object.entries(seats).map(([studentId, seatId]) => ({ studentId, seatId }));
/**
 * `more` is spread last, so a test can replace even the shared layout, as the entry with a width
 * of 0 does.
 */
const plan = (seats: Record<string, string>, more: Partial<SeatingHistoryEntry> = {}): SeatingHistoryEntry => ({
  layout,
  assignments: places(seats),
  ...more,
});

// Each case spoils or varies a seat that is otherwise sound. A groupId of null passes but
// undefined does not, and an empty zone is accepted while a blank seatId is refused.
test.each([
  [{}, true],
  [{ groupId: null, zone: '', x: 1.5 }, true],
  [{ groupId: undefined }, false],
  [{ seatId: ' ' }, false],
  [{ orientation: 'up' }, false],
  [{ row: Number.NaN }, false],
])('a stored seat with %j can be read: %s', (change, expected) => {
  expect(isValidSeatNode({ ...layout.seats[0], ...change })).toBe(expected);
});

test('the newest plans come first, whatever is damaged is passed over', () => {
  const entries = [
    plan({}, { id: 'undated' }),
    plan({}, { id: 'march', createdAt: '2024-03-01T00:00:00Z' }),
    plan({}, { id: 'flat', createdAt: '2024-09-01T00:00:00Z', layout: { ...layout, width: 0 } }),
    { id: 'empty' } as unknown as SeatingHistoryEntry,
    null as unknown as SeatingHistoryEntry,
    plan({}, { id: 'may', createdAt: '2024-05-01T00:00:00Z' }),
  ];
  // 'flat' has the latest date, but its width of 0 drops it before the limit is applied, so both
  // places still go to sound plans.
  expect(selectRecentHistory(entries, 2).map(({ id }) => id)).toEqual(['may', 'march']);
  expect(selectRecentHistory(entries, 9).map(({ id }) => id)).toEqual(['may', 'march', 'undated']);
  expect(selectRecentHistory(entries, 0)).toEqual([]);
});

test('a plan is the same in whatever order its students are listed', () => {
  const [one, other] = [plan({ a: 'R1C1', b: 'R1C2' }), plan({ b: 'R1C2', a: 'R1C1' })];
  expect(historySnapshotFingerprint(one)).toBe(historySnapshotFingerprint(other));
});

test('how often a student has sat where, and beside whom', () => {
  const history = [
    plan({ a: 'R1C1', b: 'R1C2', c: 'R1C3' }),
    plan({ a: 'R1C1', c: 'R1C2' }),
    plan({ a: 'R4C4' }),
    plan({ b: 'R9C9' }),
  ];
  // 'd' never had a seat and is listed all the same, while 'b' and 'c' appear without being asked
  // for.
  const exposures = seatHistoryExposure(history, { studentIds: ['d', 'a'] });
  expect([...exposures.keys()]).toEqual(['a', 'b', 'c', 'd']);
  expect(exposures.get('a')).toMatchObject({
    roundsObserved: 3,
    seatExposure: [{ seatId: 'R1C1', count: 2, rate: 2 / 3 }, { seatId: 'R4C4' }],
    sameDeskNeighborExposure: [
      { studentId: 'b', count: 1 },
      { studentId: 'c', count: 1 },
    ],
    positionExposure: { front: { count: 2 }, back: { count: 1 }, middle: { count: 0, rate: 0 }, edge: { count: 3 } },
  });
  // The plan with R9C9 names a seat its layout lacks, so it adds no round for 'b'.
  expect(exposures.get('b')?.roundsObserved).toBe(1);
  expect(exposures.get('d')).toMatchObject({ roundsObserved: 0, seatExposure: [] });
  expect(seatHistoryExposure(history, { studentIds: ['a'], maxSnapshots: 0 }).get('a')?.roundsObserved).toBe(0);

  const cost = (studentId: string, weight: number) =>
    exposureCost(studentId, layout.seats[0] as SeatNode, layout, exposures, {
      partnerIds: ['b', 'b', 'd'],
      weights: { repeatedSeat: weight, repeatedDeskMate: weight, edgeExposure: weight },
    });
  expect(cost('a', 1)).toMatchObject({ repeatedSeat: 2 / 3, frontBackExposure: 0, edgeExposure: 1 });
  // 'b' sat beside 'a' in one of three plans and 'd' in none. The doubled 'b' counts once, which
  // gives (1/3 + 0) / 2 = 1/6.
  expect(cost('a', 1).repeatedDeskMate).toBeCloseTo(1 / 6);
  // The edge rate is 1, so the result shows the weight itself, cut from 150 to 100.
  expect(cost('a', 150).edgeExposure).toBe(100);
  expect(cost('d', 1).total).toBe(0);
});

test('pairs at one desk are read from sound entries only', () => {
  const shared = places({ a: 'R1C1', b: 'R1C1', c: 'R1C2', d: 'R2C1', e: 'R2C2' });
  // 'a' and 'b' claim the same seat, so both go, and 'c' is left without a mate at the desk.
  expect(uniqueAssignmentsOnly(shared).map(({ studentId }) => studentId)).toEqual(['c', 'd', 'e']);
  expect([...deskMatePairs(layout, shared).values()]).toEqual([['d', 'e']]);
});

test('pairs that shared a desk in the last two plans are named with how long ago', () => {
  const history = [
    plan({ a: 'R1C1', b: 'R1C2' }),
    plan({ b: 'R3C1', a: 'R3C2', c: 'R1C3', d: 'R1C4' }),
    plan({ e: 'R1C1', f: 'R1C2' }),
  ];
  const today = places({ a: 'R2C1', b: 'R2C2', c: 'R3C3', d: 'R3C4', e: 'R1C1', f: 'R1C2' });
  // 'a' and 'b' met in both plans, with swapped seats, and still cost 2 only once. 'e' and 'f' met
  // in the third plan, which is too long ago to count.
  expect(recentDeskMateCooldown(today, layout, history, { penaltyPerRepeatedPair: 2 })).toEqual({
    totalPenalty: 4,
    repeatedPairCount: 2,
    snapshotsConsidered: 2,
    repeatedPairs: [
      { studentIds: ['a', 'b'], repeatedRoundsAgo: [1, 2], penalty: 2 },
      { studentIds: ['c', 'd'], repeatedRoundsAgo: [2], penalty: 2 },
    ],
  });
});
