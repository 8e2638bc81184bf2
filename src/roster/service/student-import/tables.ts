/*
 * Declares the tables behind a student import: `importTasks` has a line for a whole import,
 * `importRows` one for a single received row, tied to its task by `taskId`.
 */
import { integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now } from '#service/columns.ts';
import type { ReceivedRow } from '../../contract/student-import.ts';

export const importTasks = pgTable('import_tasks', {
  id: id(),
  classId: uuid('class_id').notNull(),
  userId: integer('user_id').notNull(),
  templateVersion: text('template_version').notNull(),
  sourceFingerprint: text('source_fingerprint').notNull(),
  /** Of the precheck's summary. */
  overwrittenFields: integer('overwritten_fields'),
  transferPolicy: text('transfer_policy', { enum: ['KEEP', 'TRANSFER'] }),
  createdAt: now('created_at'),
  committedAt: instant('committed_at'),
});

/**
 * Task and position form the key together, so one task can't hold two rows at the same position.
 * `errorCodes` is an empty list rather than null by default, which lets `errorFile` filter on its
 * length.
 */
export const importRows = pgTable(
  'import_rows',
  {
    taskId: uuid('task_id').notNull(),
    position: integer('position').notNull(),
    content: jsonb('content').$type<ReceivedRow>().notNull(),
    action: text('action', { enum: ['CREATED', 'UPDATED', 'SKIPPED', 'FAILED'] }).notNull(),
    errorCodes: text('error_codes').array().notNull().default([]),
    fileArchivedAt: instant('file_archived_at'),
  },
  (row) => [primaryKey({ columns: [row.taskId, row.position] })],
);
