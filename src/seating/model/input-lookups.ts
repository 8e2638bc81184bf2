import { areDeskMates, compareSeatsByGrid } from './seat-geometry.ts';
import {
  constraintStudentIds,
  type SeatingConstraint,
  type SeatingProfileFeatures,
  type SeatingSolverInput,
  type SeatingStudent,
  type SeatLayout,
  type SeatNode,
} from './solver-records.ts';

// What a run asks an input over and over. Inputs never change, so each answer is kept with its record.

/** Who sits where, as far as it is settled. */
export type Placement = ReadonlyMap<string, SeatNode>;

export function keptWith<Subject extends object, Answer>(workOut: (subject: Subject) => Answer) {
  const answers = new WeakMap<Subject, { answer: Answer }>();
  return (subject: Subject): Answer => {
    const known = answers.get(subject) ?? { answer: workOut(subject) };
    answers.set(subject, known);
    return known.answer;
  };
}

export const seatsById = keptWith<SeatLayout, ReadonlyMap<string, SeatNode>>(
  ({ seats }) => new Map(seats.map((seat) => [seat.seatId, seat])),
);

/** Row by row, from the podium. */
export const seatsInOrder = keptWith<SeatLayout, readonly SeatNode[]>(({ seats }) =>
  [...seats].sort(compareSeatsByGrid),
);

/**
 * For each seat those that share its desk, of them those that come after it in the room, and all of its group in their
 * order, itself among them.
 */
export const surroundings = keptWith((layout: SeatLayout) => {
  const seats = seatsInOrder(layout);
  return new Map(
    seats.map((seat, index) => {
      const isMate = (other: SeatNode) => areDeskMates(seat, other, layout);
      const group = seat.groupId ? seats.filter(({ groupId }) => groupId === seat.groupId) : [];
      return [seat, { deskMates: seats.filter(isMate), laterMates: seats.slice(index).filter(isMate), group }];
    }),
  );
});

export const studentsById = keptWith<SeatingSolverInput, ReadonlyMap<string, SeatingStudent>>(
  ({ students }) => new Map(students.map((student) => [student.id, student])),
);

export const selectedStudentIds = keptWith<SeatingSolverInput, ReadonlySet<string>>(
  ({ request }) => new Set(request.studentIds),
);

export const profileByStudent = keptWith<SeatingSolverInput, ReadonlyMap<string, SeatingProfileFeatures>>(
  ({ profileSnapshot }) =>
    new Map(profileSnapshot?.students.map(({ studentId, features }) => [studentId, features] as const)),
);

/** Those whom a rule names and who are seated. */
export const selectedMembers = (input: SeatingSolverInput, constraint: SeatingConstraint): string[] =>
  constraintStudentIds(constraint).filter((id) => selectedStudentIds(input).has(id));

/** Where in this room the students sat before, on a seat in use or not. */
export const previousSeatByStudent = keptWith<SeatingSolverInput, Placement>(({ layout, previousAssignments = [] }) =>
  placementOf(previousAssignments, layout),
);

/** Entries for seats that the room doesn't have are left out. */
export function placementOf(
  assignments: readonly { studentId: string; seatId: string }[],
  layout: SeatLayout,
): Placement {
  const placement = new Map<string, SeatNode>();
  for (const { studentId, seatId } of assignments) {
    const seat = seatsById(layout).get(seatId);
    if (seat) placement.set(studentId, seat);
  }
  return placement;
}
