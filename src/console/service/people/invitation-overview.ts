import { sql } from 'drizzle-orm';
import { addCalendarDays, calendarDaysUpTo, shanghaiToday } from '#core/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { InvitationDay, InvitationOverview, InvitationRate } from '../../contract/invitations.ts';
import { contactLabel, contactsOf, masked } from './contacts.ts';
import { LAST_STAGE } from './facts.ts';

const MOST_RANKED = 20;

const rate = (part: number, whole: number): InvitationRate => ({ value: whole > 0 ? (part / whole) * 100 : null });

/** The first instant of the Shanghai day that begins a window of so many days, today among them. */
export const windowStart = (days: number) =>
  sql`${`${addCalendarDays(shanghaiToday(), 1 - days)}T00:00:00+08:00`}::timestamptz`;

/**
 * How the invitations spread. Claimed counts when the code was entered, effective when the colleague had a way of her own
 * to sign in. What is asked of somebody's first 30 days counts those whose 30 days ended within the window.
 */
export async function invitationOverview(db: Db, days: number): Promise<InvitationOverview> {
  const since = windowStart(days);
  const { rows: sums } = await db.execute<Record<string, number>>(sql`
    with claimed as (
      select count(*) as claimed, count(*) filter (where bound_at is not null or first_paid_at is not null) as converted
      from referrals where created_at >= ${since}
    ), effective as (
      select count(*) as effective, count(distinct inviter_user_id) as inviters, count(f.first_taught_at) as taught,
        count(*) filter (where f.stage = ${LAST_STAGE}) as activated
      from referrals r left join teacher_facts f on f.user_id = r.referee_user_id where r.bound_at >= ${since}
    ), mature as (
      select count(*) as mature,
        count(*) filter (where first_paid_at <= bound_at + interval '30 days') as paid,
        count(*) filter (where exists (select 1 from referrals next where next.inviter_user_id = r.referee_user_id
          and next.created_at <= r.bound_at + interval '30 days')) as spread
      from referrals r
      where bound_at >= ${since} - interval '30 days' and bound_at < now() - interval '30 days'
    ), observed as (
      select count(*) as observing from referrals where bound_at >= now() - interval '30 days'
    ), registered as (
      select count(*) as registered, count(r.id) as invited
      from users u left join referrals r on r.referee_user_id = u.id
      where u.created_at >= ${since} and u.kind = 'TEACHER'
    ), clusters as (
      select count(*) as clusters from (${sharedAddresses(since)}) shared
    )
    select * from claimed, effective, mature, observed, registered, clusters`);
  const sum = (name: string) => Number(sums[0]?.[name] ?? 0);

  return {
    summary: {
      effective: sum('effective'),
      claimed: sum('claimed'),
      effectiveConversion: rate(sum('converted'), sum('claimed')),
      activeInviters: sum('inviters'),
      averageEffectivePerInviter: sum('inviters') > 0 ? sum('effective') / sum('inviters') : null,
      firstTeachingAction: rate(sum('taught'), sum('effective')),
      thirtyDaySecondSpread: { ...rate(sum('spread'), sum('mature')), observing: sum('observing') },
      viralRegistrationContribution: { ...rate(sum('invited'), sum('registered')), denominator: sum('registered') },
      thirtyDayFirstPaid: rate(sum('paid'), sum('mature')),
      invitedActivation: rate(sum('activated'), sum('effective')),
      possibleOrganizationClusters: sum('clusters'),
    },
    trend: await readTrend(db, days),
    ranking: await rankInviters(db, days),
    dataCoverage: { historicalClaimsWithoutTimestamp: 0 },
  };
}

/** Addresses from which several invited colleagues signed in, as far back as sign-ins are kept: a hint, no more. */
const sharedAddresses = (since: ReturnType<typeof windowStart>) => sql`
  select s.ip, array_agg(distinct s.user_id) as user_ids
  from sessions s join referrals r on r.referee_user_id = s.user_id
  where r.bound_at >= ${since} and s.ip is not null
  group by s.ip having count(distinct s.user_id) > 1`;

async function readTrend(db: Db, days: number): Promise<InvitationDay[]> {
  const since = windowStart(days);
  const counted = (column: 'created_at' | 'bound_at' | 'first_paid_at') => {
    const at = sql.identifier(column);
    return sql`select (${at} at time zone 'Asia/Shanghai')::date::text as date, ${column} as kind, count(*)::int as count
      from referrals where ${at} >= ${since} group by 1`;
  };
  const { rows } = await db.execute<{ date: string; kind: string; count: number }>(
    sql`${counted('created_at')} union all ${counted('bound_at')} union all ${counted('first_paid_at')}`,
  );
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
type RankRow = Counts & { userId: number; displayName: string; code: string | null; lastEffectiveAt: string };

async function rankInviters(db: Db, days: number): Promise<InvitationOverview['ranking']> {
  const since = windowStart(days);
  const { rows } = await db.execute<RankRow>(sql`
    with shared as (select unnest(user_ids) as user_id from (${sharedAddresses(since)}) addresses)
    select u.id as "userId", u.display_name as "displayName", u.invite_code as code,
      count(*) filter (where r.created_at >= ${since})::int as claimed,
      count(*) filter (where r.created_at >= ${since} and r.bound_at is not null)::int as converted,
      count(*) filter (where r.bound_at >= ${since})::int as effective,
      count(f.first_taught_at) filter (where r.bound_at >= ${since})::int as taught,
      count(*) filter (where r.bound_at >= ${since} and f.stage = ${LAST_STAGE})::int as activated,
      count(*) filter (where r.bound_at >= ${since} and r.referee_user_id in (select user_id from shared))::int as shared,
      to_json(max(r.bound_at)) as "lastEffectiveAt"
    from referrals r
    join users u on u.id = r.inviter_user_id and u.status = 'ACTIVE'
    left join teacher_facts f on f.user_id = r.referee_user_id
    where r.created_at >= ${since} or r.bound_at >= ${since}
    group by u.id having count(*) filter (where r.bound_at >= ${since}) > 0
    order by effective desc, claimed desc, u.id limit ${MOST_RANKED}`);
  const contacts = await contactsOf(
    db,
    rows.map(({ userId }) => userId),
  );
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
