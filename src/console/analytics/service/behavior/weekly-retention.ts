/*
 * Groups teachers by the week in which they registered or first taught, and tells who taught again
 * in a later week. weeklyRetention counts this for a table of cohorts, weeklyRetentionUsers lists
 * the people behind one cell. Both build on the same people, taught, hasTaught and target, so a
 * change to one of these changes the figure and its list together. Weeks begin on Monday at
 * midnight in Beijing, and the end of a span is exclusive.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import { reachedAt } from '../../../service/people/facts.ts';
import {
  RETENTION_WEEKS,
  type WeeklyBasis,
  type WeeklyOutcome,
  type WeeklyRetentionReport,
  type WeeklyRetentionUserPage,
} from '../../contract/behavior.ts';
import { share } from '../../model/share.ts';
import { collectionStart } from '../collection.ts';
import { dayOf, daysAfter, instant, midnight } from '../days.ts';
import { TEACHING, teachingActs, usageRows } from '../usage-days.ts';

/**
 * A plain date is parsed as UTC, so its weekday is asked in UTC too. Wednesday 2026-01-07 goes
 * back (3 + 6) % 7 = 2 days to 01-05, Sunday 01-11 goes back 6 days to the same Monday.
 */
export const mondayOf = (day: string) => daysAfter(day, -((new Date(day).getUTCDay() + 6) % 7));

/** The Monday of a day, in SQL. */
const weekOf = (day: SQL) => sql`date_trunc('week', (${day})::timestamp)::date`;

/** Every teacher who began in that time, with her week. */
const people = (basis: WeeklyBasis, from: string, to: string) => {
  // Null for who hasn't taught yet. With teaching as the basis, the comparisons below then drop
  // her; with registration she stays in her cohort.
  const taughtAt = reachedAt('first_teaching_action');
  const begin = basis === 'registration' ? sql`u.created_at` : taughtAt;
  return sql`select u.id, u.display_name, u.public_code, u.created_at, ${taughtAt} as taught_at,
      ${weekOf(dayOf(begin))} as week
    from teacher_facts f join users u on u.id = f.user_id
    where ${begin} >= ${instant(midnight(from))} and ${begin} < ${instant(midnight(to))}`;
};

/** Who taught in which week, as bits. */
const taught = async (db: Db, from: string, to: string) => sql`
  select ${weekOf(sql`day`)} as week, block, bit_or(who) as who
  from ${await usageRows(db, { from: midnight(from), to: midnight(to) }, [TEACHING])} days group by 1, 2`;

/** 1 for who taught, 0 for who didn't. */
const hasTaught = sql`coalesce(get_bit(t.who, p.id & 4095), 0)`;

/** The observed week of a cohort, and whether it can be told who came back in it. */
function target(cohortWeek: string, week: number, startedAt: Date | null) {
  // Week 1 of the cohort of 2026-01-05 runs from 01-12 up to, but not including, 01-19. It is over
  // from 01-19 on.
  const start = daysAfter(cohortWeek, week * 7);
  const end = daysAfter(start, 7);
  const isOver = end <= beijingToday();
  // Collection must have begun by the first midnight of the week. Otherwise somebody who taught
  // before it began would pass for one who stayed away.
  const isCollected = startedAt !== null && startedAt <= midnight(start);
  return { start, end, state: !isOver ? 'OBSERVING' : isCollected ? 'MATURE' : 'UNKNOWN' } as const;
}

