import { boolean, json, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { id, instant, now, version } from '#service/columns.ts';
import type { DirectorySyncSummary } from '../../contract/sign-on.ts';
import type { PulledDirectory } from '../sign-on/work-chat.ts';

export const directorySyncSources = pgTable('directory_sync_sources', {
  id: id(),
  providerId: uuid('provider_id').notNull(),
  schedule: text('schedule', { enum: ['MANUAL', 'HOURLY'] }).notNull(),
  status: text('status', { enum: ['ACTIVE', 'DISABLED'] }).notNull(),
  /** Sealed; only some platforms have one beside the client's. */
  directorySecret: text('directory_secret'),
  lastSuccessAt: instant('last_success_at'),
  nextSyncAt: instant('next_sync_at'),
  pullingUntil: instant('pulling_until'),
  version: version(),
});

/** One pull of the outside directory. */
export const directorySyncRuns = pgTable('directory_sync_runs', {
  id: id(),
  sourceId: uuid('source_id').notNull(),
  trigger: text('trigger', { enum: ['MANUAL', 'SCHEDULED'] }).notNull(),
  /** Whether a preview has expired is judged when it is read. */
  status: text('status', { enum: ['PREVIEW_READY', 'APPLIED', 'FAILED', 'EXPIRED'] }).notNull(),
  errorCode: text('error_code'),
  errorDetail: text('error_detail'),
  summary: jsonb('summary').$type<DirectorySyncSummary>().notNull(),
  confirmationRequired: boolean('confirmation_required').notNull().default(false),
  /** All that was pulled, as long as it can be applied. */
  pulled: json('pulled').$type<PulledDirectory>(),
  changesHash: text('changes_hash'),
  version: version(),
  createdAt: now('created_at'),
  expiresAt: instant('expires_at'),
});
