import { and, between, eq, ne } from 'drizzle-orm';
import type { AttendanceDayStatus } from '#roster/contract/roster-overview.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type MarkableStatus, markableStatuses } from '../model/attendance-status.ts';
import { attendanceRecords } from './tables.ts';

const GRAVITY: Record<AttendanceDayStatus, number> = { NO_RECORD: 0, PRESENT: 1, LATE: 2, LEAVE: 3, ABSENT: 4 };

export const graver = (a: AttendanceDayStatus = 'NO_RECORD', b: AttendanceDayStatus) =>
  GRAVITY[a] > GRAVITY[b] ? a : b;

/**
 * How a student came to school from one day to another: each day counts once, by its gravest mark. null without any. The
 * rolls of clubs say nothing of that; those of a class that the student has left since do.
 */
export async function countStudentDays(db: Db, studentId: string, from: string, to: string) {
  const marks = await db
    .selectDistinct({ date: attendanceRecords.date, status: attendanceRecords.status })
    .from(attendanceRecords)
    .innerJoin(classes, and(eq(classes.id, attendanceRecords.classId), eq(classes.type, 'CLASS')))
    .where(
      and(
        eq(attendanceRecords.studentId, studentId),
        between(attendanceRecords.date, from, to),
        ne(attendanceRecords.status, 'VOID'),
      ),
    );
  if (marks.length === 0) return null;
  const days = new Map<string, AttendanceDayStatus>();
  for (const { date, status } of marks) days.set(date, graver(days.get(date), status as MarkableStatus));
  const found = [...days.values()];
  return Object.fromEntries(markableStatuses.map((status) => [status, found.filter((day) => day === status).length]));
}
