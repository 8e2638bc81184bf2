/*
 * Defines the tables for guardian campaigns and for the claims parents file in them. A claim names
 * its campaign by id without a foreign key here, so the code that writes claims has to see to it
 * that the campaign exists. Both tables carry a version.
 */
import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { GUARDIAN_SCOPES } from '#roster/contract/guardians.ts';
import { id, instant, now, version } from '#service/columns.ts';

export const guardianCampaigns = pgTable('guardian_campaigns', {
  id: id(),
  classId: uuid('class_id').notNull(),
  visibleScopes: text('visible_scopes', { enum: GUARDIAN_SCOPES }).array().notNull(),
  tokenHash: text('token_hash').notNull(),
  passcodeHash: text('passcode_hash').notNull(),
  classCodeHash: text('class_code_hash').notNull(),
  linkEnding: text('link_ending').notNull().default(''),
  /** Whether an active one has expired is judged when it is read. */
  status: text('status', { enum: ['ACTIVE', 'REVOKED'] })
    .notNull()
    .default('ACTIVE'),
  createdBy: integer('created_by').notNull(),
  expiresAt: instant('expires_at').notNull(),
  version: version(),
  createdAt: now('created_at'),
});

/**
 * Serves as the type of the status column and as the filter the claims route accepts. The column
 * is plain text, so the database itself doesn't refuse other values.
 */
export const CLAIM_STATES = ['PENDING', 'APPROVED', 'REJECTED', 'CANCELLED'] as const;

/**
 * The student and the review columns may be null because a claim exists before anybody has decided
 * on it. Until then only the name hint tells which child is meant.
 */
export const guardianClaims = pgTable('guardian_claims', {
  id: id(),
  campaignId: uuid('campaign_id').notNull(),
  guardianUserId: integer('guardian_user_id').notNull(),
  relation: text('relation').notNull(),
  studentNameHint: text('student_name_hint').notNull(),
  status: text('status', { enum: CLAIM_STATES }).notNull().default('PENDING'),
  studentId: uuid('student_id'),
  reviewedBy: integer('reviewed_by'),
  reviewedAt: instant('reviewed_at'),
  version: version(),
  createdAt: now('created_at'),
});
