/*
 * Defines where alerts go, when they are raised, and what was or will be sent. Revisions tie the
 * tables together: a delivery keeps the revision of the rule it was written under, and a channel
 * the one that passed its test. Rules and deliveries hold a channel's id without a declared
 * foreign key.
 */
import { bigint, boolean, integer, pgTable, real, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now } from '#service/columns.ts';
import type {
  AlertDelivery,
  AlertDeliveryReason,
  AlertDeliveryStatus,
  AlertKind,
  AlertProvider,
} from '../../contract/alerts.ts';

/**
 * testedRevision is null until a test passes, so a new channel starts both untested and disabled.
 */
export const alertChannels = pgTable('alert_channels', {
  id: id(),
  name: text('name').notNull(),
  provider: text('provider').$type<AlertProvider>().notNull(),
  credentials: text('credentials').notNull(),
  enabled: boolean('enabled').notNull().default(false),
  revision: integer('revision').notNull().default(1),
  testedRevision: integer('tested_revision'),
  createdAt: now('created_at'),
});

/**
 * The kind is the key, so it has one rule at most. alertedAt is the minute of the anomaly last
 * told, and null after a recovery or a change of the rule.
 */
export const alertRules = pgTable('alert_rules', {
  kind: text('kind').$type<AlertKind>().primaryKey(),
  enabled: boolean('enabled').notNull().default(false),
  threshold: integer('threshold').notNull(),
  errorRate: real('error_rate').notNull(),
  channelId: uuid('channel_id'),
  revision: integer('revision').notNull().default(1),
  alertedAt: instant('alerted_at'),
});

/**
 * dueAt has two meanings: the earliest time to send for 'pending', the end of the lease for
 * 'sending'. ruleRevision and minute stay null for a test.
 */
export const alertDeliveries = pgTable('alert_deliveries', {
  id: bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  kind: text('kind').$type<AlertDelivery['kind']>().notNull(),
  event: text('event').$type<AlertDelivery['event']>().notNull(),
  channelId: uuid('channel_id').notNull(),
  ruleRevision: integer('rule_revision'),
  minute: instant('minute'),
  text: text('text').notNull(),
  status: text('status').$type<AlertDeliveryStatus>().notNull().default('pending'),
  reason: text('reason').$type<AlertDeliveryReason>(),
  attempts: integer('attempts').notNull().default(0),
  dueAt: now('due_at'),
  createdAt: now('created_at'),
  sentAt: instant('sent_at'),
});
