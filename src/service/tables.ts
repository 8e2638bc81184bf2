import { bigint, integer, jsonb, pgTable, pgView, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now } from './columns.ts';

const number = () => bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity();

export const idempotencyKeys = pgTable('idempotency_keys', {
  id: text('id').primaryKey(),
  bodyHash: text('body_hash').notNull(),
  answer: text('answer'),
  createdAt: now('created_at'),
});

export const grants = pgTable('grants', {
  id: id(),
  kind: text('kind').notNull(),
  tokenHash: text('token_hash').notNull(),
  userId: integer('user_id'),
  target: text('target').notNull(),
  data: jsonb('data'),
  createdAt: now('created_at'),
  expiresAt: instant('expires_at').notNull(),
  usedAt: instant('used_at'),
});

export const documents = pgTable('documents', {
  id: id(),
  accountId: uuid('account_id').notNull(),
  kind: text('kind').notNull(),
  scopeId: text('scope_id').notNull(),
  version: integer('version').notNull(),
  body: jsonb('body').notNull(),
  updatedAt: now('updated_at'),
  updatedBy: integer('updated_by').notNull(),
});

export const fileObjects = pgTable('file_objects', {
  id: uuid('id').primaryKey(),
  accountId: uuid('account_id'),
  ownerUserId: integer('owner_user_id'),
  kind: text('kind').notNull(),
  name: text('name').notNull(),
  mime: text('mime').notNull(),
  size: bigint('size', { mode: 'number' }).notNull(),
  sha256: text('sha256').notNull(),
  createdAt: now('created_at'),
  expiresAt: instant('expires_at'),
});

export const deletedFiles = pgTable('deleted_files', { id: uuid('id').primaryKey() });

export const auditEvents = pgTable('audit_events', {
  id: number(),
  at: now('at'),
  accountId: uuid('account_id'),
  userId: integer('user_id'),
  action: text('action').notNull(),
  target: text('target').notNull(),
  reason: text('reason'),
  details: jsonb('details'),
});

export const jobs = pgTable('jobs', {
  key: text('key').primaryKey(),
  kind: text('kind').notNull(),
  payload: jsonb('payload'),
  runAt: instant('run_at').notNull(),
  tries: integer('tries').notNull().default(0),
});

export const outbox = pgTable('outbox', {
  id: number(),
  at: now('at'),
  channel: text('channel').notNull(),
  recipient: text('recipient').notNull(),
  text: text('text').notNull(),
});

/** Who reaches a class today, and as what; one user may have several rows. The classes' area makes this view. */
export const classAccess = pgView('class_access', {
  classId: uuid('class_id').notNull(),
  className: text('class_name').notNull(),
  accountId: uuid('account_id').notNull(),
  userId: integer('user_id').notNull(),
  role: text('role', {
    enum: ['HOMEROOM', 'ORG_ADMIN', 'SUBJECT', 'ASSISTANT', 'UNIT_READ', 'UNIT_MANAGE'],
  }).notNull(),
  subjectId: uuid('subject_id'),
  source: text('source', {
    enum: ['CLASS_STAFF', 'ORGANIZATION_MEMBER', 'TEACHING_ASSIGNMENT', 'ORGANIZATION_UNIT_AUTHORIZATION'],
  }).notNull(),
  /** The row that gives the role; a grant for a unit gives it in several classes. */
  sourceId: uuid('source_id').notNull(),
  /** Another account from which an invited colleague reaches the class. */
  joinedAccountId: uuid('joined_account_id'),
}).existing();

/** Who may look after a department, a grade or a subject now. The school's area makes this view. */
export const unitAccess = pgView('unit_access', {
  sourceId: uuid('source_id').notNull(),
  accountId: uuid('account_id').notNull(),
  userId: integer('user_id').notNull(),
  access: text('access', { enum: ['READ', 'MANAGE'] }).notNull(),
  unitId: uuid('unit_id').notNull(),
  unitName: text('unit_name').notNull(),
}).existing();
