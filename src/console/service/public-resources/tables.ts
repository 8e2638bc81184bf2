/*
 * Defines the tables for public resources, their revisions and files, the record of their
 * deliveries, and the topics that group them. A resource row holds the status and two pointers, to
 * the revision being worked on and to the published one, while texts and review state live on the
 * revision. Files hang on a revision and not on the resource, so a new revision needs copies of
 * its own.
 */
import { bigint, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now } from '#service/columns.ts';

/**
 * Guards against lost updates: a writer sends the version it saw, and a successful write raises it
 * by one. After a write has taken 1 to 2, another that still expects 1 is refused. A function, so
 * that both tables get a column builder of their own.
 */
const rowVersion = () => integer('row_version').notNull().default(1);
const status = () =>
  text('status', { enum: ['DRAFT', 'PUBLISHED', 'OFFLINE'] })
    .notNull()
    .default('DRAFT');

/**
 * Both pointers may be null, since a resource is inserted before its first revision exists. They
 * differ while a new draft is being prepared beside the published revision.
 */
export const publicResources = pgTable('public_resources', {
  id: id(),
  slug: text('slug').notNull().generatedAlwaysAs(''),
  status: status(),
  /** The one that is worked on. */
  revisionId: uuid('revision_id'),
  /** The one that the public sees while the status is `PUBLISHED`. */
  publishedRevisionId: uuid('published_revision_id'),
  /** Why it was taken offline last. */
  offlineReason: text('offline_reason').notNull().default(''),
  rowVersion: rowVersion(),
  createdAt: now('created_at'),
});

/**
 * `createdBy` is null for a draft begun by taking the resource offline. `toolTemplateFileId` names
 * the original that the mapping in `toolTemplate` was made for; approval demands that this file
 * still belongs to the revision.
 */
export const publicResourceRevisions = pgTable('public_resource_revisions', {
  id: id(),
  resourceId: uuid('resource_id').notNull(),
  revisionNo: integer('revision_no').notNull().default(1),
  reviewState: text('review_state', { enum: ['DRAFT', 'PENDING_REVIEW', 'REJECTED', 'APPROVED'] })
    .notNull()
    .default('DRAFT'),
  title: text('title').notNull(),
  category: text('category').notNull().default('DAILY_CLASS'),
  schoolStage: text('school_stage').notNull().default('GENERAL'),
  attribution: text('attribution').notNull().default(''),
  summary: text('summary').notNull().default(''),
  fieldSummary: text('field_summary').notNull().default(''),
  usageSteps: text('usage_steps').notNull().default(''),
  sourceNote: text('source_note').notNull().default(''),
  usageLicense: text('usage_license').notNull().default(''),
  changeNote: text('change_note').notNull().default(''),
  toolTemplate: jsonb('tool_template'),
  toolTemplateFileId: uuid('tool_template_file_id'),
  createdBy: integer('created_by'),
  submittedBy: integer('submitted_by'),
  reviewedBy: integer('reviewed_by'),
  /** Why it was returned last; it stays until the next submission. */
  reviewReason: text('review_reason').notNull().default(''),
  createdAt: now('created_at'),
  publishedAt: instant('published_at'),
});

/** Name, size and type stand in `file_objects`, under the same id. */
export const publicResourceFiles = pgTable('public_resource_files', {
  id: uuid('id').primaryKey(),
  revisionId: uuid('revision_id').notNull(),
  kind: text('kind', { enum: ['ORIGINAL', 'PREVIEW'] }).notNull(),
  alt: text('alt').notNull().default(''),
  createdAt: now('created_at'),
});

/**
 * Keeps the revision beside the resource, so a row still tells which one was delivered after the
 * resource has moved on. The database assigns the id itself.
 */
export const publicResourceDeliveries = pgTable('public_resource_deliveries', {
  id: bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  resourceId: uuid('resource_id').notNull(),
  revisionId: uuid('revision_id').notNull(),
  userId: integer('user_id').notNull(),
  startedAt: now('started_at'),
  /** Empty while the file is under way. */
  outcome: text('outcome', { enum: ['COMPLETED', 'INTERRUPTED', 'FAILED'] }),
  endedAt: instant('ended_at'),
});

/**
 * Editing writes the draft columns and publishing copies them to the published ones, so the public
 * text stays put while a draft changes. PostgreSQL can't put a foreign key on array elements,
 * which is why `publishTopic` checks the listed resources itself.
 */
export const contentTopics = pgTable('content_topics', {
  id: id(),
  slug: text('slug').notNull().generatedAlwaysAs(''),
  status: status(),
  draftTitle: text('draft_title').notNull(),
  draftSummary: text('draft_summary').notNull().default(''),
  draftPosition: integer('draft_position').notNull().default(1),
  draftResourceIds: uuid('draft_resource_ids').array().notNull().default([]),
  publishedTitle: text('published_title').notNull().default(''),
  publishedSummary: text('published_summary').notNull().default(''),
  publishedPosition: integer('published_position').notNull().default(1),
  publishedResourceIds: uuid('published_resource_ids').array().notNull().default([]),
  editedBy: integer('edited_by'),
  rowVersion: rowVersion(),
  createdAt: now('created_at'),
});
