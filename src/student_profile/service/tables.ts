/*
 * Defines the tables for term comments and their corrections, and for the keywords, honours and
 * growth targets. Most rows carry a version, which lets a writer notice that someone else has
 * changed the row since it was read.
 */
import { date, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { growthDimensionKeys } from '#growth/model/growth-dimensions.ts';
import { id, instant, now, version } from '#service/columns.ts';

/**
 * A comment belongs to a student in a class for one term. It starts as DRAFT, and publishedAt
 * stays null until it is published.
 */
export const termComments = pgTable('term_comments', {
  id: id(),
  classId: uuid('class_id').notNull(),
  studentId: uuid('student_id').notNull(),
  academicYear: text('academic_year').notNull(),
  termName: text('term_name').notNull(),
  status: text('status', { enum: ['DRAFT', 'PUBLISHED'] })
    .notNull()
    .default('DRAFT'),
  body: text('body').notNull(),
  version: version(),
  publishedAt: instant('published_at'),
  updatedAt: now('updated_at'),
  updatedBy: integer('updated_by'),
});

/**
 * Keeps both texts of a correction, since the comment itself holds just the newest one.
 */
export const termCommentCorrections = pgTable('term_comment_corrections', {
  id: id(),
  commentId: uuid('comment_id').notNull(),
  bodyBefore: text('body_before').notNull(),
  bodyAfter: text('body_after').notNull(),
  reason: text('reason').notNull(),
  correctedBy: integer('corrected_by'),
  correctedAt: now('corrected_at'),
});

export const studentKeywords = pgTable('student_keywords', {
  id: id(),
  studentId: uuid('student_id').notNull(),
  keyword: text('keyword').notNull(),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
  /** Live ones have none. */
  removedAt: instant('removed_at'),
});

/**
 * The issuer may be null, as for an honour given within the class.
 */
export const studentHonours = pgTable('student_honours', {
  id: id(),
  studentId: uuid('student_id').notNull(),
  title: text('title').notNull(),
  level: text('level').notNull(),
  awardedOn: date('awarded_on').notNull(),
  issuer: text('issuer'),
  description: text('description'),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
  /** Live ones have none. */
  archivedAt: instant('archived_at'),
});

/**
 * One row sets the target of one dimension for a class. The cast is there because Drizzle wants
 * the enum as a list with at least one entry.
 */
export const growthTargets = pgTable('growth_targets', {
  id: id(),
  classId: uuid('class_id').notNull(),
  dimensionKey: text('dimension_key', { enum: growthDimensionKeys as [string, ...string[]] }).notNull(),
  targetValue: integer('target_value').notNull(),
  version: version(),
  updatedAt: now('updated_at'),
});
