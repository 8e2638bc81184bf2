import { readCount, readNumber } from '#core/request/read-number.ts';
import { textOf } from '#core/request/text-of.ts';
import { readExceptionStatus } from './attendance-exceptions.ts';
import { isDayText } from './attendance-health.ts';
import { type EnrollmentStatus, readEnrollmentStatus } from './attendance-row.ts';
import type { ExceptionCounts, ExceptionStatus } from './attendance-status.ts';

/** How much a student needs attention after the rolls of the last days. */
export interface AttentionEntry extends ExceptionCounts {
  studentId: string;
  fullName: string;
  enrollmentStatus: EnrollmentStatus | null;
  anomalyIndex: number;
  /** How many rolls were called in these days. */
  sessionCount: number;
  exceptionCount: number;
}

/** One of the marks behind it. */
export interface AttentionDetailRecord {
  attendanceDate: string;
  sessionKey: string;
  status: ExceptionStatus;
  note: string;
  recordId: string;
  version: number;
}

export function readAttentionEntry(row: Record<string, unknown>): AttentionEntry | null {
  const studentId = textOf(row.studentId ?? row.student_id);
  const fullName = textOf(row.fullName ?? row.full_name);
  const anomalyIndex = readNumber(row.anomalyIndex ?? row.anomaly_index);
  if (!studentId || !fullName || anomalyIndex === undefined) return null;
  return {
    studentId,
    fullName,
    enrollmentStatus: readEnrollmentStatus(row.enrollmentStatus ?? row.enrollment_status),
    anomalyIndex: Math.max(0, anomalyIndex),
    sessionCount: readCount(row.sessionCount ?? row.session_count),
    exceptionCount: readCount(row.exceptionCount ?? row.exception_count),
    lateCount: readCount(row.lateCount ?? row.late_count),
    leaveCount: readCount(row.leaveCount ?? row.leave_count),
    absentCount: readCount(row.absentCount ?? row.absent_count),
  };
}

export function readAttentionRecord(row: Record<string, unknown>): AttentionDetailRecord | null {
  const attendanceDate = row.attendanceDate ?? row.attendance_date;
  const sessionKey = textOf(row.sessionKey ?? row.session_key).trim();
  const status = readExceptionStatus(row.status);
  if (!isDayText(attendanceDate) || !sessionKey || !status) return null;
  return {
    attendanceDate,
    sessionKey,
    status,
    note: textOf(row.note),
    recordId: textOf(row.recordId ?? row.record_id),
    version: readCount(row.version),
  };
}

/** Those to show: whoever is not at school anyway needs no attention for being missing. */
export const needsAttention = ({ exceptionCount, enrollmentStatus }: AttentionEntry, hideLongLeave: boolean): boolean =>
  exceptionCount > 0 && enrollmentStatus !== 'SUSPENDED' && !(hideLongLeave && enrollmentStatus === 'LONG_LEAVE');
