import { integer, pgTable, text, timestamp, uuid } from 'drizzle-orm/pg-core';

const instant = (name: string) => timestamp(name, { withTimezone: true });

export const reminders = pgTable('display_reminders', {
  id: uuid('id').primaryKey().defaultRandom(),
  classId: uuid('class_id').notNull(),
  createdBy: integer('created_by').notNull(),
  content: text('content').notNull(),
  createdAt: instant('created_at').notNull().defaultNow(),
  scheduledAt: instant('scheduled_at'),
  expiresAt: instant('expires_at').notNull(),
  retiredAt: instant('retired_at'),
  version: integer('version').notNull().default(1),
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
