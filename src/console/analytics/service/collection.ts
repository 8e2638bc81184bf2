import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { Coverage } from '../contract/coverage.ts';

/** Telemetry whose rows go after some weeks. */
const SOURCES = ['usage_events', 'page_views', 'client_errors', 'performance_samples', 'visual_observations'] as const;

export type TelemetrySource = (typeof SOURCES)[number];

const firstOf = (source: TelemetrySource) => sql`(select min(at) from ${sql.identifier(source)})`;

/** Long before the first rows go. */
export async function noteCollectionStarts(db: Db) {
  for (const source of SOURCES) {
    await db.execute(sql`
      insert into collection_starts (source, started_at)
      select ${source}, first.at from (select ${firstOf(source)} as at) first
      where first.at is not null and not exists (select from collection_starts where source = ${source})
      on conflict do nothing`);
  }
}

/** When the first row came that was ever kept. */
export async function collectionStart(db: Db, source: TelemetrySource): Promise<Date | null> {
  const { rows } = await db.execute<{ at: string | null }>(sql`
    select coalesce((select started_at from collection_starts where source = ${source}), ${firstOf(source)}) as at`);
  const at = rows[0]?.at;
  return at ? new Date(at) : null;
}

/** How much of a window that begins at `from` was collected. */
export function coverageOf(startedAt: Date | null, from: Date): Coverage {
  if (!startedAt) return 'COLLECTING';
  return startedAt <= from ? 'COMPLETE' : 'PARTIAL';
}
