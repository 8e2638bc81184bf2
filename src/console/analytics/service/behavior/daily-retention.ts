/*
 * Tells how many of the people first seen on a day were there again a given number of days later.
 * dailyRetention finds out when collection began, cohortsSince counts newcomers and their returns
 * in one statement, and retentionMetric turns cohorts into figures, once for all of them together
 * and once for each. RETENTION_DAYS drives both the SQL and the metrics, so each metric finds its
 * count. The finished report is kept under the days and the event it was asked for.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import { type DailyRetentionReport, RETENTION_DAYS, type RetentionMetric } from '../../contract/behavior.ts';
import { share } from '../../model/share.ts';
import { collectionStart, coverageOf } from '../collection.ts';
import { daysAfter, midnight } from '../days.ts';
import { COUNTED_EVENTS, peopleIn, usageRows } from '../usage-days.ts';

interface Cohort {
  cohortDate: string;
  cohortUsers: number;
  /** How many were there again, by the day after the first one. */
  returned: Map<number, number>;
}

/**
 * Who was seen for the first time on a day, whenever that was: all days are looked through for it. An event chooses with
 * what they begin; they return with anything.
 */
async function cohortsSince(db: Db, from: string, startedAt: Date, eventName: string): Promise<Cohort[]> {
  // Reads from the first collected day, not from `from`: otherwise somebody known for months would
  // look new on her first day inside the window.
  const span = { from: midnight(beijingToday(startedAt.getTime())), to: new Date() };
  const active = await usageRows(db, span);
  const beginning = eventName
    ? await usageRows(
        db,
        span,
        COUNTED_EVENTS.filter((name) => name === eventName),
      )
    : sql`active`;
  // Each row holds a block of 4096 people as bits. A newcomer's bit is set today and on no earlier
  // day: after 1100, a day with 0110 has the newcomer 0010. If the next day has 0110 again, 0010 &
  // 0110 counts one return after 1 day. Blocks below zero belong to guests and are left out. The
  // filter by `from` comes last, so that earlier days still count as seen.
  const { rows } = await db.execute<{ day: string; after: number; people: number }>(sql`
    with active as materialized (
      select day, block, bit_or(who) as who from ${active} days where block >= 0 group by 1, 2
    ), beginning as (
      select day, block, bit_or(who) as who from ${beginning} days where block >= 0 group by 1, 2
    ), newcomers as (
      select day, block, who & ~coalesce(
        bit_or(who) over (partition by block order by day rows between unbounded preceding and 1 preceding),
        0::bit(4096)) as who
      from beginning
    )
    select n.day::text, after, ${peopleIn(sql`n.who & a.who`, sql`n.block`)} as people
    from newcomers n cross join unnest(${sql.param([0, ...RETENTION_DAYS])}::int[]) after
    left join active a on a.block = n.block and a.day = n.day + after
    where n.day >= ${from}::date group by 1, 2 order by 1 desc`);
  // A Map keeps the order of insertion, so the cohorts stay newest first, as the query sorts them;
  // dailyRetention takes its start and end dates from that.
  const cohorts = new Map<string, Cohort>();
  for (const { day, after, people } of rows) {
    const cohort = cohorts.get(day) ?? { cohortDate: day, cohortUsers: 0, returned: new Map() };
    if (after === 0) cohort.cohortUsers = people;
    cohort.returned.set(after, people);
    cohorts.set(day, cohort);
  }
  // A day on which only known people came has a row too, but no cohort.
  return [...cohorts.values()].filter(({ cohortUsers }) => cohortUsers > 0);
}

/** How many of these cohorts came back on that day. Whose day isn't over is only observed. */
function retentionMetric(day: number, cohorts: readonly Cohort[], today: string): RetentionMetric {
  const total = (of: readonly Cohort[], count: (cohort: Cohort) => number) =>
    of.reduce((sum, cohort) => sum + count(cohort), 0);
  // The day has to lie before today, since today can still bring somebody back. On 2026-03-10, day
  // 7 is mature for the cohort of 03-02 but not for that of 03-03.
  const mature = cohorts.filter(({ cohortDate }) => daysAfter(cohortDate, day) < today);
  const denominator = total(mature, (cohort) => cohort.cohortUsers);
  const activeUsers = total(mature, ({ returned }) => returned.get(day) ?? 0);
  // With 40 people in mature cohorts, 8 of them back, and 10 in younger ones, activeUsers is 8,
  // denominator 40 and observingUsers 10.
  return {
    day,
    state: cohorts.length === 0 ? 'NO_DATA' : denominator === 0 ? 'OBSERVING' : 'MATURE',
    value: share(activeUsers, denominator),
    activeUsers,
    denominator,
    observingUsers: total(cohorts, (cohort) => cohort.cohortUsers) - denominator,
  };
}

export const dailyRetention = (db: Db, days: number, eventName: string) =>
  keptAnswer(db, JSON.stringify(['retention', days, eventName]), async (): Promise<DailyRetentionReport> => {
    const today = beijingToday();
    // Today is one of the days: 30 days up to 2026-03-31 begin on 2026-03-02.
    const from = daysAfter(today, 1 - days);
    const startedAt = await collectionStart(db, 'usage_events');
    const cohorts = startedAt ? await cohortsSince(db, from, startedAt, eventName) : [];
    const metricsOf = (some: Cohort[]) => RETENTION_DAYS.map((day) => retentionMetric(day, some, today));
    return {
      cohortUsers: cohorts.reduce((sum, cohort) => sum + cohort.cohortUsers, 0),
      cohortStartDate: cohorts.at(-1)?.cohortDate ?? null,
      cohortEndDate: cohorts[0]?.cohortDate ?? null,
      eventName: eventName || null,
      coverage: coverageOf(startedAt, midnight(from)),
      generatedAt: new Date().toISOString(),
      summary: { metrics: metricsOf(cohorts) },
      cohorts: cohorts.map((cohort) => ({
        cohortDate: cohort.cohortDate,
        cohortUsers: cohort.cohortUsers,
        metrics: metricsOf([cohort]),
      })),
    };
  });
