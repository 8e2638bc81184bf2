/*
 * Defines the storage of follow-ups: the task itself, the students it is about, and the events
 * that happened to it. Links and events refer to the task by its id. The task row holds the
 * present state, the events hold how it got there.
 */
import { bigint, boolean, date, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

/**
 * The reminded column moves from null to DUE to OVERDUE, or straight to OVERDUE, and
 * remindOfFollowups selects by it so that each stage is told once.
 */
export const followups = pgTable('followups', {
  id: id(),
  classId: uuid('class_id').notNull(),
  createdBy: integer('created_by').notNull(),
  description: text('description').notNull(),
  tag: text('tag'),
  dueDate: date('due_date'),
  isShared: boolean('is_shared').notNull(),
  status: text('status', { enum: ['IN_PROGRESS', 'DONE'] })
    .notNull()
    .default('IN_PROGRESS'),
  reminded: text('reminded', { enum: ['DUE', 'OVERDUE'] }),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
  closedAt: instant('closed_at'),
});

/**
 * The lowest position decides which student a reminder names; the others are only counted.
 */
export const followupStudents = pgTable('followup_students', {
  followupId: uuid('followup_id').notNull(),
  studentId: uuid('student_id').notNull(),
  /** The teacher's order. */
  position: integer('position').notNull(),
  /** What was noted before concerns only those who were linked by then. */
  linkedAt: now('linked_at'),
});

/**
 * Binds TypeScript only: the column itself is plain text.
 */
export type EventType =
  | 'CREATED'
  | 'NOTE'
  | 'COMPLETED'
  | 'REOPENED'
  | 'MEMBERS_UPDATED'
  | 'REMINDED'
  | 'OVERDUE_REMINDER'
  | 'REMINDER_INVALIDATED';

/**
 * Which field is filled depends on the event type: the samples put a note on NOTE and a summary on
 * COMPLETED.
 */
export interface EventPayload {
  summary?: string;
  note?: string;
  reason?: string;
  /** Students by their ids: a name goes with its student. */
  added?: string[];
  removed?: string[];
}

/**
 * Reminder events leave actorId null, since no user caused them.
 */
export const followupEvents = pgTable('followup_events', {
  id: bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  followupId: uuid('followup_id').notNull(),
  type: text('type').$type<EventType>().notNull(),
  actorId: integer('actor_id'),
  payload: jsonb('payload').$type<EventPayload>(),
  createdAt: now('created_at'),
});
