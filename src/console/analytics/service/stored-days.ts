import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../model/formats.ts';
import { DAY_MS, daysAfter, instant, midnight } from './days.ts';

/** What is counted once for each day that is over. */
export type StoredKind = 'days' | 'segments';

export interface Span {
  from: Date;
  to: Date;
  /** A day of which a part is stored: only what came behind that part belongs to the time. */
  behindPartOf?: string;
}

/** Whether `at` lies in that time. The stored part may have grown since it was divided. */
export function within({ from, to, behindPartOf }: Span) {
  const whole = sql`at >= ${instant(from)} and at < ${instant(to)}`;
  if (!behindPartOf) return whole;
  return sql`${whole} and at >= (
    select coalesce(until, (day + 1)::timestamp at time zone 'Asia/Shanghai') from usage_stored_days
    where kind = 'days' and day = ${behindPartOf})`;
}

/** The days that are over for this long and not stored yet, since the first usage event. */
export async function openDays(db: Db, kind: StoredKind, restMs: number): Promise<string[]> {
  const last = daysAfter(beijingToday(Date.now() - restMs), -1);
  const { rows } = await db.execute<{ day: string }>(sql`
    select day::date::text as day from generate_series(
      (select (min(at) at time zone 'Asia/Shanghai')::date from usage_events), ${last}::date, interval '1 day') day
    where not exists (select from usage_stored_days s where s.kind = ${kind} and s.day = day.day::date and until is null)
    order by 1`);
  return rows.map(({ day }) => day);
}

/** False when another run has stored the day meanwhile, or its part until then. */
export async function claimDay(tx: Db, kind: StoredKind, day: string, until: Date | null = null) {
  const { rows } = await tx.execute(sql`
    insert into usage_stored_days as known (kind, day, until)
    values (${kind}, ${day}, ${until?.toISOString() ?? null}::timestamptz)
    on conflict (kind, day) do update set until = excluded.until
    where known.until < coalesce(excluded.until, 'infinity') returning day`);
  return rows.length > 0;
}

/** Divides a time into the days that are stored, the last one perhaps in part, and what is left to be counted. */
export async function divide(db: Db, kind: StoredKind, { from, to }: Span): Promise<{ days: string[]; rest: Span[] }> {
  const first = beijingToday(from.getTime());
  const { rows } = await db.execute<{ day: string; until: string | null }>(sql`
    select day::text, until from usage_stored_days
    where kind = ${kind} and day between ${first} and ${beijingToday(to.getTime())} order by day`);
  const days: string[] = [];
  const rest: Span[] = [];
  let reached: Pick<Span, 'from' | 'behindPartOf'> = { from };
  for (const { day, until } of rows) {
    const begin = midnight(day);
    const end = until ? new Date(until) : new Date(begin.getTime() + DAY_MS);
    if (begin < reached.from || end > to) continue;
    if (begin > reached.from) rest.push({ ...reached, to: begin });
    days.push(day);
    reached = { from: end, behindPartOf: until ? day : undefined };
  }
  if (reached.from < to) rest.push({ ...reached, to });
  return { days, rest };
}
