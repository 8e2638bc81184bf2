import { integer, pgTable, pgView, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';

export const timetableClasses = pgTable('timetable_classes', {
  id: id(),
  ownerUserId: integer('owner_user_id').notNull(),
  /** In which it was made. */
  accountId: uuid('account_id'),
  displayName: text('display_name').notNull(),
  subject: text('subject'),
  linkedClassId: uuid('linked_class_id'),
  archivedAt: instant('archived_at'),
  version: version(),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/** By whose lesson times a teacher's own courses go when they belong to no class of the workbench. */
export const homeAccounts = pgView('home_accounts', {
  userId: integer('user_id').notNull(),
  accountId: uuid('account_id').notNull(),
}).existing();
