import { integer, pgTable, pgView, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

export const timetableClasses = pgTable('timetable_classes', {
  id: id(),
  ownerUserId: integer('owner_user_id').notNull(),
  /** The account in which the teacher has added this course of her own. */
  accountId: uuid('account_id'),
  displayName: text('display_name').notNull(),
  subject: text('subject'),
  linkedClassId: uuid('linked_class_id'),
  archivedAt: instant('archived_at'),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/** For each teacher the account whose lesson times hold for courses of her own that belong to no class here. */
export const homeAccounts = pgView('home_accounts', {
  userId: integer('user_id').notNull(),
  accountId: uuid('account_id').notNull(),
}).existing();
