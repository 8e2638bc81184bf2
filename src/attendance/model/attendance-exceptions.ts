import { readCount } from '#core/request/read-number.ts';
import { textOf } from '#core/request/text-of.ts';
import {
  type EnrollmentStatus,
  isAway,
  readEnrollmentStatus,
  sortAttendanceRowsByEnrollment,
} from './attendance-row.ts';
import {
  type AttendanceStatus,
  attendanceStatusLabels,
  type ExceptionStatus,
  exceptionStatuses,
} from './attendance-status.ts';

/** One late, leave or absent mark of a day. */
export interface AttendanceException {
  studentId: string;
  fullName: string;
  status: ExceptionStatus;
  enrollmentStatus: EnrollmentStatus | null;
  note: string;
  /** As "morning"; empty when the service names none. */
  sessionKey: string;
  recordId: string;
  version: number;
}

export const readExceptionStatus = (value: unknown): ExceptionStatus | undefined =>
  exceptionStatuses.find((known) => known === textOf(value).toUpperCase());

/** Null for a row that is no exception, or nobody's. */
export function readException(row: Record<string, unknown>): AttendanceException | null {
  const status = readExceptionStatus(row.status);
  const [studentId, fullName, note] = [textOf(row.studentId), textOf(row.fullName), textOf(row.note)];
  if (!status || !studentId || !fullName) return null;
  return {
    studentId,
    fullName,
    status,
    enrollmentStatus: readEnrollmentStatus(row.enrollmentStatus ?? row.enrollment_status) ?? enrollmentInNote(note),
    note,
    sessionKey: textOf(row.sessionKey),
    recordId: textOf(row.recordId),
    version: readCount(row.version),
  };
}

/** Older rows tell it only there. */
function enrollmentInNote(note: string): EnrollmentStatus | null {
  if (note.includes('长期请假')) return 'LONG_LEAVE';
  return note.includes('休学') ? 'SUSPENDED' : null;
}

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
