/*
 * Describes the tables that the telemetry endpoints fill. Each row gets its time of receipt from
 * the database side, and most tables use the id made by the client as primary key, which lets a
 * repeated report be recognised and skipped. Columns that a browser may be unable to supply are
 * nullable.
 */
import { bigint, boolean, integer, pgTable, real, text, uuid } from 'drizzle-orm/pg-core';
import { instant, now } from '#service/columns.ts';

/**
 * A function, so that each table gets a column builder of its own.
 */
const receivedAt = () => now('at');

/**
 * The id is text because clients also send ids that are no UUID, such as
 * 'web-1700000000000-abc123'.
 */
export const usageEvents = pgTable('usage_events', {
  eventId: text('event_id').primaryKey(),
  at: receivedAt(),
  userId: integer('user_id'),
  eventName: text('event_name').notNull(),
  result: text('result'),
  route: text('route'),
  clientSurface: text('client_surface'),
  attemptId: text('attempt_id'),
  /** As the device's clock had it: never counted with. */
  clientOccurredAt: instant('client_occurred_at'),
});

/**
 * The id is made by the database, so repeated reports of one error stay separate rows.
 */
export const clientErrors = pgTable('client_errors', {
  id: bigint('id', { mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  at: receivedAt(),
  userId: integer('user_id'),
  route: text('route'),
  browser: text('browser'),
  message: text('message').notNull(),
  stack: text('stack'),
  componentStack: text('component_stack'),
  resolvedAt: instant('resolved_at'),
});

export const pageViews = pgTable('page_views', {
  eventId: uuid('event_id').primaryKey(),
  at: receivedAt(),
  visitorId: uuid('visitor_id').notNull(),
  pageId: text('page_id').notNull(),
});

/**
 * A `real` holds about six digits: whole numbers above 16,777,216 may be rounded, which large
 * duration totals can reach.
 */
export const performanceSamples = pgTable('performance_samples', {
  sampleId: uuid('sample_id').primaryKey(),
  at: receivedAt(),
  pageId: text('page_id').notNull(),
  observedMs: real('observed_ms').notNull(),
  endedBy: text('ended_by').notNull(),
  truncated: boolean('truncated').notNull(),
  ttfbMs: real('ttfb_ms'),
  domReadyMs: real('dom_ready_ms'),
  loadMs: real('load_ms'),
  fcpMs: real('fcp_ms'),
  resourceCount: integer('resource_count'),
  resourceDurationMs: real('resource_duration_ms'),
  resourceMaxMs: real('resource_max_ms'),
  longTaskCount: integer('long_task_count'),
  longTaskDurationMs: real('long_task_duration_ms'),
  longTaskMaxMs: real('long_task_max_ms'),
});

/**
 * A click fills xBucket and yBucket; a scroll fills depthBucket, direction and dwellBucket. `kind`
 * tells which to read.
 */
export const visualObservations = pgTable('visual_observations', {
  observationId: uuid('observation_id').primaryKey(),
  at: receivedAt(),
  windowId: uuid('window_id').notNull(),
  pageId: text('page_id').notNull(),
  kind: text('kind', { enum: ['click', 'scroll'] }).notNull(),
  viewportBucket: text('viewport_bucket').notNull(),
  xBucket: integer('x_bucket'),
  yBucket: integer('y_bucket'),
  depthBucket: integer('depth_bucket'),
  direction: text('direction'),
  dwellBucket: text('dwell_bucket'),
});

/**
 * The endpoint's upsert needs a unique index over userId and touch, which limits a user to one
 * FIRST and one LATEST row.
 */
export const acquisitionTouches = pgTable('acquisition_touches', {
  userId: integer('user_id').notNull(),
  touch: text('touch', { enum: ['FIRST', 'LATEST'] }).notNull(),
  at: receivedAt(),
  channel: text('channel').notNull(),
  medium: text('medium'),
  campaign: text('campaign'),
  /** Came with somebody's invitation code. */
  referred: boolean('referred').notNull().default(false),
});
