import { type SQL, sql } from 'drizzle-orm';
import { rolls } from '#attendance/service/rolls-by.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import { homework } from '#grades/service/checkin/homework-by.ts';
import { evaluations } from '#growth/service/ledger/evaluations-by.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { forEachAlone } from '#service/jobs.ts';
import { beijingToday } from '../../model/formats.ts';
import { usageEventNames } from '../model/behavior-presets-model.ts';
import { collectionStart } from './collection.ts';
import { DAY_MS, dayOf, midnight } from './days.ts';
import { claimDay, divide, openDays, type Span, within } from './stored-days.ts';

/** Anybody may report events with invented names: only these are counted. */
export const COUNTED_EVENTS: readonly string[] = ['page_view', ...usageEventNames];

/** Who taught: reported, or found in what she has written. It is no event, and counts beside them. */
export const TEACHING = 'teaching_action';
const TEACHING_EVENTS = ['attendance_submitted', 'behavior_point_recorded', 'homework_published'];

/** Stands for all the pages that guests invented, and for none. */
export const OTHER_ROUTE = '(other)';

const REST_MS = 10 * 60_000;
/** Today is counted anew as often as this, since the embedded engine serves nobody else meanwhile. */
const PART_MS = 2 * 3_600_000;

export const textList = (values: readonly string[]) => sql`${sql.param([...values])}::text[]`;
const knownRoutes = RouteRegistry.all.map(({ path }) => path);

/** The page of an event as it is counted. */
export const countedRoute = sql`case
  when route = any(${textList(knownRoutes)}) or user_id is not null then coalesce(route, ${OTHER_ROUTE})
  else ${OTHER_ROUTE} end`;

/** Rows as those of `usage_days`, made of rows of `day`, `event_name`, `result`, `route`, `user_id` and `events`. */
const inBlocks = (people: SQL) => sql`
  select day, event_name, result, route, coalesce(user_id >> 12, -1) as block, sum(events)::int as events,
    bit_or(bit) as who, bit_or(bit) filter (where events > 1) as again
  from (select *, set_bit(repeat('0', 4096)::bit(4096), user_id & 4095, 1) as bit from (${people}) people) bits
  group by 1, 2, 3, 4, 5`;

const countEvents = (span: Span, events: readonly string[]) =>
  inBlocks(sql`
    select ${dayOf(sql`at`)} as day, event_name, result, ${countedRoute} as route, user_id, count(*) as events
    from usage_events where ${within(span)} and event_name = any(${textList(events)})
    group by 1, 2, 3, 4, 5`);

/** Who taught when: rows of `user_id` and `at`. */
export const teachingActs = (span: Span) => sql`
  select user_id, at from usage_events
    where ${within(span)} and event_name = any(${textList(TEACHING_EVENTS)}) and result = 'SUCCESS' and user_id is not null
  union all select user_id, at from (
    select * from (${rolls}) rolls union all select * from (${evaluations}) evaluations
    union all select * from (${homework}) homework
  ) acts where ${within(span)} and user_id is not null`;

const countTeaching = (span: Span) =>
  inBlocks(sql`
    select ${dayOf(sql`at`)} as day, ${TEACHING}::text as event_name, 'SUCCESS'::text as result,
      ${OTHER_ROUTE}::text as route, user_id, count(*) as events
    from (${teachingActs(span)}) acts group by 1, 5`);

const storeDay = (db: Db, day: string, until: Date | null) =>
  transaction(db, async (tx) => {
    if (!(await claimDay(tx, 'days', day, until))) return;
    const from = midnight(day).getTime();
    const to = until?.getTime() ?? from + DAY_MS;
    const parts = [countEvents({ from: new Date(from), to: new Date(to) }, COUNTED_EVENTS)];
    // A roll call leaves a mark for each pupil: a morning of them is enough for one statement.
    for (let begin = from; begin < to; begin += DAY_MS / 4) {
      parts.push(countTeaching({ from: new Date(begin), to: new Date(Math.min(begin + DAY_MS / 4, to)) }));
    }
    await tx.execute(sql`delete from usage_days where day = ${day}`);
    for (const part of parts) {
      await tx.execute(sql`insert into usage_days (day, event_name, result, route, block, events, who, again) ${part}`);
    }
  });

/**
 * Stores each day that is over once, and today's as far as it is certain. A run that is taken for lost and begun again goes
 * on behind the first.
 */
export async function storeUsageDays(db: Db) {
  await forEachAlone(await openDays(db, 'days', REST_MS), (day) => storeDay(db, day, null));
  if (!(await collectionStart(db, 'usage_events'))) return;
  const certain = Date.now() - REST_MS;
  const until = new Date(certain - (certain % PART_MS));
  await storeDay(db, beijingToday(until.getTime()), until);
}

/**
 * Rows as those of `usage_days` for any time, to select from: as far as they are stored, and the rest counted. Names
 * the events that are wanted: the fewer, the faster.
 */
export async function usageRows(db: Db, span: Span, events: readonly string[] = COUNTED_EVENTS): Promise<SQL> {
  const { days, rest } = await divide(db, 'days', span);
  const parts = [
    sql`select day, event_name, result, route, block, events, who, again from usage_days
      where day = any(${sql.param(days)}::date[]) and event_name = any(${textList(events)})`,
  ];
  const reported = events.filter((name) => name !== TEACHING);
  for (const open of rest) {
    if (reported.length > 0) parts.push(countEvents(open, reported));
    if (reported.length < events.length) parts.push(countTeaching(open));
  }
  return sql`(${sql.join(parts, sql` union all `)})`;
}

/** Whose accounts are deleted: no list names them, so no figure counts them. */
export const deletedUsers = sql`(select id from users where status = 'DELETED')`;

/** The same users as bits: an array by blocks, which begins at 1. The database looks for them once in a statement. */
const deletedBits = sql`(
  select array_agg(coalesce(who, 0::bit(4096)) order by block)
  from generate_series(0, (select max(id) >> 12 from ${deletedUsers} deleted)) block
  left join (
    select id >> 12 as block, bit_or(set_bit(0::bit(4096), id & 4095, 1)) as who from ${deletedUsers} deleted group by 1
  ) blocks using (block))`;

/**
 * How many people these bits are: ``peopleIn(sql`who`)`` after `bit_or` over days, added up over blocks. `block` says in
 * which one they stand.
 */
export const peopleIn = (bits: SQL, block = sql`block`) =>
  sql`coalesce(sum(bit_count(${bits} & ~coalesce(${deletedBits}[${block} + 1], 0::bit(4096)))), 0)::int`;

/** How many people did any of these events in that time. */
export async function countPeople(db: Db, span: Span, events?: readonly string[]): Promise<number> {
  const { rows } = await db.execute<{ people: number }>(sql`
    select ${peopleIn(sql`who`)} as people
    from (select block, bit_or(who) as who from ${await usageRows(db, span, events)} days group by block) blocks`);
  return rows[0]?.people ?? 0;
}
