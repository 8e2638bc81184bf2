/*
 * Turns a list of assignments into a view that can be walked for scoring: students with their
 * known facts, taken seats in room order, and pairs at one desk. The facts that depend on the
 * input alone, such as level, height row and earlier desk mates, are gathered by student id, and
 * each plan is then joined to them through its seats. Seat nodes serve as map keys, so the seat
 * lookups must all hand out the same objects for a layout.
 */
import {
  keptWith,
  type Placement,
  previousSeatByStudent,
  profileByStudent,
  seatsById,
  seatsInOrder,
  surroundings,
} from './input-lookups.ts';
import { gradeLevel, previousDeskMates, targetRowForHeight } from './seat-costs.ts';
import { recentDeskMates } from './seat-history.ts';
import type {
  SeatAssignment,
  SeatingProfileFeatures,
  SeatingSolverInput,
  SeatingStudent,
  SeatNode,
} from './solver-records.ts';

/** What stays the same about a student while plans are compared. */
interface Known {
  id: string;
  gender: SeatingStudent['gender'];
  level: number;
  profile?: SeatingProfileFeatures;
  /** Where the height belongs. */
  row: number | null;
  before?: SeatNode;
  /** Who shared the desk before. */
  mates: ReadonlySet<string>;
  /** And in the last plans that are kept. */
  recentMates: ReadonlySet<string>;
}

export interface Seated {
  student: Known;
  seat: SeatNode;
  locked: boolean;
}

/** A plan as it is looked at to be scored. */
export interface Arrangement {
  assignments: readonly SeatAssignment[];
  placement: Placement;
  /** Row by row. */
  seated: readonly Seated[];
  /** Who shares a desk. */
  pairs: readonly (readonly [Seated, Seated])[];
}

/**
 * One shared empty set for students without earlier mates, so that readers need no check for
 * undefined.
 */
const NOBODY: ReadonlySet<string> = new Set();

const knownStudents = keptWith((input: SeatingSolverInput): ReadonlyMap<string, Known> => {
  const previousSeats = previousSeatByStudent(input);
  const previousMates = previousDeskMates(input);
  const recent = recentDeskMates(input.previousHistory ?? []);
  return new Map(
    input.students.map(({ id, gender, academicGroup }) => {
      // May be undefined; the height is then passed on as undefined too.
      const profile = profileByStudent(input).get(id);
      const known: Known = {
        id,
        gender,
        level: gradeLevel(academicGroup),
        profile,
        row: targetRowForHeight(profile?.heightCm, input.layout),
        before: previousSeats.get(id),
        mates: previousMates.get(id) ?? NOBODY,
        recentMates: recent.get(id) ?? NOBODY,
      };
      return [id, known];
    }),
  );
});

export function arrangementOf(input: SeatingSolverInput, assignments: readonly SeatAssignment[]): Arrangement {
  const [seats, students] = [seatsById(input.layout), knownStudents(input)];
  const placement = new Map<string, SeatNode>();
  const bySeat = new Map<SeatNode, Seated>();
  for (const { studentId, seatId, locked } of assignments) {
    const [seat, student] = [seats.get(seatId), students.get(studentId)];
    // An unknown seat or student drops out of placement, seated and pairs, while the returned
    // assignments still list it.
    if (!seat || !student) continue;
    placement.set(studentId, seat);
    bySeat.set(seat, { student, seat, locked });
  }
  // The order comes from the room, not from the assignments; an empty seat gives an empty list,
  // which flatMap removes.
  const seated = seatsInOrder(input.layout).flatMap((seat) => bySeat.get(seat) ?? []);
  const pairs: [Seated, Seated][] = [];
  for (const one of seated) {
    for (const beside of surroundings(input.layout).get(one.seat)?.laterMates ?? []) {
      const other = bySeat.get(beside);
      // A desk mate's seat that nobody has taken makes no pair.
      if (other) pairs.push([one, other]);
    }
  }
  return { assignments, placement, seated, pairs };
}
