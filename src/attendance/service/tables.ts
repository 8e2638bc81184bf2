/*
 * Defines the table of attendance marks, each row tying one student to a class, a date and a
 * session key. VOID stands beside the markable statuses; countStudentDays filters it out before it
 * picks a day's gravest mark.
 */
import { date, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, now, version } from '#service/columns.ts';
import { markableStatuses } from '../model/attendance-status.ts';

export const attendanceRecords = pgTable('attendance_records', {
  id: id(),
  classId: uuid('class_id').notNull(),
  date: date('attendance_date').notNull(),
  sessionKey: text('session_key').notNull(),
  studentId: uuid('student_id').notNull(),
  status: text('status', { enum: [...markableStatuses, 'VOID'] }).notNull(),
  note: text('note'),
  /** As it was when the roll was called. */
  enrollmentStatus: text('enrollment_status', { enum: ['ATTENDING', 'LONG_LEAVE', 'SUSPENDED'] }),
  version: version(),
  recordedBy: integer('recorded_by').notNull(),
  updatedAt: now('updated_at'),
});
