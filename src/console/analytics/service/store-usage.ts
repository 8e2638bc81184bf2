import type { Db } from '#service/database/db.ts';
import { noteCollectionStarts } from './collection.ts';
import { countComparedTraffic } from './growth/growth.ts';
import { storeUsageDays } from './usage-days.ts';
import { storeUsageSegments } from './usage-segments.ts';

/** Counts what is over, so that nobody who looks at figures has to wait for it. */
export async function storeUsage(db: Db) {
  await noteCollectionStarts(db);
  await storeUsageDays(db);
  await storeUsageSegments(db);
  await countComparedTraffic(db);
}
