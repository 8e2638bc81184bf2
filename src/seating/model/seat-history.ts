/*
 * Turns stored seating plans into figures for judging a new one. Entries are first checked,
 * ordered and cut to a number of plans; the rest is tallied per student and then summarised as
 * counts and rates, which exposureCost weighs for one seat and a set of partners. A second path
 * works on pairs of desk mates: today's pairs and those of the latest plans get keys that don't
 * depend on order, so they can be compared directly. That path takes the history in the order
 * given, so the caller has to pass it newest first.
 */
import { isRecord } from '#core/is-record.ts';
import { keptWith } from './input-lookups.ts';
import { areDeskMates, compareCollated, edgeBand, rowBand, seatPositionFeatures } from './seat-geometry.ts';
import {
  isFilledText,
  MOST_HISTORY_ENTRIES,
  type Seated,
  type SeatingHistoryEntry,
  type SeatLayout,
  type SeatNode,
} from './solver-records.ts';

// What the earlier plans of a class tell. They come from the browser's storage and the account: what can't be read is
// passed over.

const ORIENTATIONS: unknown[] = ['front', 'back', 'left', 'right'] satisfies SeatNode['orientation'][];

/**
 * Number.isFinite converts nothing, so a number stored as text is refused, as are NaN and
 * infinity. A seat without a group must say so with null; a missing groupId fails.
 */
export const isValidSeatNode = (value: unknown): value is SeatNode =>
  isRecord(value) &&
  isFilledText(value.seatId) &&
  [value.x, value.y, value.row, value.column].every(Number.isFinite) &&
  typeof value.active === 'boolean' &&
  ORIENTATIONS.includes(value.orientation) &&
  typeof value.zone === 'string' &&
  (value.groupId === null || typeof value.groupId === 'string');

// The newest plans

const hasValidLayoutExtent = ({ width, height }: SeatLayout) =>
  [width, height].every((extent) => extent > 0 && extent < Infinity);

/**
 * The layout has to be tested before its extent is read, since an entry may be null or lack one.
 * Single seats and assignments aren't looked at here; whoever reads them skips the broken ones.
 */
const isUsable = (entry: SeatingHistoryEntry) =>
  Boolean(entry?.layout) &&
  hasValidLayoutExtent(entry.layout) &&
  Array.isArray(entry.layout.seats) &&
  Array.isArray(entry.assignments);

/** The same text for the same plan, however its students are listed. */
export function historySnapshotFingerprint({ layout, assignments }: SeatingHistoryEntry): string {
  const { width, height } = layout;
  // Seats keep their stored order, and an unreadable one leaves null in its place. Zone,
  // orientation, group and whether a seat is active don't enter the text, so plans that differ
  // only there count as the same.
  const seats = layout.seats.map((seat: unknown) =>
    isValidSeatNode(seat) ? [seat.seatId, seat.row, seat.column, seat.x, seat.y] : null,
  );
  // Sorted by student and then by seat, so the listing order has no effect. Repeated assignments
  // stay in and do change the text.
  const pairs = assignments
    .filter((one) => typeof one?.studentId === 'string' && typeof one.seatId === 'string')
    .map(({ studentId, seatId }): [string, string] => [studentId, seatId])
    .sort((a, b) => compareCollated(a[0], b[0]) || compareCollated(a[1], b[1]));
  return JSON.stringify({ layout: { width, height, seats }, assignments: pairs });
}

/**
 * An unreadable date gives NaN, which equals nothing, itself included, and would leave the sort
 * without a consistent order. Negative infinity compares properly and falls behind every real
 * time.
 */
const timeOf = ({ createdAt }: SeatingHistoryEntry) => Date.parse(createdAt ?? '') || Number.NEGATIVE_INFINITY;

/** Newest first; without a time comes last. */
function compareHistoryEntries(a: SeatingHistoryEntry, b: SeatingHistoryEntry): number {
  const [timeOfA, timeOfB] = [timeOf(a), timeOf(b)];
  // Compared rather than subtracted: two undated plans would give NaN as a difference, whereas
  // here they count as equal and go on to the next criterion.
  if (timeOfA !== timeOfB) return timeOfA > timeOfB ? -1 : 1;
  // Plans of the same time are ordered by id and then by content, so the result doesn't hang on
  // the order in storage. The costly fingerprints are built only when time and id both tie.
  return (
    compareCollated(a.id ?? '', b.id ?? '') ||
    compareCollated(historySnapshotFingerprint(a), historySnapshotFingerprint(b))
  );
}

/**
 * Filtering has to come first: the comparison reads fields of each entry and would throw on null.
 * It also makes a new array, so sorting leaves the caller's list alone, and the limit counts
 * usable plans only. The limit should be zero or more, as slice counts a negative one from the
 * end.
 */
