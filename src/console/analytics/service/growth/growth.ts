/*
 * Puts together the platform's growth: totals of today, registrations and active teachers by day,
 * and summaries of a few earlier days. Past totals are not stored but reckoned back from today's
 * by taking off later registrations. Active teachers come from bit sets of users, which can be
 * united over several days without counting anybody twice. The answer as a whole is kept, while
 * the traffic of the compared days can be counted beforehand.
 */
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type { DaySummary, PlatformGrowth } from '../../contract/growth.ts';
import { dayOf, daysAfter, daysUntil, instant, midnight } from '../days.ts';
import { trafficOfDay } from '../traffic/traffic.ts';
import { deletedUsers, peopleIn, TEACHING, usageRows } from '../usage-days.ts';
import { lastDays } from '../windows.ts';

const DAYS = 30;
/** How many days ago the days were that are compared. */
const COMPARED = { yesterday: 1, previousDay: 2, previousWeek: 8, previousMonth: 31 };

/** It is counted once a day: ahead, so that nobody waits for it. */
export async function countComparedTraffic(db: Db) {
  // These are the same days that the summaries ask for, taken one after another.
  for (const days of Object.values(COMPARED)) await trafficOfDay(db, daysAfter(beijingToday(), -days));
}

export const platformGrowth = (db: Db): Promise<PlatformGrowth> =>
  keptAnswer(db, 'growth', async () => {
    const generatedAt = new Date().toISOString();
    const today = beijingToday();
    const totals = await countTotals(db);
    // Starts 32 days back, as the oldest day compared lies 31 days back. A day compared from
    // further back would need an earlier start, or its registrations would be missing and its
    // total too high.
    const registered = await registrations(db, daysAfter(today, -DAYS - 2));
    const newOn = (day: string) => registered.get(day) ?? 0;
    const since = (days: number) => daysUntil(today, days).reduce((sum, day) => sum + newOn(day), 0);
    const teaching = await activeTeachers(db);

    async function summary(date: string): Promise<DaySummary> {
      // With 1000 teachers today and 30 registered after `date`, the total of that day is 970.
      // Days are written year first, so comparing them as text follows the calendar.
      const later = [...registered].filter(([day]) => day > date).reduce((sum, [, users]) => sum + users, 0);
      return {
        date,
        traffic: await trafficOfDay(db, date),
        totalUsers: totals.users - later,
        newUsers: newOn(date),
        // Nothing is sold here.
        yearPaidAmountFen: 0,
        paidAmountFen: 0,
        paidOrders: 0,
        payingUsers: 0,
      };
    }
    // Yesterday is compared with the day before it, the same weekday a week earlier (8 - 1 = 7
    // days) and the day 30 days earlier.
    const [yesterday, previousDay, previousWeek, previousMonth] = await Promise.all([
      summary(daysAfter(today, -COMPARED.yesterday)),
      summary(daysAfter(today, -COMPARED.previousDay)),
      summary(daysAfter(today, -COMPARED.previousWeek)),
      summary(daysAfter(today, -COMPARED.previousMonth)),
    ]);
    // `teaching` holds days and the spans '7' and '30' in one map; a date never looks like either.
    // Days on which nobody taught or registered have no entry and become 0, so the chart has no
    // gaps.
    return {
      generatedAt,
      totals,
      newUsers: { today: newOn(today), last7Days: since(7), last30Days: since(DAYS) },
      activeTeachers: {
        daily: teaching.get(today) ?? 0,
        weekly: teaching.get('7') ?? 0,
        monthly: teaching.get('30') ?? 0,
      },
      daily: daysUntil(today, DAYS).map((date) => ({
        date,
        activeTeachers: teaching.get(date) ?? 0,
        newUsers: newOn(date),
      })),
      dailySummary: { yesterday, previousDay, previousWeek, previousMonth },
    };
  });

async function countTotals(db: Db): Promise<PlatformGrowth['totals']> {
  // Personal spaces and students are each a full count less the few that no longer count: 500
  // memberships with 20 in classes that are not active give 480. Every part is a single number, so
  // there is exactly one row.
  const { rows } = await db.execute<{ [Name in keyof PlatformGrowth['totals']]: number }>(sql`
    select (select count(*) from teacher_facts)::int as users,
      (select count(*) from accounts a join organizations o on o.id = a.organization_id
        where a.kind = 'ORGANIZATION' and o.status = 'ACTIVE')::int as organizations,
      -- What somebody leaves behind is kept for some time.
      (select count(*) from accounts where kind = 'PERSONAL')::int
        - (select count(*) from accounts where kind = 'PERSONAL' and owner_user_id in ${deletedUsers})::int
        as "personalSpaces",
      (select count(*) from classes where status = 'ACTIVE' and type = 'CLASS')::int as classes,
      -- An index knows all students; few are in a class that is none any more.
      (select count(*) from class_memberships where status = 'ACTIVE' and class_type = 'CLASS')::int
        - (select count(*) from class_memberships m join classes c on c.id = m.class_id
          where m.status = 'ACTIVE' and m.class_type = 'CLASS' and c.status <> 'ACTIVE')::int as students`);
  return rows[0] as PlatformGrowth['totals'];
}

/** How many of today's teachers registered on each day since the first. */
async function registrations(db: Db, first: string) {
  // The day is the one of `dayOf`, not that of the database session, so that it matches the keys
  // made by `daysUntil`.
  const { rows } = await db.execute<{ day: string; users: number }>(sql`
    select ${dayOf(sql`u.created_at`)}::text as day, count(*)::int as users
    from users u join teacher_facts f on f.user_id = u.id
    where u.created_at >= ${instant(midnight(first))} group by 1`);
  return new Map(rows.map(({ day, users }) => [day, users]));
}

/** Who taught: for each day, and under 7 and 30 within so many days. */
async function activeTeachers(db: Db) {
  // `days` is used twice and therefore materialized. For a span the bits of its days are united
  // before they are counted: who taught on Monday and on Tuesday is one person in the week. `day >
  // today - 7` takes in today and the six days before it.
  const { rows } = await db.execute<{ time: string; people: number }>(sql`
    with days as materialized (
      select day, block, bit_or(who) as who from ${await usageRows(db, lastDays(DAYS), [TEACHING])} days group by 1, 2
    )
    select day::text as time, ${peopleIn(sql`who`)} as people from days group by day
    union all
    select span::text, ${peopleIn(sql`who`)} from (
      select span, block, bit_or(who) as who from days join (values (7), (30)) spans (span)
        on day > ${beijingToday()}::date - span group by span, block
    ) united group by span`);
  return new Map(rows.map(({ time, people }) => [time, people]));
}
