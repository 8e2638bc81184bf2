import { seatsById, selectedStudentIds } from './input-lookups.ts';
import { compareCollated } from './seat-geometry.ts';
import {
  hardFixedSeats,
  type SeatAssignment,
  type SeatingConflict,
  type SeatingSolverInput,
  type SeatNode,
} from './solver-records.ts';

/** One try at repairing a plan: who may move, and the seats that all others keep. */
export interface RepairStage {
  movableStudentIds: string[];
  fixedSeats: Record<string, string>;
}

const USUAL_STAGES = 12;
const MOST_STAGES = 100;

/**
 * A saved plan as today's room and locks leave it. Whoever sat on a seat that is gone, or locked for another student by
 * now, has none.
 */
export function assignmentsUnderLocks(input: SeatingSolverInput, saved: readonly SeatAssignment[]): SeatAssignment[] {
  const locks = new Map([...hardFixedSeats(input)].reverse()); // the first lock of a student counts
  const lockedSeats = new Set(locks.values());
  const locked = [...locks].map(
    ([studentId, seatId]): SeatAssignment => ({ studentId, seatId, locked: true, source: 'fixed-seat' }),
  );
  const others = saved.filter(
    ({ studentId, seatId }) =>
      !locks.has(studentId) && !lockedSeats.has(seatId) && seatsById(input.layout).get(seatId)?.active,
  );
  return [...locked, ...others.map((one) => ({ ...one, locked: false }))].filter(({ studentId }) =>
    selectedStudentIds(input).has(studentId),
  );
}

/** First those whom the conflicts concern may move, then one more at a time, nearest to the trouble first. */
export function repairStages(
  studentIds: readonly string[],
  assignments: readonly SeatAssignment[],
  seats: readonly SeatNode[],
  conflicts: readonly SeatingConflict[],
  limit = USUAL_STAGES,
): RepairStage[] {
  const byStudent = new Map(assignments.map((one) => [one.studentId, one]));
  const bySeat = new Map(assignments.map((one) => [one.seatId, one]));
  const seatOf = new Map(seats.map((seat) => [seat.seatId, seat]));
  const conflictSeatIds = conflicts.flatMap(({ seatIds }) => seatIds);

  const concerned = new Set([
    ...conflicts.flatMap((conflict) => conflict.studentIds),
    ...conflictSeatIds.flatMap((seatId) => bySeat.get(seatId)?.studentId ?? []),
  ]);
  const isFree = (studentId: string) => !byStudent.get(studentId)?.locked;
  const movable = [...concerned].filter((id) => studentIds.includes(id) && byStudent.has(id) && isFree(id));
  if (movable.length === 0) return [];

  const troubled = conflictSeatIds.flatMap((seatId) => seatOf.get(seatId) ?? []);
  const distanceOf = (studentId: string) => {
    const seat = seatOf.get(byStudent.get(studentId)?.seatId ?? '');
    return seat
      ? Math.min(...troubled.map(({ x, row }) => Math.abs(x - seat.x) + Math.abs(row - seat.row)))
      : Number.POSITIVE_INFINITY;
  };
  const next = studentIds
    .filter((id) => !movable.includes(id) && isFree(id))
    .map((id) => ({ id, distance: distanceOf(id) }))
    .sort((a, b) => (a.distance === b.distance ? compareCollated(a.id, b.id) : a.distance - b.distance));

  const stages = Math.min(Math.max(Math.floor(limit) || 1, 1), MOST_STAGES, next.length + 1);
  return Array.from({ length: stages }, (_, more) => {
    const movableStudentIds = [...movable, ...next.slice(0, more).map(({ id }) => id)];
    const staying = assignments.filter(({ studentId, locked }) => locked || !movableStudentIds.includes(studentId));
    return {
      movableStudentIds,
      fixedSeats: Object.fromEntries(staying.map(({ studentId, seatId }) => [studentId, seatId])),
    };
  });
}
