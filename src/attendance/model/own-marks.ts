import { type AttendancePatch, type AttendanceRow, isAway, isClosed, updateAttendanceRow } from './attendance-row.ts';

/** What became of a teacher's own marks in a roll that somebody else has saved meanwhile. */
export interface OwnMarks {
  /** The rows that she has still to save. */
  rows: AttendanceRow[];
  /** Whom both have marked: what is stored stands. */
  yielded: string[];
  /** Who can't be marked any more. */
  closed: string[];
}

/**
 * Lays over the roll as it is `now` what a teacher has set by hand since it `began`: nothing that it began with, nor what
 * she set for all students at once, or whoever was found absent would be present again.
 */
export function keepOwnMarks(
  began: readonly AttendanceRow[],
  own: readonly AttendanceRow[],
  now: readonly AttendanceRow[],
): OwnMarks {
  const kept: OwnMarks = { rows: [], yielded: [], closed: [] };
  const rowsOf = (rows: readonly AttendanceRow[]) => new Map(rows.map((row) => [row.studentId, row]));
  const [before, after] = [rowsOf(began), rowsOf(now)];
  for (const { studentId, fullName, byHand = {} } of own) {
    const [first, stored] = [before.get(studentId), after.get(studentId)];
    if (!first) continue;
    const changed = (Object.keys(byHand) as (keyof AttendancePatch)[]).filter(
      (field) => byHand[field] !== first[field],
    );
    if (changed.length === 0) continue;
    if (!stored || isClosed(stored)) kept.closed.push(fullName);
    else if (changed.some((field) => stored[field] !== byHand[field] && isSetIn(stored, first, field)))
      kept.yielded.push(fullName);
    else {
      const row = updateAttendanceRow(stored, byHand);
      if (row.dirty) kept.rows.push({ ...row, byHand });
    }
  }
  return kept;
}

/** Whether somebody has marked the student so: a roll that nobody had called stores all others whom it expects as present. */
const isSetIn = (stored: AttendanceRow, first: AttendanceRow, field: keyof AttendancePatch) =>
  stored[field] !== first[field] &&
  !(field === 'status' && first.recordId === null && stored.status === 'PRESENT' && !isAway(first));
