import * as z from 'zod/mini';
import { countOr0, fieldBy, filledText, textOrEmpty, wordOf } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { readNumber } from '#core/request/read-number.ts';
import { isDayText } from '../model/attendance-health.ts';
import { type EnrollmentStatus, readEnrollmentStatus } from '../model/attendance-row.ts';
import { exceptionStatuses } from '../model/attendance-status.ts';

// What the service has worked out of the rolls of a class.

const day = z.string().check(z.refine(isDayText));
const numberFrom0 = z.pipe(
  fieldBy(readNumber),
  z.pipe(
    z.number(),
    z.transform((number) => Math.max(0, number)),
  ),
);
const exceptionStatus = wordOf(exceptionStatuses);
const counts = { lateCount: countOr0, leaveCount: countOr0, absentCount: countOr0 };

/** How well a class came to school on each day, all sessions together. */
export const attendanceHealth = listOf(
  rowOf({
    date: day,
    /** Students who were expected at school. */
    expectedCount: countOr0,
    ...counts,
    /** The exceptions by their weight, for each student expected. */
    healthIndex: numberFrom0,
    /** 0 to 100, the best. */
    healthScore: z.pipe(
      numberFrom0,
      z.transform((score) => Math.min(100, Math.round(score))),
    ),
  }),
);

/** Older rows tell it only there. */
function enrollmentInNote(note: string): EnrollmentStatus | null {
  if (note.includes('长期请假')) return 'LONG_LEAVE';
  return note.includes('休学') ? 'SUSPENDED' : null;
}

/** The late, leave and absent marks of a day. */
export const attendanceExceptions = listOf(
  z.pipe(
    rowOf({
      studentId: filledText,
      fullName: filledText,
      status: exceptionStatus,
      enrollmentStatus: fieldBy(readEnrollmentStatus),
      note: textOrEmpty,
      /** As "morning"; empty when the service names none. */
      sessionKey: textOrEmpty,
      recordId: textOrEmpty,
      version: countOr0,
    }),
    z.transform((row) => ({ ...row, enrollmentStatus: row.enrollmentStatus ?? enrollmentInNote(row.note) })),
  ),
);

/** How much each student needs attention after the rolls of the last days. */
export const attentionRanking = listOf(
  rowOf({
    studentId: filledText,
    fullName: filledText,
    enrollmentStatus: fieldBy(readEnrollmentStatus),
    anomalyIndex: numberFrom0,
    /** How many rolls were called in these days. */
    sessionCount: countOr0,
    exceptionCount: countOr0,
    ...counts,
  }),
);

/** The marks behind it, of one student. */
export const attentionDetail = listOf(
  rowOf({
    attendanceDate: day,
    sessionKey: z.pipe(textOrEmpty, z.string().check(z.trim(), z.minLength(1))),
    status: exceptionStatus,
    note: textOrEmpty,
    recordId: textOrEmpty,
    version: countOr0,
  }),
);

export type AttendanceHealthDay = z.output<typeof attendanceHealth>[number];
export type AttendanceException = z.output<typeof attendanceExceptions>[number];
export type AttentionEntry = z.output<typeof attentionRanking>[number];
export type AttentionDetailRecord = z.output<typeof attentionDetail>[number];
