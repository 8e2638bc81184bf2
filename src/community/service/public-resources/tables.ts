/*
 * Keeps what people do with public resources: one row of marks for each pair of user and resource,
 * held to that by the composite primary key, and one row for each visit event.
 */
import { boolean, integer, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core';
import { instant, now } from '#service/columns.ts';

export const publicResourceMarks = pgTable(
  'public_resource_marks',
  {
    userId: integer('user_id').notNull(),
    resourceId: uuid('resource_id').notNull(),
    isBookmarked: boolean('is_bookmarked').notNull().default(false),
    isFollowing: boolean('is_following').notNull().default(false),
    seenRevisionNo: integer('seen_revision_no').notNull(),
    markedAt: now('marked_at'),
  },
  ({ userId, resourceId }) => [primaryKey({ columns: [userId, resourceId] })],
);

/**
 * The id has no default: whoever reports the event supplies it, which lets noteVisit drop a
 * repeat. The returned columns stay null until noteReturn fills them.
 */
export const publicResourceVisits = pgTable('public_resource_visits', {
  id: uuid('id').primaryKey(),
  visitorId: uuid('visitor_id').notNull(),
  kind: text('kind', { enum: ['DETAIL', 'PREVIEW', 'INTENT', 'AUTH_PROMPT'] }).notNull(),
  resourceId: uuid('resource_id').notNull(),
  fileId: uuid('file_id'),
  at: now('at'),
  returnedAt: instant('returned_at'),
  returnedUserId: integer('returned_user_id'),
});
