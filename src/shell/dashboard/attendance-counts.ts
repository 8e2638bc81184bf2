/*
 * Turns the rows of a roll into four figures, after taking out those that isLeftOut rejects.
 */
import { isLeftOut, type RollRow } from '#attendance/model/attendance-row.ts';
import { countAttendanceStatuses, isException, isPresent } from '#attendance/model/attendance-status.ts';

export interface AttendanceCounts {
  unrecorded: number;
  present: number;
  counted: number;
  abnormal: number;
}

/** Whoever came late is present and yet worth a look. */
export function attendanceCounts(roll: readonly Pick<RollRow, 'status' | 'enrollmentStatus'>[]): AttendanceCounts {
  const rows = roll.filter((row) => !isLeftOut(row));
  const { UNKNOWN, VOID } = countAttendanceStatuses(rows);
  // VOID is taken off the total only here: PRESENT, LATE, ABSENT, UNKNOWN and VOID give 5 - 1 = 4
  // counted.
  return {
    unrecorded: UNKNOWN,
    present: rows.filter(({ status }) => isPresent(status)).length,
    counted: rows.length - VOID,
    abnormal: rows.filter(({ status }) => isException(status)).length,
  };
}
