/*
 * Reads the roll of a class for one session, saves its marks and voids single records. Requests go
 * through `attendanceRequest`, which turns failures into words for the teacher and refuses writes
 * by guests. Only reading has an answer for the demo class.
 */
import { isDemoClass } from '#core/guest/demo-class.ts';
import { isRecord } from '#core/is-record.ts';
import type { AttendanceBatchInput } from '../contract.ts';
import { normalizeAttendanceRow, type RollRow } from '../model/attendance-row.ts';
import { attendanceFailure, attendanceRequest } from './attendance-request.ts';

/** The roll of a class on a day; `sessionKey` as "morning". */
export async function fetchAttendanceSession(
  classId: string,
  date: string,
  sessionKey: string,
  signal?: AbortSignal,
): Promise<RollRow[]> {
  if (isDemoClass(classId)) {
    return (await import('#core/guest/demo-data.ts')).demoAttendanceRoster(classId, date);
  }
  const query = new URLSearchParams({ date, sessionKey });
  const rows = await attendanceRequest(`classes/${encodeURIComponent(classId)}/attendance?${query}`, { signal });
  if (!Array.isArray(rows)) throw attendanceFailure('考勤数据格式无效。');
  // Rows that `normalizeAttendanceRow` can't use come back as null and are left out; the rest of
  // the roll still loads.
  return rows.map(normalizeAttendanceRow).filter((row) => row !== null);
}

/** Saves the marks of one session, all or none. Answers how many were taken, if the service says so. */
export async function submitAttendanceBatch(
  { classId, date, sessionKey, rows }: AttendanceBatchInput,
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<{ count?: number } | undefined> {
  if (rows.length === 0) return undefined;
  const answer = await attendanceRequest('attendance:batch', {
    method: 'POST',
    headers: { 'Idempotency-Key': idempotencyKey },
    body: JSON.stringify({ classId, date, sessionKey, rows }),
    signal,
  });
  // An empty object means saved without a usable count, as for `{ count: '3' }`; undefined is kept
  // for a roll with no rows, where nothing was sent.
  return isRecord(answer) && typeof answer.count === 'number' ? { count: answer.count } : {};
}

/**
 * Resolves only if the answer carried `data`, since `attendanceRequest` throws without it.
 */
export async function voidAttendanceRecord(
  recordId: string,
  expectedVersion: number,
  reason: string,
  idempotencyKey: string,
  signal?: AbortSignal,
): Promise<void> {
  await attendanceRequest(`attendance/${encodeURIComponent(recordId)}/void`, {
    method: 'POST',
    headers: { 'Idempotency-Key': idempotencyKey },
    body: JSON.stringify({ expectedVersion, reason: reason.trim() }),
    signal,
  });
}
