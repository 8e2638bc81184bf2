/*
 * Lists the people behind one bar of the growth chart, with how much each did that day and when
 * last. The series decides where the people come from: the registrations, or the stored marks of
 * who taught. One query then adds names and uses, and the contacts are fetched for the listed
 * people only and masked.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { RegistrationMethod } from '../../../contract/people.ts';
import { contactLabel, contactsOf, masked } from '../../../service/people/contacts.ts';
import { isUse } from '../../../service/people/facts.ts';
import type { GrowthDetail, GrowthSeries } from '../../contract/growth.ts';
import { DAY_MS, instant, midnight } from '../days.ts';
import { TEACHING, teachingActs, usageRows } from '../usage-days.ts';

const MOST_LISTED = 500;

/** The people of one bar. */
export async function growthDetail(
  db: Db,
  { series, date }: { series: GrowthSeries; date: string },
): Promise<GrowthDetail> {
  const from = midnight(date);
  const to = new Date(from.getTime() + DAY_MS);
  const onThatDay = (at: SQL) => sql`${at} >= ${instant(from)} and ${at} < ${instant(to)}`;
  // Who taught is kept as bits, 4096 users to a block. User 5000 is bit 904 of block 1, as 1 *
  // 4096 + 904 = 5000. Several rows of a block are united first, so nobody is listed twice.
  const people =
    series === 'newUsers'
      ? sql`select id as user_id from users where ${onThatDay(sql`created_at`)}`
      : sql`select block * 4096 + bit as user_id
          from (
            select block, bit_or(who) as who from ${await usageRows(db, { from, to }, [TEACHING])} days group by 1
          ) blocks, generate_series(0, 4095) bit
          where get_bit(who, bit) = 1`;
  // The list is cut before uses are looked up, while `total` still counts everybody. Reported
  // events take precedence, and acts count only where there are none: 3 events and 2 acts give 3,
  // no events and 2 acts give 2. `greatest` passes over a null, so one source is enough for the
  // last time.
  const { rows } = await db.execute<{
    userId: number;
    displayName: string;
    method: RegistrationMethod;
    createdAt: string;
    uses: number;
    lastUseAt: string | null;
    total: number;
  }>(sql`
    with people as (
      select u.id, u.display_name, u.registration_method, u.created_at, count(*) over ()::int as total
      from (${people}) people join teacher_facts f using (user_id) join users u on u.id = user_id
      order by u.id desc limit ${MOST_LISTED}
    ), taught as (
      -- A browser may report nothing of what she does. One roll leaves a mark for each pupil, all of one moment.
      select user_id, count(distinct at)::int as acts, max(at) as last_at from (${teachingActs({ from, to })}) acts
      where user_id = any(array(select id from people)) group by 1
    )
    select p.id as "userId", p.display_name as "displayName", p.registration_method as method,
      p.created_at as "createdAt", p.total, coalesce(nullif(e.uses, 0), t.acts, 0) as uses,
      greatest(e.last_at, t.last_at) as "lastUseAt"
    from people p left join taught t on t.user_id = p.id cross join lateral (
      select count(*)::int as uses, max(at) as last_at from usage_events
      where user_id = p.id and ${onThatDay(sql`at`)} and ${isUse}
    ) e order by p.id desc`);
  const contacts = await contactsOf(
    db,
    rows.map(({ userId }) => userId),
  );
  // Each row carries the same total; without rows there is nobody.
  const total = rows[0]?.total ?? 0;
  return {
    totalUsers: total,
    users: rows.map(({ userId, displayName, method, createdAt, uses, lastUseAt }) => {
      // A new user is shown with the moment of registering, an active teacher with her last use on
      // that day.
      const observedAt = series === 'newUsers' ? createdAt : lastUseAt;
      return {
        userId,
        displayName,
        email: contactLabel(masked(contacts.get(userId)), method),
        eventCount: uses,
        observedAt: observedAt && new Date(observedAt).toISOString(),
      };
    }),
    truncated: total > MOST_LISTED,
  };
}
