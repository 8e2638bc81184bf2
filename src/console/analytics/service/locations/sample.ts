/*
 * Gives teachers in the sample a last known place. They are read in order of id, matched with the
 * fixed list by their position, and written by one call to storeLocations.
 */
import { asc, eq } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { storeLocations } from './locate-teachers.ts';

/** Two at a time share one; some have not been seen at a public address. */
const PLACES = [
  ['浙江省', '杭州市'],
  ['浙江省', '宁波市'],
  null,
  ['广东省', '深圳市'],
  ['浙江省', '杭州市'],
  ['浙江省', '杭州市'],
  ['江苏省', '苏州市'],
  ['广东省', '广州市'],
  ['四川省', '成都市'],
  ['浙江省', '温州市'],
  ['山东省', ''],
  ['内蒙古自治区', '包头市'],
  ['', ''],
] as const;
const HOUR_MS = 3_600_000;

export async function sampleLocations(db: Db) {
  const teachers = await db
    .select({ id: users.id })
    .from(users)
    .where(eq(users.kind, 'TEACHER'))
    .orderBy(asc(users.id));
  await storeLocations(
    db,
    teachers.flatMap(({ id }, index) => {
      // Positions 0 and 1 share desk 0, its address and its place. Position 27 gives desk 13,
      // which wraps round to the first place but has another address.
      const desk = Math.floor(index / 2);
      const place = PLACES[desk % PLACES.length];
      // At the null place flatMap drops the empty array, so these two teachers get no row.
      if (!place) return [];
      const [province, city] = place;
      return {
        userId: id,
        ip: `203.0.113.${1 + desk}`, // addresses that belong to nobody
        regionCategory: province ? ('DOMESTIC' as const) : ('OVERSEAS' as const),
        province,
        city,
        source: 'geoip',
        observedAt: new Date(Date.now() - (index + 1) * 5 * HOUR_MS),
      };
    }),
  );
}
