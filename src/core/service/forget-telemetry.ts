/*
 * Trims eight tables of measurements, each to its own number of days. forgetTelemetry hands the
 * pairs in KEPT to forEachAlone, with one delete per table.
 */
import { lt, sql } from 'drizzle-orm';
import { apiEndpointHours, apiEndpointMinutes, apiMinutes } from '#service/api-minutes.ts';
import type { Db } from '#service/database/db.ts';
import { forEachAlone } from '#service/jobs.ts';
import { clientErrors, pageViews, performanceSamples, usageEvents, visualObservations } from './telemetry-tables.ts';

/** For how many days the operators' console looks back, and one more. */
const KEPT = [
  [usageEvents, 100],
  [clientErrors, 91],
  [pageViews, 33],
  [performanceSamples, 31],
  [visualObservations, 30],
  [apiMinutes, 8],
  [apiEndpointMinutes, 8],
  [apiEndpointHours, 8],
] as const;

export async function forgetTelemetry(db: Db) {
  // The database's clock sets the limit: with 8 days, a row goes once its at is more than 8 days
  // before now().
  await forEachAlone(KEPT, ([table, days]) =>
    db.delete(table).where(lt(table.at, sql`now() - make_interval(days => ${days})`)),
  );
}
