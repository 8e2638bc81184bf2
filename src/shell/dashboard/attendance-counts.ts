import { type AttendanceStatus, countAttendanceStatuses } from '#attendance/model/attendance-status.ts';

export interface AttendanceCounts {
  unrecorded: number;
  present: number;
  counted: number;
  abnormal: number;
}

/** Whoever came late is present and yet worth a look. */
export function attendanceCounts(rows: readonly { status: AttendanceStatus }[]): AttendanceCounts {
  const { UNKNOWN, PRESENT, LATE, LEAVE, ABSENT, VOID } = countAttendanceStatuses(rows);
  return {
    unrecorded: UNKNOWN,
    present: PRESENT + LATE,
    counted: rows.length - VOID,
    abnormal: LATE + LEAVE + ABSENT,
  };
}
