import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { addCalendarDays } from '#core/time/school-dates.ts';
import { markableStatuses } from './model/attendance-status.ts';

/** Roll calls as they travel. A roll belongs to a class, a day and a session. */

export const LONGEST_SESSION_NAME = 100;
export const LONGEST_ATTENDANCE_NOTE = 500;
const MOST_MARKS = 2_000;
const LONGEST_HEALTH_RANGE = 366;

const day = z.iso.date({ abort: true }); // only days can be compared
const sessionKey = trimmedText(LONGEST_SESSION_NAME);

export const rollQuery = z.object({ date: day, sessionKey });
export const dayQuery = z.object({ date: day });
export const healthQuery = z
  .object({ startDate: day, endDate: day })
  .check(
    z.refine(
      ({ startDate, endDate }) => startDate <= endDate && endDate < addCalendarDays(startDate, LONGEST_HEALTH_RANGE),
    ),
  );

const mark = z.object({
  studentId: z.uuid(),
  status: z.enum(markableStatuses),
  /** 0 for a student who has no record in this session yet. */
  expectedVersion: z.int().check(z.minimum(0)),
  note: z.nullish(trimmedText(LONGEST_ATTENDANCE_NOTE, 0)),
});

export const attendanceBatch = z.object({
  classId: z.uuid(),
  date: day,
  sessionKey,
  rows: z.array(mark).check(
    z.minLength(1),
    z.maxLength(MOST_MARKS),
    z.refine((rows) => new Set(rows.map(({ studentId }) => studentId.toLowerCase())).size === rows.length),
  ),
});

export type AttendanceBatch = z.output<typeof attendanceBatch>;
export type AttendanceBatchInput = z.input<typeof attendanceBatch>;
export type AttendanceMarkInput = AttendanceBatchInput['rows'][number];
