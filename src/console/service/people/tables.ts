/*
 * Declares in Drizzle the tables for tags, for the marks that tie a teacher's integer id to a
 * tag's uuid, and for the notes an author writes on a teacher.
 */
import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now } from '#service/columns.ts';

export const teacherTags = pgTable('teacher_tags', {
  id: id(),
  name: text('name').notNull(),
});

export const teacherTagMarks = pgTable('teacher_tag_marks', {
  userId: integer('user_id').notNull(),
  tagId: uuid('tag_id').notNull(),
  markedAt: instant('marked_at'),
});

export const teacherNotes = pgTable('teacher_notes', {
  id: id(),
  userId: integer('user_id').notNull(),
  authorId: integer('author_id').notNull(),
  note: text('note').notNull(),
  createdAt: now('created_at'),
});
