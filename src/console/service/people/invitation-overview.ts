/*
 * Computes the figures of the invitation overview: a summary, a count for each day and a ranking
 * of inviters. The three parts are read one after the other and kept together under a key that
 * holds the number of days. All of them start at the same Shanghai midnight, given by
 * `windowStart`, which also serves the list of links. Two clocks run side by side: `created_at`
 * for claimed and `bound_at` for effective, so a referral may fall into the window by one and not
 * by the other. Stages come from `teacher_facts`, so those figures are as fresh as that table.
 */
import { type SQL, sql } from 'drizzle-orm';
import { addCalendarDays, calendarDaysUpTo, shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { InvitationDay, InvitationOverview, InvitationRate } from '../../contract/referrals.ts';
import { keptAnswer } from '../kept-answers.ts';
import { contactLabel, contactsOf, masked } from './contacts.ts';
import { LAST_STAGE, reachedAt } from './facts.ts';

const MOST_RANKED = 20;
/**
 * An expression for use inside the queries below. `count` skips nulls, so counting it gives the
 * people who have reached that stage.
 */
const taughtAt = reachedAt('first_teaching_action');

/**
 * A percentage: 2 of 3 gives 66.67. Nobody in `whole` gives null, which tells "no data" from a
 * true 0.
 */
const rate = (part: number, whole: number): InvitationRate => ({ value: whole > 0 ? (part / whole) * 100 : null });

/** The first instant of the Shanghai day that begins a window of so many days, today among them. */
export const windowStart = (days: number) =>
  sql`${`${addCalendarDays(shanghaiToday(), 1 - days)}T00:00:00+08:00`}::timestamptz`;

/**
 * How the invitations spread. Claimed counts when the code was entered, effective when the colleague had a way of her own
 * to sign in. What is asked of somebody's first 30 days counts those whose 30 days ended within the window.
 */
export const invitationOverview = (db: Db, days: number): Promise<InvitationOverview> =>
  keptAnswer(db, `invitations ${days}`, async () => ({
    summary: await summarize(db, days),
    trend: await readTrend(db, days),
    ranking: await rankInviters(db, days),
    dataCoverage: { historicalClaimsWithoutTimestamp: 0 },
  }));

/**
 * Every figure has its own cohort, and a rate must divide numbers of the same one. Check which
 * column the window is applied to before reusing a count.
 */
async function summarize(db: Db, days: number): Promise<InvitationOverview['summary']> {
  const since = windowStart(days);
  // The queries passed here aggregate without an outer `group by`, so they return exactly one row
  // even over empty tables. The cast relies on that; a grouped query could leave it undefined.
  const count = async <Name extends string>(query: SQL) => {
    const { rows } = await db.execute<Record<Name, number>>(query);
    return rows[0] as Record<Name, number>;
  };
  // One after the other, so that others are served in between.
  const { claimed, converted } = await count<'claimed' | 'converted'>(sql`
    select count(*)::int as claimed, count(coalesce(bound_at, first_paid_at))::int as converted
    from referrals where created_at >= ${since}`);
  // Somebody who claimed before the window and was bound within it counts here but not in
  // `claimed`. That is why the conversion uses `converted`, which is counted among the claimed,
  // and not `effective`.
  const { effective, inviters } = await count<'effective' | 'inviters'>(sql`
    select count(*)::int as effective, count(distinct inviter_user_id)::int as inviters
    from referrals where bound_at >= ${since}`);
  // The cohort is again those bound within the window, so both numbers can be divided by
  // `effective`. An invited user without a row in `teacher_facts` counts for neither.
  const { taught, activated } = await count<'taught' | 'activated'>(sql`
    select count(${taughtAt})::int as taught, count(*) filter (where stage = ${LAST_STAGE})::int as activated
    from teacher_facts f where user_id in (select referee_user_id from referrals where bound_at >= ${since})`);
  // Window and cohort are shifted back by 30 days, so that each person counted has had the full 30
  // days. For 7 days that is from midnight 36 days before today until exactly 30 days ago. `next`
  // holds the first referral each person made herself, one row per inviter, so the join doesn't
  // multiply rows. Where she made none, `next_at` is null and the filter leaves her out.
  const { mature, paid, spread } = await count<'mature' | 'paid' | 'spread'>(sql`
    select count(*)::int as mature, count(*) filter (where first_paid_at <= bound_at + interval '30 days')::int as paid,
      count(*) filter (where next_at <= bound_at + interval '30 days')::int as spread
    from referrals r
    left join (select inviter_user_id, min(created_at) as next_at from referrals group by 1) next
      on next.inviter_user_id = r.referee_user_id
    where bound_at >= ${since} - interval '30 days' and bound_at < now() - interval '30 days'`);
  // These are the ones whose 30 days still run. The number doesn't depend on the window asked for.
  const { observing } = await count<'observing'>(sql`
    select count(*)::int as observing from referrals where bound_at >= now() - interval '30 days'`);
  // The left join keeps those who came without an invitation. `count(r.id)` skips them, while
  // `count(*)` includes them.
  const { registered, invited } = await count<'registered' | 'invited'>(sql`
    select count(*)::int as registered, count(r.id)::int as invited
    from users u left join referrals r on r.referee_user_id = u.id
    where u.created_at >= ${since} and u.kind = 'TEACHER' and u.status = 'ACTIVE'`);
  // Counts addresses, not people: two colleagues who share two addresses make two clusters.
  const { clusters } = await count<'clusters'>(sql`
    select count(*)::int as clusters from (${sharedAddresses(since)}) shared`);

  return {
    effective,
    claimed,
    effectiveConversion: rate(converted, claimed),
    activeInviters: inviters,
    averageEffectivePerInviter: inviters > 0 ? effective / inviters : null,
    firstTeachingAction: rate(taught, effective),
    thirtyDaySecondSpread: { ...rate(spread, mature), observing },
    viralRegistrationContribution: { ...rate(invited, registered), denominator: registered },
    thirtyDayFirstPaid: rate(paid, mature),
    invitedActivation: rate(activated, effective),
    possibleOrganizationClusters: clusters,
  };
}

/** Addresses from which several invited colleagues signed in, as far back as sign-ins are kept: a hint, no more. */
const sharedAddresses = (since: ReturnType<typeof windowStart>) => sql`
  select s.ip, array_agg(distinct s.user_id) as user_ids
  from sessions s join referrals r on r.referee_user_id = s.user_id
  where r.bound_at >= ${since} and s.ip is not null
  group by s.ip having count(distinct s.user_id) > 1`;

/**
 * The database returns only days on which something happened, and the calendar fills in the others
 * with zeros.
 */
async function readTrend(db: Db, days: number): Promise<InvitationDay[]> {
  const since = windowStart(days);
  // The column name goes in twice: quoted as an identifier, and as a plain value that labels the
  // rows. Days are cut in Shanghai time, so 17:00 UTC on 1 May counts for 2 May.
  const counted = (column: 'created_at' | 'bound_at' | 'first_paid_at') => {
    const at = sql.identifier(column);
    return sql`select (${at} at time zone 'Asia/Shanghai')::date::text as date, ${column} as kind, count(*)::int as count
      from referrals where ${at} >= ${since} group by 1`;
  };
  const { rows } = await db.execute<{ date: string; kind: string; count: number }>(
    sql`${counted('created_at')} union all ${counted('bound_at')} union all ${counted('first_paid_at')}`,
  );
  // Day and kind together form the key, since one day can have up to three rows.
  const counts = new Map(rows.map(({ date, kind, count }) => [`${date} ${kind}`, count]));
  const on = (date: string, kind: string) => counts.get(`${date} ${kind}`) ?? 0;
  return calendarDaysUpTo(shanghaiToday(), days).map((date) => ({
    date,
    claimed: on(date, 'created_at'),
    effective: on(date, 'bound_at'),
    paid: on(date, 'first_paid_at'),
  }));
}

type Counts = Record<'claimed' | 'converted' | 'effective' | 'taught' | 'activated' | 'shared', number>;
/**
 * `lastEffectiveAt` can't be null here: whoever is ranked has at least one referral bound within
 * the window.
 */
type RankRow = Counts & { userId: number; displayName: string; code: string | null; lastEffectiveAt: string };

/**
 * `best` settles the few inviters first, so the wider joins touch only their referrals. Those are
 * joined without regard to the window, hence the filter on each count: `created_at` for claimed
 * and converted, `bound_at` for the rest. The outer order repeats that of `best`, effective first
 * and then the id, so the ranks agree with the choice. An address may repeat a user in `shared`,
 * which `in` doesn't mind.
 */
async function rankInviters(db: Db, days: number): Promise<InvitationOverview['ranking']> {
  const since = windowStart(days);
  const { rows } = await db.execute<RankRow>(sql`
    with best as materialized (
      select inviter_user_id, count(*) as effective from referrals
      where bound_at >= ${since} and inviter_user_id in (select user_id from teacher_facts)
      group by 1 order by effective desc, inviter_user_id limit ${MOST_RANKED}
    ), shared as materialized (select unnest(user_ids) as user_id from (${sharedAddresses(since)}) addresses)
    select u.id as "userId", u.display_name as "displayName", u.invite_code as code, best.effective::int as effective,
      count(*) filter (where r.created_at >= ${since})::int as claimed,
      count(coalesce(r.bound_at, r.first_paid_at)) filter (where r.created_at >= ${since})::int as converted,
      count(${taughtAt}) filter (where r.bound_at >= ${since})::int as taught,
      count(*) filter (where r.bound_at >= ${since} and f.stage = ${LAST_STAGE})::int as activated,
      count(*) filter (where r.bound_at >= ${since} and r.referee_user_id in (select user_id from shared))::int as shared,
      to_json(max(r.bound_at)) as "lastEffectiveAt"
    from best
    join users u on u.id = best.inviter_user_id
    join referrals r on r.inviter_user_id = u.id
    left join teacher_facts f on f.user_id = r.referee_user_id
    group by u.id, best.effective order by best.effective desc, u.id`);
  const contacts = await contactsOf(
    db,
    rows.map(({ userId }) => userId),
  );
  // Ranks follow the position, so equal inviters still get different ones. Taught and activated
  // are head counts here, while the summary gives them as rates.
  return rows.map((row, index) => ({
    userId: row.userId,
    rank: index + 1,
    displayName: row.displayName,
    accountLabel: contactLabel(masked(contacts.get(row.userId))),
    code: row.code ?? '',
    claimed: row.claimed,
    effective: row.effective,
    effectiveConversion: rate(row.converted, row.claimed),
    firstTeachingAction: row.taught,
    activated: row.activated,
    sharedIpInvitees: row.shared,
    lastEffectiveAt: row.lastEffectiveAt,
  }));
}
