import { DEMO_CLASS_ID } from '#core/demo-class.ts';
import { isDemoData } from '#core/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/transport.ts';
import { type AttendanceStatus, attendanceStatuses } from '../model/attendance-status.ts';

/** One student at one roll call. */
export interface AttendanceRow {
  studentId: string;
  fullName: string;
  status: AttendanceStatus;
}

const request = createDataClient('考勤服务暂时不可用');

function readRow(row: unknown): AttendanceRow[] {
  const { studentId, fullName, status } = isRecord(row) ? row : {};
  if (typeof studentId !== 'string' || !studentId || typeof fullName !== 'string' || !fullName) return [];
  return [{ studentId, fullName, status: attendanceStatuses.find((known) => known === status) ?? 'UNKNOWN' }];
}

/** The roll of a class on a day; `sessionKey` as "morning". */
export async function fetchAttendanceSession(
  classId: string,
  date: string,
  sessionKey: string,
  signal?: AbortSignal,
): Promise<AttendanceRow[]> {
  if (isDemoData() && classId === DEMO_CLASS_ID) {
    return (await import('#core/demo-data.ts')).demoAttendanceRoster(classId, date);
  }
  const query = new URLSearchParams({ date, sessionKey });
  const path = `/api/kelvo/v1/daily-work/classes/${encodeURIComponent(classId)}/attendance?${query}`;
  const rows = await request(path, { signal });
  if (!Array.isArray(rows)) throw new Error('考勤数据格式无效。');
  return rows.flatMap(readRow);
}