export const selectRecentHistory = (entries: readonly SeatingHistoryEntry[], limit: number): SeatingHistoryEntry[] =>
  entries.filter(isUsable).sort(compareHistoryEntries).slice(0, limit);

const USUAL_SNAPSHOTS = 10;

/**
 * No count at all becomes NaN and so the usual number, as does infinity. Otherwise 3.9 gives 3, -2
 * gives 0, and a large count stops at MOST_HISTORY_ENTRIES.
 */
const clampHistorySnapshotCount = (count = Number.NaN) =>
  Number.isFinite(count) ? Math.min(Math.max(Math.floor(count), 0), MOST_HISTORY_ENTRIES) : USUAL_SNAPSHOTS;

// Where each student has sat

interface Exposure {
  count: number;
  /** Of the plans in which the student had a seat. */
  rate: number;
}
const BANDS = ['front', 'middle', 'back', 'edge', 'center'] as const;

interface StudentSeatExposure {
  studentId: string;
  /**
   * Plans in which the student had a readable seat, not all plans looked at. It is the divisor for
   * the rates and means here.
   */
  roundsObserved: number;
  /** The most frequent first, here and below. */
  seatExposure: (Exposure & { seatId: string })[];
  sameDeskNeighborExposure: (Exposure & { studentId: string })[];
  positionExposure: Record<(typeof BANDS)[number], Exposure> & {
    meanFrontness: number;
    meanBackness: number;
    meanEdgeProximity: number;
  };
}

/**
 * Running sums for one student, changed in place while the plans are read. Nothing is divided
 * until summariseExposure.
 */
interface Tally {
  studentId: string;
  rounds: number;
  seats: Map<string, number>;
  neighbors: Map<string, number>;
  /**
   * Each placement adds to two bands, one by row and one by edge, so these counts add up to twice
   * the rounds.
   */
  bands: Map<string, number>;
  frontness: number;
  backness: number;
  edgeProximity: number;
}

/**
 * A function and not a shared constant, because the maps are filled in place and each student
 * needs their own.
 */
const emptyTally = (studentId: string): Tally => ({
  studentId,
  rounds: 0,
  seats: new Map(),
  neighbors: new Map(),
  bands: new Map(),
  frontness: 0,
  backness: 0,
  edgeProximity: 0,
});

const addOne = (counts: Map<string, number>, key: string) => counts.set(key, (counts.get(key) ?? 0) + 1);

function summariseExposure({ studentId, rounds, ...tally }: Tally): StudentSeatExposure {
  // A student who was asked for but never seated has no rounds; without the check the rates would
  // be 0 / 0.
  const share = (part: number) => (rounds > 0 ? part / rounds : 0);
  const exposure = (count = 0): Exposure => ({ count, rate: share(count) });
  // Equal counts are ordered by id, which keeps the list the same however the plans were ordered.
  const mostFirst = (counts: Map<string, number>) =>
    [...counts].sort(([a, countA], [b, countB]) => countB - countA || compareCollated(a, b));
  // Each band gets an entry, with a count of 0 if the student never sat there, so exposureCost can
  // look one up without a check.
  const bands = Object.fromEntries(BANDS.map((band) => [band, exposure(tally.bands.get(band))]));
  return {
    studentId,
    roundsObserved: rounds,
    seatExposure: mostFirst(tally.seats).map(([seatId, count]) => ({ seatId, ...exposure(count) })),
    sameDeskNeighborExposure: mostFirst(tally.neighbors).map(([id, count]) => ({ studentId: id, ...exposure(count) })),
    positionExposure: {
      ...(bands as Record<(typeof BANDS)[number], Exposure>),
      meanFrontness: share(tally.frontness),
      meanBackness: share(tally.backness),
      meanEdgeProximity: share(tally.edgeProximity),
    },
  };
}

/**
 * Later items with a key already seen are dropped, and the map keeps the order of first
 * appearance.
 */
function firstOfEach<Item>(items: readonly Item[], keyOf: (item: Item) => string): Map<string, Item> {
  const first = new Map<string, Item>();
  for (const item of items) if (!first.has(keyOf(item))) first.set(keyOf(item), item);
  return first;
}

