import { placementOf } from './input-lookups.ts';
import { mayMove } from './rule-index.ts';
import { compareSeatsByGrid } from './seat-geometry.ts';
import { type RandomSource, seededShuffle } from './seeded-random.ts';
import {
  constraintStudentIds,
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
    const place = Math.min(left.length - 1, Math.floor((turn * left.length) / (count + 1)));
    chosen.push(...left.splice(place, 1));
  }
  return chosen;
}

/** Moves students so that spare seats are where the teacher wants them: at the back, all over the room or in a zone. */
export function placeEmptySeats(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  activeSeats: readonly SeatNode[],
  random: RandomSource,
): readonly SeatAssignment[] {
  const { emptySeatStrategy, emptySeatZone, strategyWeights } = input.request;
  const spare = activeSeats.length - assignments.length;
  if (spare <= 0 || assignments.length === 0) return assignments;
  if (!emptySeatStrategy && Object.values(strategyWeights).some((weight) => weight < 0)) return assignments;
  const strategy = emptySeatStrategy ?? 'back';

  const held = new Set(hardFixedDeskMateConstraints(input).flatMap(constraintStudentIds));
  for (const { studentId, locked } of assignments) if (locked) held.add(studentId);
  const placement = new Map(placementOf(assignments, input.layout));
  const frozen = new Set([...held].map((studentId) => placement.get(studentId)));
  const open = activeSeats.filter((seat) => !frozen.has(seat));

  const rows = [...new Set(open.map(({ row }) => row))].sort((a, b) => b - a);
  const fromBack = rows.flatMap((row) =>
    seededShuffle(
      open.filter((seat) => seat.row === row),
      random,
    ),
  );
  const inZone = strategy === 'zone' ? fromBack.filter(({ zone }) => zone === emptySeatZone) : [];
  const wanted = strategy === 'scatter' ? scattered(open, spare) : [...new Set([...inZone, ...fromBack])];
  const toEmpty = new Set(wanted.slice(0, spare));
  if (toEmpty.size < spare) return assignments;

  const taken = new Set(placement.values());
  for (const seat of activeSeats) {
    if (toEmpty.has(seat) || taken.has(seat)) continue;
    const movers = assignments.filter(({ studentId }) => {
      const from = placement.get(studentId);
      if (!from || !toEmpty.has(from) || held.has(studentId)) return false;
      if (strategy === 'back' && compareSeatsByGrid(from, seat) < 0) return false;
      placement.set(studentId, seat);
      const isAllowed = mayMove(input, placement, studentId);
      placement.set(studentId, from);
      return isAllowed;
    });
    const [mover] = seededShuffle(movers, random);
    const from = mover && placement.get(mover.studentId);
    if (!from) continue;
    placement.set(mover.studentId, seat);
    taken.add(seat).delete(from);
  }
  return assignments.map((one) => ({ ...one, seatId: placement.get(one.studentId)?.seatId ?? one.seatId }));
}
