/*
 * Declares the invites that carry a hashed code and the links that come from accepting them. An
 * invite keeps the id of its link, and both rows carry a version that starts at 1 and guards their
 * updates.
 */
import { integer, pgTable, text, timestamp, uuid } from 'drizzle-orm/pg-core';
import { GUARDIAN_SCOPES } from '../contract/guardians.ts';

const instant = (name: string) => timestamp(name, { withTimezone: true });
const now = (name: string) => instant(name).notNull().defaultNow();
/**
 * A function, so that each table gets a column builder of its own.
 */
const visibleScopes = () => text('visible_scopes', { enum: GUARDIAN_SCOPES }).array().notNull();

/**
 * The accepted and revoked columns stay null until that event happens.
 */
export const guardianInvites = pgTable('guardian_invites', {
  id: uuid('id').primaryKey().defaultRandom(),
  accountId: uuid('account_id').notNull(),
  studentId: uuid('student_id').notNull(),
  relation: text('relation').notNull(),
  visibleScopes: visibleScopes(),
  codeHash: text('code_hash').notNull(),
  /** Whether a pending one has expired is judged when it is read. */
  status: text('status', { enum: ['PENDING', 'ACCEPTED', 'REVOKED'] })
    .notNull()
    .default('PENDING'),
  invitedBy: integer('invited_by').notNull(),
  expiresAt: instant('expires_at').notNull(),
  acceptedAt: instant('accepted_at'),
  acceptedBy: integer('accepted_by'),
  acceptedLinkId: uuid('accepted_link_id'),
  revokedAt: instant('revoked_at'),
  revokedBy: integer('revoked_by'),
  version: integer('version').notNull().default(1),
  createdAt: now('created_at'),
  updatedAt: now('updated_at'),
});

/**
 * Relation and scopes are copied from the invite on acceptance, so a link can be read without it.
 */
export const guardianLinks = pgTable('guardian_links', {
  id: uuid('id').primaryKey().defaultRandom(),
  studentId: uuid('student_id').notNull(),
  guardianUserId: integer('guardian_user_id').notNull(),
  relation: text('relation').notNull(),
  visibleScopes: visibleScopes(),
  status: text('status', { enum: ['ACTIVE', 'REVOKED'] })
    .notNull()
    .default('ACTIVE'),
  version: integer('version').notNull().default(1),
  createdAt: now('created_at'),
});
