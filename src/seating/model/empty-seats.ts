/*
 * Rearranges a seated plan so that the seats left over end up where the strategy wants them.
 * placeEmptySeats picks the seats to empty, fills the other free seats with students from those,
 * and hands the result to closeRanks, which for 'back' pulls students forward until a whole pass
 * moves nobody. Both keep a placement and a set of taken seats, which have to change together.
 * Seats are compared as objects, so activeSeats must hold the same seat nodes as the placement.
 */
import { type Placement, placementOf } from './input-lookups.ts';
import { mayMove } from './rule-index.ts';
import { compareSeatsByGrid } from './seat-geometry.ts';
import { type RandomSource, seededShuffle } from './seeded-random.ts';
import {
  constraintStudentIds,
  type EmptySeatStrategy,
  hardFixedDeskMateConstraints,
  type SeatAssignment,
  type SeatingSolverInput,
  type SeatNode,
} from './solver-records.ts';

/** Evenly over the room. */
function scattered(seats: readonly SeatNode[], count: number): SeatNode[] {
  const left = [...seats];
  const chosen: SeatNode[] = [];
  for (let turn = 1; turn <= count && left.length > 0; turn += 1) {
    // The index refers to the shrinking list. With 10 seats and 2 to choose, turn 1 takes index 3
    // of 10, and turn 2 takes index 6 of the 9 left, which was index 7 at first.
    const place = Math.min(left.length - 1, Math.floor((turn * left.length) / (count + 1)));
    chosen.push(...left.splice(place, 1));
  }
  return chosen;
}

/**
 * Spare seats come to the back unless the teacher says otherwise. With a negative weight, which wants the opposite of a
 * goal, they stay where the plan has left them: undefined.
 */
function strategyOf({ request }: SeatingSolverInput): EmptySeatStrategy | undefined {
  const isTurnedRound = Object.values(request.strategyWeights).some((weight) => weight < 0);
  // A strategy in the request wins even when a weight is negative.
  return request.emptySeatStrategy ?? (isTurnedRound ? undefined : 'back');
}

/** Students who have to keep their seats while others are moved. */
function heldStudents(input: SeatingSolverInput, assignments: readonly SeatAssignment[]): Set<string> {
  // Both students of a hard desk-mate rule are held as well as the locked ones, since moving one
  // alone would part the pair.
  const locked = assignments.filter((one) => one.locked).map(({ studentId }) => studentId);
  return new Set([...hardFixedDeskMateConstraints(input).flatMap(constraintStudentIds), ...locked]);
}

/**
 * Tries the seat by writing it into the shared placement, asking mayMove, and putting the old seat
 * back. The student must already be in the placement, and callers check beforehand that the seat
 * is free.
 */
function maySit(input: SeatingSolverInput, placement: Map<string, SeatNode>, studentId: string, seat: SeatNode) {
  const from = placement.get(studentId) as SeatNode;
  placement.set(studentId, seat);
  const isAllowed = mayMove(input, placement, studentId);
  placement.set(studentId, from);
  return isAllowed;
}

const seatedAsIn = (placement: Placement, assignments: readonly SeatAssignment[]): readonly SeatAssignment[] =>
  assignments.map((one) => ({ ...one, seatId: placement.get(one.studentId)?.seatId ?? one.seatId }));

/** Moves students so that spare seats are where the teacher wants them: at the back, all over the room or in a zone. */
export function placeEmptySeats(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  activeSeats: readonly SeatNode[],
  random: RandomSource,
): readonly SeatAssignment[] {
  const strategy = strategyOf(input);
  const spare = activeSeats.length - assignments.length;
  if (!strategy || spare <= 0 || assignments.length === 0) return assignments;

  const held = heldStudents(input, assignments);
  const placement = new Map(placementOf(assignments, input.layout));
  // Seats of held students can't be emptied, so they must not use up places among the wanted ones.
  const frozen = new Set([...held].map((studentId) => placement.get(studentId)));
  const open = activeSeats.filter((seat) => !frozen.has(seat));

  // Highest row number first, which is the back. The shuffle within a row leaves the choice
  // between equally distant seats to the seed.
  const rows = [...new Set(open.map(({ row }) => row))].sort((a, b) => b - a);
  const fromBack = rows.flatMap((row) =>
    seededShuffle(
      open.filter((seat) => seat.row === row),
      random,
    ),
  );
  const inZone = strategy === 'zone' ? fromBack.filter(({ zone }) => zone === input.request.emptySeatZone) : [];
  // A zone with too few open seats is topped up from the back: with 3 spare seats and 2 open ones
  // in the zone, the third comes from the last row. The set drops the zone's seats when they turn
  // up again in fromBack.
  const wanted = strategy === 'scatter' ? scattered(open, spare) : [...new Set([...inZone, ...fromBack])];
  const toEmpty = new Set(wanted.slice(0, spare));
  if (toEmpty.size < spare) return assignments;

  const taken = new Set(placement.values());
  for (const seat of activeSeats) {
    if (toEmpty.has(seat) || taken.has(seat)) continue;
    const movers = assignments.filter(({ studentId }) => {
      const from = placement.get(studentId);
      if (!from || !toEmpty.has(from) || held.has(studentId)) return false;
      // For 'back' a student may only go to a seat that comes earlier in the grid order.
      return (strategy !== 'back' || compareSeatsByGrid(from, seat) > 0) && maySit(input, placement, studentId, seat);
    });
    const [mover] = seededShuffle(movers, random);
    const from = mover && placement.get(mover.studentId);
    // Without a permitted mover the seat simply stays empty, so the wish may be met only in part.
    if (!from) continue;
    placement.set(mover.studentId, seat);
    taken.add(seat).delete(from);
  }
  return closeRanks(input, seatedAsIn(placement, assignments), activeSeats);
}

/** Where a rule keeps seats in front free, nobody stays behind one that is open to her. */
export function closeRanks(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  activeSeats: readonly SeatNode[],
): readonly SeatAssignment[] {
  if (strategyOf(input) !== 'back' || activeSeats.length === assignments.length) return assignments;
  const held = heldStudents(input, assignments);
  const placement = new Map(placementOf(assignments, input.layout));
  const taken = new Set(placement.values());
  // Another pass is needed because a seat freed late in one pass may suit somebody further back
  // who has had her turn. The loop ends because each move leads to a smaller row number.
  for (let hasMoved = true; hasMoved; ) {
    hasMoved = false;
    // The spread takes a snapshot, so changing the placement inside the loop is harmless; each
    // student is visited once per pass, which keeps her `from` current.
    for (const [studentId, from] of [...placement].sort(([, a], [, b]) => b.row - a.row)) {
      const isOpen = (seat: SeatNode) =>
        seat.row < from.row && !taken.has(seat) && maySit(input, placement, studentId, seat);
      const seat = held.has(studentId) ? undefined : activeSeats.find(isOpen);
      if (!seat) continue;
      placement.set(studentId, seat);
      taken.add(seat).delete(from);
      hasMoved = true;
    }
  }
  return seatedAsIn(placement, assignments);
}
