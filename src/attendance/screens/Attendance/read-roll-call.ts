/*
 * Fetches the class context and the roll side by side and prepares the rows for marking. A roll
 * already saved only has its baseline reset; an unsaved one gets default statuses and, in
 * 'PREVIOUS' mode, those of the session before.
 */
import { getClassSpaceContext } from '#roster/client/class-context.ts';
import { attendanceFailure } from '../../client/attendance-request.ts';
import { fetchAttendanceSession } from '../../client/attendance-session.ts';
import {
  type AttendanceRow,
  applyDefaultAttendanceStatus,
  applyPreviousSessionStatuses,
  resetAttendanceBaseline,
} from '../../model/attendance-row.ts';
import { previousAttendanceSession } from '../../model/attendance-sessions.ts';
import type { AttendanceDefaultMode } from '../../model/default-modes.ts';

export interface RollAddress {
  classId: string;
  date: string;
  sessionKey: string;
  defaultMode: AttendanceDefaultMode;
}

/** The roll with which the marking begins, and whether the teacher may mark. */
export async function readRollCall({ classId, date, sessionKey, defaultMode }: RollAddress, signal: AbortSignal) {
  // Failures stand on the page; the quiet reads in between show none at all.
  const [space, roll] = await Promise.allSettled([
    getClassSpaceContext(classId, signal, () => {}),
    fetchAttendanceSession(classId, date, sessionKey, signal),
  ]);
  // Undefined means the rights could not be read, which is not a refusal. A known refusal is
  // thrown first, then the roll's failure, then that of the context.
  const allowed = space.status === 'fulfilled' ? space.value.space.authorization.allowedActions : undefined;
  if (allowed && !allowed.includes('ATTENDANCE_VIEW')) {
    throw attendanceFailure('当前工作身份没有查看该班级考勤的权限。', 403, 'ATTENDANCE_FORBIDDEN');
  }
  if (roll.status === 'rejected') throw roll.reason;
  if (space.status === 'rejected') throw space.reason;

  const canManage = allowed?.includes('ATTENDANCE_MANAGE') ?? false;
  // A single record id marks the whole roll as saved, so no defaults are laid over it.
  if (roll.value.some(({ recordId }) => recordId)) return { canManage, rows: resetAttendanceBaseline(roll.value) };
  const previous = defaultMode === 'PREVIOUS' && previousAttendanceSession(sessionKey);
  // If this read fails, the whole roll fails with it.
  const previousRows = previous ? await fetchAttendanceSession(classId, date, previous, signal) : [];
  const rows: AttendanceRow[] = applyPreviousSessionStatuses(applyDefaultAttendanceStatus(roll.value), previousRows);
  return { canManage, rows };
}
