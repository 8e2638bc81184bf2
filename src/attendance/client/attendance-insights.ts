import { DEMO_CLASS_ID } from '#core/demo-class.ts';
import { isDemoData } from '#core/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/text-of.ts';
import { createDataClient } from '#core/transport.ts';

const EXCEPTIONS = ['LATE', 'LEAVE', 'ABSENT'] as const;
const ENROLLMENTS = ['ATTENDING', 'LONG_LEAVE', 'SUSPENDED'] as const;

/** One late, leave or absent mark of a day. */
export interface AttendanceException {
  studentId: string;
  fullName: string;
  status: (typeof EXCEPTIONS)[number];
  enrollmentStatus: (typeof ENROLLMENTS)[number] | null;
  note: string;
  /** As "morning"; empty when the service names none. */
  sessionKey: string;
  recordId: string;
  version: number;
}

const request = createDataClient('考勤趋势服务暂时不可用');

export async function fetchAttendanceExceptions(
  classId: string,
  date: string,
  signal?: AbortSignal,
): Promise<AttendanceException[]> {
  if (isDemoData() && classId === DEMO_CLASS_ID) {
    return (await import('#core/demo-data.ts')).demoAttendanceExceptions(date).flatMap(readException);
  }
  const query = new URLSearchParams({ date });
  const path = `/api/kelvo/v1/daily-work/classes/${encodeURIComponent(classId)}/attendance-exceptions?${query}`;
  const rows = await request(path, { signal });
  if (!Array.isArray(rows)) throw new Error('考勤异常情况数据格式无效。');
  return rows.flatMap(readException);
}

/** The row as a list of one, or of none when it says nothing about a student. */
function readException(row: unknown): AttendanceException[] {
  if (!isRecord(row)) return [];
  const status = EXCEPTIONS.find((known) => known === textOf(row.status).toUpperCase());
  const [studentId, fullName, note] = [textOf(row.studentId), textOf(row.fullName), textOf(row.note)];
  if (!status || !studentId || !fullName) return [];
  const version = Number(row.version);
  return [
    {
      studentId,
      fullName,
      status,
      enrollmentStatus: enrollmentOf(row.enrollmentStatus ?? row.enrollment_status, note),
      note,
      sessionKey: textOf(row.sessionKey),
      recordId: textOf(row.recordId),
      version: Number.isSafeInteger(version) && version >= 0 ? version : 0,
    },
  ];
}

/** Older rows tell it only in their note. */
function enrollmentOf(value: unknown, note: string): AttendanceException['enrollmentStatus'] {
  const known = ENROLLMENTS.find((status) => status === textOf(value).toUpperCase());
  if (known) return known;
  if (note.includes('长期请假')) return 'LONG_LEAVE';
  return note.includes('休学') ? 'SUSPENDED' : null;
}
