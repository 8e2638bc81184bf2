import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../model/formats.ts';
import { DAY_MS, daysAfter, midnight } from './days.ts';

/** What is counted once for each day that is over. */
export type StoredKind = 'days' | 'segments';

export interface Span {
  from: Date;
  to: Date;
}

/** The days that are over for this long and not stored yet, since the first usage event. */
export async function openDays(db: Db, kind: StoredKind, restMs: number): Promise<string[]> {
  const last = daysAfter(beijingToday(Date.now() - restMs), -1);
  const { rows } = await db.execute<{ day: string }>(sql`
    select day::date::text as day from generate_series(
      (select (min(at) at time zone 'Asia/Shanghai')::date from usage_events), ${last}::date, interval '1 day') day
    where not exists (select from usage_stored_days s where s.kind = ${kind} and s.day = day.day::date)
    order by 1`);
  return rows.map(({ day }) => day);
}

/** False when another run has stored the day meanwhile. */
export async function claimDay(tx: Db, kind: StoredKind, day: string) {
  const { rows } = await tx.execute(sql`
    insert into usage_stored_days (kind, day) values (${kind}, ${day}) on conflict do nothing returning day`);
  return rows.length > 0;
}

/** Divides a time into the whole days that are stored, and the spans that are left to be counted. */
export async function divide(db: Db, kind: StoredKind, { from, to }: Span): Promise<{ days: string[]; rest: Span[] }> {
  const first = beijingToday(from.getTime());
  const { rows } = await db.execute<{ day: string }>(sql`
    select day::text from usage_stored_days
    where kind = ${kind} and day between ${first} and ${beijingToday(to.getTime())} order by day`);
  const days: string[] = [];
  const rest: Span[] = [];
  let reached = from;
  for (const { day } of rows) {
    const begin = midnight(day);
    const end = new Date(begin.getTime() + DAY_MS);
    if (begin < reached || end > to) continue;
    if (begin > reached) rest.push({ from: reached, to: begin });
    days.push(day);
    reached = end;
  }
  if (reached < to) rest.push({ from: reached, to });
  return { days, rest };
}
