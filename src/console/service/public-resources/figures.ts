/*
 * Counts how visitors look at published documents, sign in for them and download them, and how
 * many users come back for another one. One statement gathers the counts of visits, returns and
 * deliveries into a single row, and `retention` then adds the shares for 7 and 30 days. Days are
 * those of Beijing throughout: they are reckoned here as plain day strings, and `beginOf` turns
 * them into moments for the database.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { DeliveryRetentionWindow, PublicResourceMetrics } from '../../contract/content.ts';
import { beijingToday } from '../../model/formats.ts';

const DAY_MS = 86_400_000;
/**
 * A plain day is parsed as midnight UTC and cut off again in UTC, where each day lasts DAY_MS. The
 * time zone of the server therefore cannot shift the result.
 */
const dayBefore = (day: string, days: number) => new Date(Date.parse(day) - days * DAY_MS).toISOString().slice(0, 10);

/**
 * Midnight in Shanghai, which is 16:00 UTC on the day before. The cast to `timestamp` matters: a
 * bare date would first be read in the time zone of the database session, and the conversion would
 * then go the other way.
 */
const beginOf = (day: string) => sql`${day}::date::timestamp at time zone 'Asia/Shanghai'`;

type Counts = Omit<PublicResourceMetrics, 'deliveryRetention'>;

/** How the published documents are used, in the last days with today. */
export async function resourceFigures(db: Db, days: number): Promise<PublicResourceMetrics> {
  const today = beijingToday();
  // Today is one of the days, hence the 1 taken off: for 7 days the span begins 6 days before
  // today.
  const begin = beginOf(dayBefore(today, days - 1));
  // Whoever comes back later did not sign in for the document. A download still without an end after an hour ended
  // when the service did.
  const { rows } = await db.execute<Counts & Record<string, unknown>>(sql`
    with visitors as (
      select
        visitor_id,
        bool_or(kind = 'DETAIL') as detail,
        bool_or(kind = 'PREVIEW') as preview,
        bool_or(kind = 'INTENT') as intent,
        bool_or(kind = 'AUTH_PROMPT') as prompt
      from public_resource_visits
      where at >= ${begin}
      group by visitor_id
    ), visits as (
      select
        count(*) filter (where detail)::int as "detailVisitors",
        count(*) filter (where preview)::int as "previewVisitors",
        count(*) filter (where intent)::int as "intentVisitors",
        count(*) filter (where prompt)::int as "authPromptVisitors"
      from visitors
    ), returns as (
      select
        count(distinct visitor_id)::int as "authReturnedVisitors",
        count(distinct visitor_id) filter (where users.created_at > at)::int as "authReturnedNewVisitors",
        count(distinct visitor_id) filter (where users.created_at <= at)::int as "authReturnedExistingVisitors",
        count(distinct returned_user_id)::int as "authReturnedUsers"
      from public_resource_visits
      left join users on users.id = returned_user_id
      where at >= ${begin} and returned_at < at + interval '30 minutes'
    ), deliveries as (
      select
        count(*) filter (where outcome = 'COMPLETED')::int as "deliveryResponses",
        count(*)::int as "transferStarted",
        count(*) filter (where outcome = 'COMPLETED')::int as "transferCompleted",
        count(*) filter (
          where outcome = 'INTERRUPTED' or outcome is null and started_at < now() - interval '1 hour'
        )::int as "transferInterrupted",
        count(*) filter (where outcome = 'FAILED')::int as "transferFailed",
        count(*) filter (where outcome is null and started_at >= now() - interval '1 hour')::int as "transferInFlight"
      from public_resource_deliveries
      where started_at >= ${begin}
    )
    select
      visits.*,
      returns.*,
      deliveries.*,
      (
        select count(*)::int from (
          select from public_resource_deliveries
          where started_at >= ${begin} and outcome = 'COMPLETED'
          group by user_id
        ) as users
      ) as "deliveryUsers",
      (select to_json(min(at)) from public_resource_visits) as "collectionStartedAt",
      (select to_json(min(started_at)) from public_resource_deliveries) as "transferCollectionStartedAt"
    from visits, returns, deliveries
  `);
  // Each of the three joined parts is an aggregate without a grouping, so each gives exactly one
  // row, even over empty tables. Their cross join is one row too, with zeros where nothing
  // happened.
  const [counts] = rows;
  if (!counts) throw new Error('The figures have no row');
  const [d7, d30] = [await retention(db, today, days, 7), await retention(db, today, days, 30)];
  return { ...counts, deliveryRetention: { d7, d30 } };
}

/**
 * Of those who got their first document on as many days as are looked at, and whose day `after` it is over: who got one
 * on that day again. Those whose first one came later are waited for.
 */
async function retention(db: Db, today: string, days: number, after: number): Promise<DeliveryRetentionWindow> {
  // The start lies `after` days further back, so that a full span of first days can be over. With
  // 7 days and `after` 30 it is 37 days before today: first days from 37 to 31 days ago have their
  // 30th day behind them, later ones are still observed.
  const cohortStartsOn = dayBefore(today, days + after);
  const begin = beginOf(cohortStartsOn);
  // Whoever completed a download before the start is left out, as the first one in this span was
  // not their first. `again` holds a user once a day, so the join cannot double a member and the
  // counts are counts of users.
  const { rows } = await db.execute<Record<'denominator' | 'returnedUsers' | 'observingUsers', number>>(sql`
    with lately as (
      select user_id, min(started_at) as first_at
      from public_resource_deliveries
      where outcome = 'COMPLETED' and started_at >= ${begin}
      group by user_id
    ), cohort as (
      select user_id, (first_at at time zone 'Asia/Shanghai')::date as day
      from lately
      where not exists (
        select from public_resource_deliveries as earlier
        where earlier.user_id = lately.user_id and outcome = 'COMPLETED' and started_at < ${begin}
      )
    ), again as (
      select distinct user_id, (started_at at time zone 'Asia/Shanghai')::date as day
      from public_resource_deliveries
      where outcome = 'COMPLETED' and started_at >= ${begin}
    )
    select
      count(*) filter (where cohort.day + ${after}::int < ${today}::date)::int as denominator,
      count(*) filter (where cohort.day + ${after}::int < ${today}::date and again.user_id is not null)::int
        as "returnedUsers",
      count(*) filter (where cohort.day + ${after}::int >= ${today}::date)::int as "observingUsers"
    from cohort
    left join again on again.user_id = cohort.user_id and again.day = cohort.day + ${after}::int
  `);
  const { denominator = 0, returnedUsers = 0, observingUsers = 0 } = rows[0] ?? {};
  // One user whose day is over is enough for COMPLETE, even while others are still observed. With
  // 2 returned of 8 the rate is 0.25; with a denominator of 0 it is null, since there is nothing
  // to divide by.
  return {
    state: denominator > 0 ? 'COMPLETE' : observingUsers > 0 ? 'OBSERVING' : 'EMPTY',
    rate: denominator > 0 ? returnedUsers / denominator : null,
    cohortStartsOn,
    cohortEndsOn: today,
    returnedUsers,
    denominator,
    observingUsers,
    unknownPriorUsers: 0, // each one has been noted since the first document
  };
}
