import type { Db } from '#service/database/db.ts';

const KEPT_MS = 60_000;
const MOST_KEPT = 500;
const kept = new WeakMap<Db, Map<string, { until: number; count: Promise<number> }>>();

/** A count over everybody takes a while, in which others wait for the database: it is made once a minute. */
export function keptCount(db: Db, key: string, countNow: () => Promise<number>): Promise<number> {
  const counts = kept.get(db) ?? new Map();
  kept.set(db, counts);
  const known = counts.get(key);
  if (known && known.until > Date.now()) return known.count;
  const count = countNow();
  counts.delete(key);
  counts.set(key, { until: Date.now() + KEPT_MS, count });
  const [oldest] = counts.keys();
  if (counts.size > MOST_KEPT && oldest !== undefined) counts.delete(oldest);
  count.catch(() => counts.delete(key));
  return count;
}
