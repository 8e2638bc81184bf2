import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

export const reminders = pgTable('display_reminders', {
  id: id(),
  classId: uuid('class_id').notNull(),
  createdBy: integer('created_by').notNull(),
  content: text('content').notNull(),
  createdAt: now('created_at'),
  scheduledAt: instant('scheduled_at'),
  expiresAt: instant('expires_at').notNull(),
  retiredAt: instant('retired_at'),
  version: version(),
});

export const recipients = pgTable('display_reminder_recipients', {
  reminderId: uuid('reminder_id').notNull(),
  studentId: uuid('student_id').notNull(),
  /** The teacher's order. */
  position: integer('position').notNull(),
  receivedAt: instant('received_at'),
  replyText: text('reply_text'),
  repliedAt: instant('replied_at'),
  voiceRepliedAt: instant('voice_replied_at'),
  voiceId: uuid('voice_id'),
});
