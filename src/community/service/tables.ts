import { bigint, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now } from '#service/columns.ts';
import { reportReasons, resourceCategories } from '../contract/circle-resources.ts';

export const circleResources = pgTable('circle_resources', {
  id: id(),
  circleId: uuid('circle_id').notNull(),
  authorUserId: integer('author_user_id').notNull(),
  title: text('title').notNull(),
  description: text('description').notNull().default(''),
  category: text('category', { enum: resourceCategories }).notNull(),
  status: text('status', {
    enum: ['DRAFT', 'PENDING_REVIEW', 'PUBLISHED', 'REJECTED', 'WITHDRAWN', 'REMOVED'],
  })
    .notNull()
    .default('DRAFT'),
  /** Why it was returned last; it stays until the next submission. */
  moderationReason: text('moderation_reason'),
  createdAt: now('created_at'),
  submittedAt: instant('submitted_at'),
  publishedAt: instant('published_at'),
  /** When it was withdrawn or taken down. */
  closedAt: instant('closed_at'),
});

/** Name and type stand in `file_objects`, under the same id. */
export const circleResourceFiles = pgTable('circle_resource_files', {
  id: uuid('id').primaryKey(),
  resourceId: uuid('resource_id').notNull(),
  /** Kept here with the size, since each list of a circle adds up what its files take. */
  circleId: uuid('circle_id').notNull(),
  size: bigint('size', { mode: 'number' }).notNull(),
  uploadKey: text('upload_key'),
  createdAt: now('created_at'),
});

export const circleResourceReports = pgTable('circle_resource_reports', {
  id: id(),
  resourceId: uuid('resource_id').notNull(),
  reporterUserId: integer('reporter_user_id').notNull(),
  reason: text('reason', { enum: reportReasons }).notNull(),
  description: text('description').notNull().default(''),
  createdAt: now('created_at'),
  resolvedAt: instant('resolved_at'),
  resolvedBy: integer('resolved_by'),
});

export const circleResourceTransfers = pgTable('circle_resource_transfers', {
  id: bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  resourceId: uuid('resource_id').notNull(),
  recipientUserId: integer('recipient_user_id').notNull(),
  outcome: text('outcome', { enum: ['COMPLETED', 'INTERRUPTED', 'FAILED'] }).notNull(),
  at: now('at'),
});
