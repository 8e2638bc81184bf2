/*
 * Cuts the events of each signed-in user into segments and keeps each as a start and an ordered
 * list of step ids. Finished days are stored once; `segmentRows` joins them with the same query
 * run over whatever is not stored yet. A segment belongs as a whole to the day in which it begins,
 * even if it ends in the next.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { forEachAlone } from '#service/jobs.ts';
import { DAY_MS, dayOf, instant, midnight } from './days.ts';
import { claimDay, divide, openDays, type Span } from './stored-days.ts';
import { COUNTED_EVENTS, countedRoute, textList } from './usage-days.ts';

/**
 * The SQL below repeats this length, so both must change together. A pause of exactly half an hour
 * still joins.
 */
const PAUSE_MS = 30 * 60_000;
/** Whoever began before midnight has stopped by noon. */
const LONGEST_MS = DAY_MS / 2;
/**
 * Stored segments older than this many days are deleted.
 */
const KEPT_DAYS = 91;

/**
 * Computed from name and counted route alone, so stored and freshly counted steps get the same id
 * without a lookup. Another formula would no longer match the ids already stored.
 */
const stepId = sql`hashtextextended(event_name || ' ' || ${countedRoute}, 0)`;

/**
 * Reads half an hour more in front, to recognise a segment that began earlier, and twelve hours
 * more behind, to follow one to its end. `countSegments` then drops those that begin outside the
 * span.
 */
const events = ({ from, to }: Span) => sql`
  select user_id, at, client_occurred_at, event_id, event_name, ${countedRoute} as route, ${stepId} as step
  from usage_events
  where at >= ${instant(from.getTime() - PAUSE_MS)} and at < ${instant(to.getTime() + LONGEST_MS)}
    and user_id is not null and event_name = any(${textList(COUNTED_EVENTS)})`;

/**
 * The segments that begin in that time. What came in one batch has one time of arrival: then the device's clock tells the
 * order.
 */
const countSegments = (span: Span) => sql`
  select ${dayOf(sql`min(at)`)} as day, user_id, min(at) as started_at,
    array_agg(step order by at, client_occurred_at, event_id) as steps
  from (
    select *, count(*) filter (where begins) over (partition by user_id order by at, client_occurred_at, event_id) as segment
    from (
      select *, coalesce(at - lag(at) over (partition by user_id order by at, client_occurred_at, event_id)
        > interval '30 minutes', true) as begins
      from (${events(span)}) events
    ) marked
  ) numbered
  group by user_id, segment
  having min(at) >= ${instant(span.from)} and min(at) < ${instant(span.to)}`;

const stepsIn = (span: Span) => sql`select distinct step as id, event_name, route from (${events(span)}) events`;

export async function storeUsageSegments(db: Db) {
  // A day's segments are complete twelve and a half hours after its end: Monday's are stored from
  // 12:30 on Tuesday.
  await forEachAlone(await openDays(db, 'segments', LONGEST_MS + PAUSE_MS), (day) =>
    transaction(db, async (tx) => {
      // Claimed in the same transaction as the rows, so a failure leaves the day open for the next
      // run.
      if (!(await claimDay(tx, 'segments', day))) return;
      const from = midnight(day);
      const span = { from, to: new Date(from.getTime() + DAY_MS) };
      // Steps recur from day to day, and those already known stay as they are.
      await tx.execute(sql`
        insert into usage_steps (id, event_name, route) ${stepsIn(span)} on conflict do nothing`);
      await tx.execute(sql`
        insert into usage_segments (day, user_id, started_at, steps)
        select s.* from (${countSegments(span)}) s join users u on u.id = s.user_id`);
    }),
  );
  // The mark in `usage_stored_days` is left in place, so `openDays` does not offer a deleted day
  // again.
  await db.execute(sql`delete from usage_segments where day < current_date - ${KEPT_DAYS}::int`);
}

/**
 * Rows as those of `usage_segments` for all that began in that time, and as `steps` those of `usage_steps` (`id`,
 * `event_name`, `route`), both to select from.
 */
export async function segmentRows(db: Db, span: Span): Promise<{ segments: SQL; steps: SQL }> {
  // The parts do not overlap, so segments are joined with `union all`. A step may be both stored
  // and counted, and plain `union` keeps it single; twice, it would double rows in a join by id.
  const { days, rest } = await divide(db, 'segments', span);
  const stored = sql`select day, user_id, started_at, steps from usage_segments where day = any(${sql.param(days)}::date[])`;
  return {
    segments: sql`(${sql.join([stored, ...rest.map(countSegments)], sql` union all `)})`,
    steps: sql`(${sql.join([sql`select id, event_name, route from usage_steps`, ...rest.map(stepsIn)], sql` union `)})`,
  };
}
