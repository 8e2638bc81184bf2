/*
 * Counts errors and traffic in a span of time, with one function for each kind of alert, found
 * through errorCounts. A span includes its start and leaves out its end, so neighbouring spans
 * don't count a row twice. hasData tells a quiet span from a healthy one.
 */
import { and, gte, lt, sum } from 'drizzle-orm';
import type { PgColumn } from 'drizzle-orm/pg-core';
import { clientErrors, pageViews, usageEvents } from '#core/service/telemetry-tables.ts';
import { apiMinutes } from '#service/api-minutes.ts';
import type { Db } from '#service/database/db.ts';
import type { AlertKind } from '../../contract/alerts.ts';
import type { ErrorFigures } from '../../model/alert-watch.ts';

type Count = (db: Db, from: Date, to: Date) => Promise<ErrorFigures>;

const isBetween = (column: PgColumn, from: Date, to: Date) => and(gte(column, from), lt(column, to));

async function countClientErrors(db: Db, from: Date, to: Date): Promise<ErrorFigures> {
  const errors = await db.$count(clientErrors, isBetween(clientErrors.at, from, to));
  // One error is proof of use. The other two tables are counted only while no sign has been found,
  // so a busy span costs fewer queries.
  const hasData =
    errors > 0 ||
    (await db.$count(pageViews, isBetween(pageViews.at, from, to))) > 0 ||
    (await db.$count(usageEvents, isBetween(usageEvents.at, from, to))) > 0;
  return { errors, hasData };
}

async function countApiErrors(db: Db, from: Date, to: Date): Promise<ErrorFigures> {
  // A sum arrives as text, or as null when no row matches: an empty span gives 0 errors, 0
  // requests and hasData false.
  const [sums] = await db
    .select({ errors: sum(apiMinutes.errors), requests: sum(apiMinutes.requests) })
    .from(apiMinutes)
    .where(isBetween(apiMinutes.at, from, to));
  const requests = Number(sums?.requests ?? 0);
  return { errors: Number(sums?.errors ?? 0), requests, hasData: requests > 0 };
}

/** Where each rule's figures come from. */
export const errorCounts: Record<AlertKind, Count> = { js: countClientErrors, api: countApiErrors };
