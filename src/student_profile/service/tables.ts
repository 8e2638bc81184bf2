import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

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

export const termCommentCorrections = pgTable('term_comment_corrections', {
  id: id(),
  commentId: uuid('comment_id').notNull(),
  bodyBefore: text('body_before').notNull(),
  bodyAfter: text('body_after').notNull(),
  reason: text('reason').notNull(),
  correctedBy: integer('corrected_by'),
  correctedAt: now('corrected_at'),
});
