import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { peopleIn } from './usage-days.ts';

/** Events and people in rows of `usageRows` for each value of `key`, the most people first. */
export async function countBy(db: Db, rows: SQL, key: SQL) {
  const counted = await db.execute<{ key: string; events: number; guestEvents: number; people: number }>(sql`
    select key, sum(events)::int as events, coalesce(sum(events) filter (where block < 0), 0)::int as "guestEvents",
      ${peopleIn(sql`who`)} as people
    from (
      select ${key} as key, block, sum(events) as events, bit_or(who) as who from ${rows} days group by 1, 2
    ) blocks
    group by 1 order by 4 desc, 2 desc, 1`);
  return counted.rows;
}
