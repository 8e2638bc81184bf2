import { isDemoClass } from '#core/guest/demo-class.ts';
import { isRecord } from '#core/is-record.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import {
  type AttendanceException,
  type AttendanceHealthDay,
  attendanceExceptions,
  attendanceHealth,
} from '../contract/insights.ts';

// What the service has worked out of the rolls of a class. Other areas ask here too.

const request = createDataClient('考勤趋势服务暂时不可用');

const demoData = () => import('#core/guest/demo-data.ts');

function ask(classId: string, what: string, query: Record<string, string>, signal?: AbortSignal) {
  return request(`${DAILY_WORK}/classes/${encodeURIComponent(classId)}/${what}?${new URLSearchParams(query)}`, {
    signal,
  });
}

/** The days of the range on which a roll was called. */
export async function fetchAttendanceHealth(
  classId: string,
  startDate: string,
  endDate: string,
  signal?: AbortSignal,
): Promise<AttendanceHealthDay[]> {
  if (isDemoClass(classId)) return (await demoData()).demoAttendanceHealth(startDate, endDate);
  const answer = await ask(classId, 'attendance-health', { startDate, endDate }, signal);
  return readAnswer(attendanceHealth, answer, '考勤趋势数据格式无效。');
}

/** Who was late, on leave or absent on a day, in any session. */
export async function fetchAttendanceExceptions(
  classId: string,
  date: string,
  signal?: AbortSignal,
): Promise<AttendanceException[]> {
  const answer = isDemoClass(classId)
    ? (await demoData()).demoAttendanceExceptions(date)
    : await ask(classId, 'attendance-exceptions', { date }, signal);
  return readAnswer(attendanceExceptions, answer, '考勤异常情况数据格式无效。');
}

/** The sessions of a day that hold records. */
export async function fetchAttendanceSessions(classId: string, date: string, signal?: AbortSignal): Promise<string[]> {
  if (isDemoClass(classId)) return (await demoData()).demoAttendanceSessions(date);
  const answer = await ask(classId, 'attendance-sessions', { date }, signal);
  if (!Array.isArray(answer)) throw new Error('考勤场次数据格式无效。');
  const keys = answer.map((entry) => (isRecord(entry) ? (entry.sessionKey ?? entry.session_key) : entry));
  return [...new Set(keys.map((key) => (typeof key === 'string' ? key.trim() : '')).filter(Boolean))];
}
