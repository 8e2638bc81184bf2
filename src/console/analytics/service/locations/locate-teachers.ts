import { sql } from 'drizzle-orm';
import ipaddr from 'ipaddr.js';
import type { Db } from '#service/database/db.ts';
import { isPublicAddress } from '#service/outside-request.ts';
import { placeOf } from './place-of.ts';
import { userLocations } from './tables.ts';

const SLICE = 1000;

/**
 * Notes from where teachers have worked since the last look. It reaches back a little further, for what was stored late.
 * An address of the school's own network says nothing, and leaves the place that was known.
 */
export async function locateTeachers(db: Db) {
  const { rows } = await db.execute<{ userId: number; ip: string; seenAt: string }>(sql`
    select s.user_id as "userId", s.ip, max(s.last_seen_at) as "seenAt"
    from sessions s join users u on u.id = s.user_id
    where s.ip is not null and u.kind = 'TEACHER' and u.status = 'ACTIVE'
      and s.last_seen_at > coalesce((select max(observed_at) from user_locations), '-infinity') - interval '10 minutes'
    group by s.user_id, s.ip order by 3`);
  const latest = new Map(rows.filter(({ ip }) => isPublicAddress(ip)).map((row) => [row.userId, row]));
  const found = [...latest.values()].map(({ userId, ip, seenAt }) => {
    const address = ipaddr.process(ip).toString();
    return { userId, ip: address, ...placeOf(address), source: 'geoip', observedAt: new Date(seenAt) };
  });
  for (let from = 0; from < found.length; from += SLICE) await storeLocations(db, found.slice(from, from + SLICE));
}

export async function storeLocations(db: Db, found: (typeof userLocations.$inferInsert)[]) {
  await db
    .insert(userLocations)
    .values(found)
    .onConflictDoUpdate({
      target: userLocations.userId,
      set: {
        ip: sql`excluded.ip`,
        regionCategory: sql`excluded.region_category`,
        province: sql`excluded.province`,
        city: sql`excluded.city`,
        source: sql`excluded.source`,
        observedAt: sql`excluded.observed_at`,
      },
      setWhere: sql`excluded.observed_at > ${userLocations.observedAt}`,
    });
}
