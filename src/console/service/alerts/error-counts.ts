import { and, gte, lt } from 'drizzle-orm';
import type { PgColumn } from 'drizzle-orm/pg-core';
import { clientErrors, pageViews, usageEvents } from '#core/service/telemetry-tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AlertKind } from '../../contract/alerts.ts';
import type { ErrorFigures } from '../../model/alert-watch.ts';

type Count = (db: Db, from: Date, to: Date) => Promise<ErrorFigures>;

const isBetween = (column: PgColumn, from: Date, to: Date) => and(gte(column, from), lt(column, to));

async function countClientErrors(db: Db, from: Date, to: Date): Promise<ErrorFigures> {
  const errors = await db.$count(clientErrors, isBetween(clientErrors.at, from, to));
  const hasData =
    errors > 0 ||
    (await db.$count(pageViews, isBetween(pageViews.at, from, to))) > 0 ||
    (await db.$count(usageEvents, isBetween(usageEvents.at, from, to))) > 0;
  return { errors, hasData };
}

/** Where each rule's figures come from. null: nothing is counted yet, and the rule can't be enabled. */
export const errorCounts: Record<AlertKind, Count | null> = { js: countClientErrors, api: null };
