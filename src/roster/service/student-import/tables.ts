import { integer, jsonb, pgTable, primaryKey, text, timestamp, uuid } from 'drizzle-orm/pg-core';
import type { ReceivedRow } from '../../contract/student-import.ts';

const instant = (name: string) => timestamp(name, { withTimezone: true });

export const importTasks = pgTable('import_tasks', {
  id: uuid('id').primaryKey().defaultRandom(),
  classId: uuid('class_id').notNull(),
  userId: integer('user_id').notNull(),
  templateVersion: text('template_version').notNull(),
  sourceFingerprint: text('source_fingerprint').notNull(),
  transferPolicy: text('transfer_policy', { enum: ['KEEP', 'TRANSFER'] }),
  createdAt: instant('created_at').notNull().defaultNow(),
  committedAt: instant('committed_at'),
});

export const importRows = pgTable(
  'import_rows',
  {
    taskId: uuid('task_id').notNull(),
    position: integer('position').notNull(),
    content: jsonb('content').$type<ReceivedRow>().notNull(),
    action: text('action', { enum: ['CREATED', 'UPDATED', 'SKIPPED', 'FAILED'] }).notNull(),
    errorCodes: text('error_codes').array().notNull().default([]),
  },
  (row) => [primaryKey({ columns: [row.taskId, row.position] })],
);
