/*
 * Finds where a student sits in a plan and describes that place for display, then repeats this for
 * the plan in use and every snapshot. `studentSeatHistory` first looks the student up in the class
 * and builds one map of names, and `seatPlacementOf` does the work for each plan with that plan's
 * own layout. A missing seat gives a null placement, while a missing student gives no history at
 * all.
 */
import { deskMatesByStudent } from './candidate-comparison.ts';
import { compareCollated, describeSeatPosition } from './seat-geometry.ts';
import { seatLabelOf } from './seat-grid.ts';
import type { SeatSnapshot } from './seat-snapshots.ts';
import type { Seated, SeatingStudent, SeatLayout } from './solver-records.ts';

type Person = Pick<SeatingStudent, 'id' | 'displayName'>;

/** Where one student sits in one plan. */
export interface SeatPlacement {
  seatId: string;
  row: number;
  column: number;
  seatLabel: string;
  positionDescription: string;
  /**
   * Ordered by displayed name, then by id, so that two mates of the same name keep a fixed order.
   */
  deskMates: { studentId: string; displayName: string }[];
}

export interface StudentSeatHistory {
  student: Person;
  currentPlacement: SeatPlacement | null;
  /** Newest first. */
  savedRounds: { id: string; name: string; createdAt: string; placement: SeatPlacement | null }[];
}

export function seatPlacementOf(
  studentId: string,
  layout: SeatLayout,
  assignments: readonly Seated[],
  nameById: ReadonlyMap<string, string>,
): SeatPlacement | null {
  const seatId = assignments.find((one) => one.studentId === studentId)?.seatId;
  // A student without an assignment leaves `seatId` undefined, which matches no seat. An
  // assignment to a seat that this layout lacks ends in the same null.
  const seat = layout.seats.find((one) => one.seatId === seatId);
  if (!seat) return null;
  const mates = deskMatesByStudent(assignments, layout).get(studentId) ?? [];
  return {
    seatId: seat.seatId,
    row: seat.row,
    column: seat.column,
    seatLabel: seatLabelOf(seat),
    positionDescription: describeSeatPosition(seat, layout),
    deskMates: mates
      .map((id) => ({ studentId: id, displayName: nameById.get(id) ?? `名册外学生（${id}）` }))
      .sort((a, b) => compareCollated(a.displayName, b.displayName) || compareCollated(a.studentId, b.studentId)),
  };
}

/** Null for somebody who is not in the class. */
export function studentSeatHistory(
  studentId: string,
  students: readonly Person[],
  current: { layout: SeatLayout; assignments: readonly Seated[] } | null,
  snapshots: readonly SeatSnapshot[],
): StudentSeatHistory | null {
  const student = students.find(({ id }) => id === studentId);
  if (!student) return null;
  // Names come from the present class list, also for old rounds. A former desk mate who is no
  // longer on it is shown by the fallback label with the id.
  const nameById = new Map(students.map(({ id, displayName }) => [id, displayName]));
  const placementIn = (layout: SeatLayout, assignments: readonly Seated[]) =>
    seatPlacementOf(studentId, layout, assignments, nameById);
  // The snapshots are copied before sorting because `sort` works in place and the list belongs to
  // the caller.
  return {
    student: { id: student.id, displayName: student.displayName },
    currentPlacement: current && placementIn(current.layout, current.assignments),
    savedRounds: [...snapshots]
      .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt) || compareCollated(a.id, b.id))
      .map(({ id, name, createdAt, record: { plan } }) => {
        return { id, name, createdAt, placement: placementIn(plan.layout, plan.generation.assignments) };
      }),
  };
}