/** How often each student has sat where, and beside whom. */
export function seatHistoryExposure(
  history: readonly SeatingHistoryEntry[],
  { studentIds = [], maxSnapshots }: { studentIds?: readonly string[]; maxSnapshots?: number } = {},
): Map<string, StudentSeatExposure> {
  // Starting with the wanted students gives them an entry even if no plan names them. Blank ids
  // are left out and repeated ones fall together.
  const tallies = new Map(studentIds.filter(isFilledText).map((id) => [id, emptyTally(id)]));
  const tallyOf = (studentId: string) => {
    const tally = tallies.get(studentId) ?? emptyTally(studentId);
    tallies.set(studentId, tally);
    return tally;
  };

  for (const { layout, assignments } of selectRecentHistory(history, clampHistorySnapshotCount(maxSnapshots))) {
    const seats = firstOfEach(layout.seats.filter(isValidSeatNode), ({ seatId }) => seatId);
    // Seats are looked up in the plan's own layout, as today's room may differ. An assignment to
    // an unknown or unreadable seat is dropped and adds no round.
    const readable = assignments.flatMap((one: Partial<Seated> | null) => {
      const seat = isFilledText(one?.seatId) && isFilledText(one.studentId) && seats.get(one.seatId);
      return seat ? [{ studentId: one?.studentId ?? '', seat }] : [];
    });
    // One placement per student and plan, so a seat's count can't exceed the rounds and its rate
    // stays within 1.
    const placements = [...firstOfEach(readable, ({ studentId }) => studentId).values()];

    for (const { studentId, seat } of placements) {
      const tally = tallyOf(studentId);
      const features = seatPositionFeatures(seat, layout);
      tally.rounds += 1;
      tally.frontness += features.frontness;
      tally.backness += features.backness;
      tally.edgeProximity += features.edgeProximity;
      addOne(tally.seats, seat.seatId);
      addOne(tally.bands, rowBand(features));
      addOne(tally.bands, edgeBand(features));
    }

    // If two students are placed at the same row and column, the first stands for it among
    // neighbours, though both have had their seat counted above.
    const cells = [...firstOfEach(placements, ({ seat }) => `${seat.row}:${seat.column}`).values()];
    for (const [index, one] of cells.entries()) {
      // Looking only at later cells meets each pair once; the tally is then raised on both sides.
      for (const mate of cells.slice(index + 1)) {
        if (!areDeskMates(one.seat, mate.seat, layout)) continue;
        addOne(tallyOf(one.studentId).neighbors, mate.studentId);
        addOne(tallyOf(mate.studentId).neighbors, one.studentId);
      }
    }
  }
  // Sorted by id, so neither the order of studentIds nor that of the plans shows in the result.
  return new Map(
    [...tallies].sort(([a], [b]) => compareCollated(a, b)).map(([id, tally]) => [id, summariseExposure(tally)]),
  );
}

const EXPOSURES = ['repeatedSeat', 'repeatedDeskMate', 'frontBackExposure', 'edgeExposure'] as const;
type ExposureWeights = Partial<Record<(typeof EXPOSURES)[number], number>>;

/** What it means for a student to sit there once more. */
export function exposureCost(
  studentId: string,
  seat: SeatNode,
  layout: SeatLayout,
  exposures: ReadonlyMap<string, StudentSeatExposure>,
  { partnerIds = [], weights = {} }: { partnerIds?: readonly string[]; weights?: ExposureWeights } = {},
) {
  const known = exposures.get(studentId);
  // As a set, because its size is the divisor below and a partner named twice must not lower the
  // average.
  const partners = new Set(partnerIds);
  const together = known?.sameDeskNeighborExposure.filter((mate) => partners.has(mate.studentId)) ?? [];
  const features = seatPositionFeatures(seat, layout);
  // Rates before weighting; a student without history gets 0 throughout. The desk mate rate is an
  // average over all partners, strangers included: 1/3 for one and 0 for another give 1/6.
  // Dividing by at least 1 covers an empty list of partners.
  const rates = {
    repeatedSeat: known?.seatExposure.find(({ seatId }) => seatId === seat.seatId)?.rate ?? 0,
    repeatedDeskMate: Math.min(1, together.reduce((sum, { rate }) => sum + rate, 0) / Math.max(1, partners.size)),
    frontBackExposure: known?.positionExposure[rowBand(features)].rate ?? 0,
    edgeExposure: known?.positionExposure[edgeBand(features)].rate ?? 0,
  };
  const cost = { total: 0, ...rates };
  for (const part of EXPOSURES) {
    const weight = weights[part] ?? 0;
    // A missing or non-finite weight switches the part off; others are held between 0 and 100.
    cost[part] = rates[part] * (Number.isFinite(weight) ? Math.min(Math.max(weight, 0), 100) : 0);
    cost.total += cost[part];
  }
  return cost;
}

// Who shared a desk lately

const only = <Item>(items: readonly Item[], ...keys: ((item: Item) => unknown)[]) => {
  // Repeats are counted over the whole list for every key before anything is dropped. With a at
  // S1, a at S2 and b at S2, all three go: a has two seats, and S2 has two students even though
  // one of them is a.
  const isSingle = keys.map((keyOf) => {
    const [once, more] = [new Set(), new Set()];
    for (const item of items) (once.has(keyOf(item)) ? more : once).add(keyOf(item));
    return (item: Item) => !more.has(keyOf(item));
  });
  return items.filter((item) => isSingle.every((holds) => holds(item)));
};