export const weeklyRetention = (db: Db, basis: WeeklyBasis, weeks: number) =>
  keptAnswer(db, `weekly-retention ${basis} ${weeks}`, async (): Promise<WeeklyRetentionReport> => {
    const monday = mondayOf(beijingToday());
    // The current week is one of the weeks: with 12 of them and the Monday 2026-03-30, the first
    // cohort is that of 2026-01-12.
    const from = daysAfter(monday, 7 * (1 - weeks));
    // The cross join gives each teacher one row for each observed week, so `users` is the whole
    // cohort in every row. The left join keeps those without a bitmap, whom hasTaught counts as 0.
    // Teacher 8199 is found in block 8199 >> 12 = 2 at bit 8199 & 4095 = 7. Teaching is read up to
    // this Monday only, as the running week can't be mature.
    const { rows } = await db.execute<{ cohort: string; after: number; users: number; retained: number }>(sql`
      with people as materialized (${people(basis, from, daysAfter(monday, 7))}),
      taught as materialized (${await taught(db, from, monday)})
      select p.week::text as cohort, after, count(*)::int as users, sum(${hasTaught})::int as retained
      from people p cross join unnest(${sql.param([...RETENTION_WEEKS])}::int[]) after
      left join taught t on t.week = p.week + 7 * after and t.block = p.id >> 12
      group by 1, 2`);
    const startedAt = await collectionStart(db, 'usage_events');
    const counted = new Map(rows.map((row) => [`${row.cohort} ${row.after}`, row]));
    const [first] = rows.map(({ cohort }) => cohort).sort();
    const cohorts = [];
    // Goes back from this week to the earliest cohort with anybody in it. Empty weeks in between
    // get NO_DATA cells; without any cohort, the list stays empty.
    for (let cohortWeek = monday; first && cohortWeek >= first; cohortWeek = daysAfter(cohortWeek, -7)) {
      const cohortUsers = counted.get(`${cohortWeek} ${RETENTION_WEEKS[0]}`)?.users ?? 0;
      const cells = RETENTION_WEEKS.map((week) => {
        const { start, end, state } = target(cohortWeek, week, startedAt);
        const isMature = cohortUsers > 0 && state === 'MATURE';
        // Null means that it can't be told, 0 that nobody came back.
        const retainedUsers = isMature ? (counted.get(`${cohortWeek} ${week}`)?.retained ?? 0) : null;
        return {
          week,
          state: cohortUsers > 0 ? state : ('NO_DATA' as const),
          value: retainedUsers === null ? null : share(retainedUsers, cohortUsers),
          retainedUsers,
          denominator: isMature ? cohortUsers : null,
          targetWeekStart: start,
          targetWeekEndExclusive: end,
        };
      });
      cohorts.push({ cohortWeek, cohortUsers, cells });
    }
    return { coverageStartedAt: startedAt?.toISOString() ?? null, generatedAt: new Date().toISOString(), cohorts };
  });

interface WeeklyUsersQuestion {
  basis: WeeklyBasis;
  cohortWeek: string;
  week: number;
  outcome: WeeklyOutcome;
  limit: number;
  offset: number;
}

/** Whom a mature cell counts, or leaves out. */
export async function weeklyRetentionUsers(
  db: Db,
  { basis, cohortWeek, week, outcome, limit, offset }: WeeklyUsersQuestion,
): Promise<WeeklyRetentionUserPage> {
  const { start, end, state } = target(cohortWeek, week, await collectionStart(db, 'usage_events'));
  // Refused with 409, since an empty list would look like an answer.
  if (state !== 'MATURE' || cohortWeek !== mondayOf(cohortWeek)) {
    return fail(409, 'NOT_MATURE', '这一周还不能判断谁已留存');
  }
  // `taught` covers just the observed week and so has one row for each block. That is why joining
  // by block alone lists nobody twice. The total is counted before the limit applies.
  const { rows } = await db.execute<WeeklyUser & { total: number }>(sql`
    with taught as materialized (${await taught(db, start, end)})
    select p.id as "userId", p.display_name as "displayName", p.public_code as "publicCode",
      p.created_at as "registeredAt", p.taught_at as "activationAt", (count(*) over ())::int as total
    from (${people(basis, cohortWeek, daysAfter(cohortWeek, 7))}) p left join taught t on t.block = p.id >> 12
    where ${hasTaught} = ${outcome === 'retained' ? 1 : 0}
    order by p.id limit ${limit} offset ${offset}`);
  // The bitmaps hold no times, so the first act of the week is looked up for the teachers of this
  // page; who has none gets null.
  const acts = await firstActs(
    db,
    { from: midnight(start), to: midnight(end) },
    rows.map(({ userId }) => userId),
  );
  const totalUsers = rows[0]?.total ?? 0;
  return {
    totalUsers,
    offset,
    limit,
    hasMore: offset + rows.length < totalUsers,
    users: rows.map(({ total: _, ...user }) => ({
      ...user,
      registeredAt: instantText(user.registeredAt),
      activationAt: instantText(user.activationAt),
      teachingActionAt: instantText(acts.get(user.userId)),
    })),
  };
}

type WeeklyUser = {
  userId: number;
  displayName: string;
  publicCode: string;
  registeredAt: string;
  activationAt: string | null;
};

const instantText = (time: string | null | undefined) => (time ? new Date(time).toISOString() : null);

async function firstActs(db: Db, span: { from: Date; to: Date }, userIds: number[]) {
  if (userIds.length === 0) return new Map<number, string>();
  const { rows } = await db.execute<{ userId: number; at: string }>(sql`
    select user_id as "userId", min(at) as at from (${teachingActs(span)}) acts
    where user_id = any(${sql.param(userIds)}::int[]) group by 1`);
  return new Map(rows.map(({ userId, at }) => [userId, at]));
}
