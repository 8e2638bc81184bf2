import { type EnrollmentStatus, isAway, sortAttendanceRowsByEnrollment } from './attendance-row.ts';
import {
  type AttendanceStatus,
  attendanceStatusLabels,
  type ExceptionStatus,
  exceptionStatuses,
} from './attendance-status.ts';

export interface AttendanceExceptionGroup<Row> {
  status: ExceptionStatus;
  label: string;
  rows: Row[];
}

/**
 * One group for each exception, in the given order. Students on long leave or suspended stand first in their group, and
 * groups that hold any stand before the others.
 */
export function groupAttendanceExceptions<
  Row extends { status: AttendanceStatus; enrollmentStatus: EnrollmentStatus | null },
>(rows: readonly Row[], order: readonly ExceptionStatus[] = exceptionStatuses): AttendanceExceptionGroup<Row>[] {
  const groups = order.map((status) => ({
    status,
    label: attendanceStatusLabels[status],
    rows: sortAttendanceRowsByEnrollment(rows.filter((row) => row.status === status)),
  }));
  return groups.sort((a, b) => Number(b.rows.some(isAway)) - Number(a.rows.some(isAway)));
}