/** Without those who share a seat or have two. */
export const uniqueAssignmentsOnly = <One extends Seated>(assignments: readonly One[]): One[] =>
  only(
    assignments.filter((one) => isFilledText(one?.studentId) && isFilledText(one.seatId)),
    ({ studentId }) => studentId,
    ({ seatId }) => seatId,
  );

/** The pairs at one desk, by a key that two plans share. */
export function deskMatePairs(
  layout: Pick<SeatLayout, 'layoutVersionId' | 'seats'>,
  assignments: readonly Seated[],
): Map<string, [string, string]> {
  // A seat id that occurs twice in the layout is left out altogether, since it doesn't tell which
  // place is meant.
  const known = new Map(
    only(
      layout.seats.filter((seat) => isFilledText(seat?.seatId)),
      ({ seatId }) => seatId,
    ).map((seat) => [seat.seatId, seat]),
  );
  const placed = uniqueAssignmentsOnly(assignments).flatMap(({ studentId, seatId }) => {
    const seat = known.get(seatId);
    return seat ? [{ studentId, seat }] : [];
  });
  const pairs = new Map<string, [string, string]>();
  placed.forEach((one, index) => {
    for (const other of placed.slice(index + 1)) {
      if (!areDeskMates(one.seat, other.seat, layout)) continue;
      const pair: [string, string] = [one.studentId, other.studentId];
      // Sorting makes the key independent of who sits on which side. Cooldown looks these keys up
      // across plans, so both must be built here.
      pair.sort(compareCollated);
      pairs.set(JSON.stringify(pair), pair);
    }
  });
  return pairs;
}

const COOLDOWN_ROUNDS = 2;

/**
 * An entry without lists of seats and assignments gives no pairs instead of failing. The entry
 * itself has to be an object.
 */
const pairsOfEntry = keptWith(
  ({ layout, assignments }: SeatingHistoryEntry): ReturnType<typeof deskMatePairs> =>
    Array.isArray(layout?.seats) && Array.isArray(assignments) ? deskMatePairs(layout, assignments) : new Map(),
);

/** With whom each student shared a desk in the last two plans. */
export function recentDeskMates(history: readonly SeatingHistoryEntry[]): Map<string, Set<string>> {
  const mates = new Map<string, Set<string>>();
  // Takes the first entries as they stand, neither sorted nor checked by isUsable, so an unusable
  // one still takes up one of the two places.
  for (const entry of history.slice(0, COOLDOWN_ROUNDS)) {
    for (const [a, b] of pairsOfEntry(entry).values()) {
      // Stored in both directions, so either student can be looked up. A pair that met in both
      // plans appears once in each set, and a student without a mate has no entry.
      mates.set(a, (mates.get(a) ?? new Set()).add(b));
      mates.set(b, (mates.get(b) ?? new Set()).add(a));
    }
  }
  return mates;
}

/** Which of today's pairs shared a desk in the last two plans. */
export function recentDeskMateCooldown(
  assignments: readonly Seated[],
  layout: SeatLayout,
  history: readonly SeatingHistoryEntry[],
  { penaltyPerRepeatedPair = 1 }: { penaltyPerRepeatedPair?: number } = {},
) {
  const recent = history.slice(0, COOLDOWN_ROUNDS);
  // A penalty that isn't finite falls back to 1, and a negative one becomes 0 so that repeats
  // never earn a bonus.
  const penalty = Number.isFinite(penaltyPerRepeatedPair) ? Math.max(0, penaltyPerRepeatedPair) : 1;
  const repeatedPairs = [...deskMatePairs(layout, assignments)]
    .map(([key, studentIds]) => ({
      studentIds,
      repeatedRoundsAgo: recent.flatMap((entry, index) => (pairsOfEntry(entry).has(key) ? [index + 1] : [])),
      penalty,
    }))
    .filter(({ repeatedRoundsAgo }) => repeatedRoundsAgo.length > 0)
    .sort(
      (a, b) => compareCollated(a.studentIds[0], b.studentIds[0]) || compareCollated(a.studentIds[1], b.studentIds[1]),
    );
  // Charged by pair, not by meeting: with a penalty of 2, a pair seen in both plans and a pair
  // seen in one make 4, not 6.
  return {
    totalPenalty: penalty * repeatedPairs.length,
    repeatedPairCount: repeatedPairs.length,
    snapshotsConsidered: recent.length,
    repeatedPairs,
  };
}
