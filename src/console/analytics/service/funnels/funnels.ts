/*
 * Turns funnel definitions into SQL, counts how many people got to each step, and lists the people
 * behind one step. The filters fix a period, period and filters select a cohort, and the times at
 * which its members reached the steps are evened out before they are counted. Counts and lists
 * build on that same query, so both follow one rule for who reached what. Accounts are asked in
 * groups, whose answers are then added up or merged.
 */
import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type {
  Funnel,
  FunnelFilters,
  FunnelOutcome,
  FunnelReport,
  FunnelStageUserPage,
  FunnelStep,
} from '../../contract/funnels.ts';
import { share } from '../../model/share.ts';
import { type AccountGroups, accountGroups, addUpGroups, askGroups } from '../account-groups.ts';
import { collectionStart, coverageOf } from '../collection.ts';
import { DAY_MS, instant, midnight } from '../days.ts';
import { FEATURES } from '../features/features.ts';
import { FUNNELS, type FunnelDefinition } from './funnel-definitions.ts';

/** Who entered before `entryEnds` has had all the days to complete it. The same all day long, for report and lists. */
function periodOf({ entryDays, completionDays }: FunnelFilters) {
  // With 30 entry days and 7 completion days, entry ends at the midnight seven days before today's
  // and starts 30 days before that. Even the last one to enter has then had her full 7 days by
  // today's midnight, so nobody still under way lowers a rate.
  const entryEnds = new Date(midnight(beijingToday()).getTime() - completionDays * DAY_MS);
  return { entryStarts: new Date(entryEnds.getTime() - entryDays * DAY_MS), entryEnds, observingEnds: new Date() };
}

/**
 * Refers to `u`, so it fits only into a query that gives `users` this name. A membership that is
 * not active, or in an organization of another kind, does not count.
 */
const isMember = sql`exists (
  select from organization_members m join organizations o on o.id = m.organization_id
  where m.user_id = u.id and m.status = 'ACTIVE' and o.kind = 'SCHOOL')`;

/** Nobody pays, so everybody has the same plan. */
function fits({ registrationMethod, plan, workspaceKind }: FunnelFilters) {
  const conditions = [
    registrationMethod === 'ALL' ? null : sql`u.registration_method = ${registrationMethod}`,
    plan === 'ALL' || plan === 'FREE' ? null : sql`false`,
    workspaceKind === 'ALL' ? null : workspaceKind === 'ORGANIZATION' ? isMember : sql`not ${isMember}`,
  ].filter((condition) => condition !== null);
  // Begins with `and` because it is put behind the conditions on the entry time. With no condition
  // it has to be empty, or a loose `and` would break the query.
  return conditions.length > 0 ? sql`and ${sql.join(conditions, sql` and `)}` : sql``;
}

/**
 * Takes the place of an account group where one query covers all accounts at once.
 */
const everybody = sql`true`;

/**
 * Who entered from `from` up to, but not including, `to`. An entry that is null, as for somebody
 * who never taught, fails the comparisons and leaves her out. The time to complete runs in hours
 * from her own entry: 7 days are 168 hours, whatever the time zone of the database session.
 */
const entered = ({ entry }: FunnelDefinition, filters: FunnelFilters, from: Date, to: Date, accounts: SQL) => sql`
  select u.id as user_id, ${entry} as entry_at, ${entry} + ${filters.completionDays}::int * interval '24 hours' as ends_at,
    f.reached_at, f.last_active_at
  from teacher_facts f join users u on u.id = f.user_id
  where ${entry} >= ${instant(from)} and ${entry} < ${instant(to)} ${fits(filters)}
    and ${accounts}`;

/**
 * `cohort` and `reached`, to be selected from: the people, and when they reached each step. Who reached a later step has
 * reached the earlier ones, at that time at the latest.
 */
function withReached(funnel: FunnelDefinition, filters: FunnelFilters, accounts: SQL): SQL {
  const { entryStarts, entryEnds } = periodOf(filters);
  // The window runs from the last step back to the first and keeps the earliest time so far. Times
  // of day 0, null and day 5 become 0, 5 and 5: the step skipped counts as reached with the later
  // one. A time before entering is raised to the entry. The filter drops what came at `ends_at` or
  // after, and also nulls, which `greatest` alone would turn into the entry time. The outer order
  // puts the array back into the order of the steps.
  return sql`
    with cohort as materialized (${entered(funnel, filters, entryStarts, entryEnds, accounts)}),
    reached as materialized (
      select f.*, array(
        select min(greatest(own.at, f.entry_at)) filter (where own.at < f.ends_at) over (order by own.step desc)
        from unnest(steps.times) with ordinality own (at, step) order by own.step
      ) as times
      from cohort f cross join lateral (select ${funnel.times} as times) steps
    )`;
}

function stepsOf(funnel: Pick<FunnelDefinition, 'steps'>, users: readonly number[]): FunnelStep[] {
  const entry = users[0] ?? 0;
  // A step without a count is taken as 0. The first step has none before it, so its
  // `rateOfPrevious` is null and not a rate.
  return funnel.steps.map((step, index) => ({
    ...step,
    users: users[index] ?? 0,
    rateOfEntry: share(users[index] ?? 0, entry),
    rateOfPrevious: index > 0 ? share(users[index] ?? 0, users[index - 1] ?? 0) : null,
  }));
}

/** Where most people are lost. */
export function largestDropoff(steps: readonly FunnelStep[]): Funnel['largestDropoff'] {
  let largest: Funnel['largestDropoff'] = null;
  let most = 0;
  steps.forEach((step, index) => {
    const previous = steps[index - 1];
    const users = previous ? previous.users - step.users : 0;
    // A tie keeps the earlier pair: with 100, 60 and 20 users both steps lose 40, and the first is
    // named. As `most` starts at 0, a funnel that loses nobody leaves the result null.
    if (!previous || users <= most) return;
    most = users;
    largest = { fromStepKey: previous.key, toStepKey: step.key, users, rate: share(users, previous.users) };
  });
  return largest;
}

async function readBranches(
  db: Db,
  { branches, ...funnel }: FunnelDefinition,
  filters: FunnelFilters,
  groups: AccountGroups,
  matureUsers: number,
) {
  if (!branches) return null;
  const { entryStarts, entryEnds } = periodOf(filters);
  // `branches` selects from `cohort f`, so the cohort needs exactly this name here. The times of
  // the steps play no part, and `reached` is left out.
  const used = await addUpGroups<'once' | 'again'>(
    db,
    groups,
    (accounts) => sql`
      with cohort as materialized (${entered(funnel, filters, entryStarts, entryEnds, accounts)})
      ${branches}`,
  );
  // Goes through the features and not through the rows, so that a feature nobody used still
  // appears, with zeros. Both rates are of the whole cohort: if 20 of 50 used it and 5 of them did
  // so again, the 5 are set against 50, not against 20.
  return FEATURES.map(({ key, label, success }) => {
    const { once, again } = used.get(success) ?? { once: 0, again: 0 };
    return {
      key,
      title: label,
      steps: [
        { key: 'once', label: '使用过', users: once, rateOfEntry: share(once, matureUsers) },
        { key: 'again', label: '再次使用', users: again, rateOfEntry: share(again, matureUsers) },
      ],
    };
  });
}

async function readFunnel(
  db: Db,
  funnel: FunnelDefinition,
  filters: FunnelFilters,
  groups: AccountGroups,
): Promise<Funnel> {
  const { entryStarts, entryEnds, observingEnds } = periodOf(filters);
  // `count(at)` passes over nulls, so a step that nobody reached still gives a row with 0. The key
  // is the step's number as text, and `with ordinality` starts at 1.
  const reached = await addUpGroups<'users'>(
    db,
    groups,
    (accounts) => sql`${withReached(funnel, filters, accounts)}
      select step::text as key, count(at)::int as users
      from reached, unnest(times) with ordinality own (at, step) group by step`,
  );
  // Those who entered too recently to be judged, from `entryEnds` until now. They are only
  // counted, and appear in no step.
  const { rows: observed } = await db.execute<{ users: number }>(sql`
    select count(*)::int as users from (${entered(funnel, filters, entryEnds, observingEnds, everybody)}) observed`);
  const steps = stepsOf(
    funnel,
    funnel.steps.map((_, index) => reached.get(String(index + 1))?.users ?? 0),
  );
  // The first step is entering, so its count is the size of the cohort.
  const matureUsers = steps[0]?.users ?? 0;
  const startedAt = await collectionStart(db, 'usage_events');
  return {
    key: funnel.key,
    title: funnel.title,
    category: funnel.category,
    definitionVersion: funnel.version,
    cohort: {
      entryDefinition: funnel.entryDefinition,
      matureUsers,
      observingUsers: observed[0]?.users ?? 0,
      entryStartsAt: entryStarts.toISOString(),
      entryEndsAt: entryEnds.toISOString(),
      observingEndsAt: observingEnds.toISOString(),
    },
    collection: { state: coverageOf(startedAt, entryStarts), startsAt: startedAt?.toISOString() ?? null },
    steps,
    largestDropoff: largestDropoff(steps),
    branches: await readBranches(db, funnel, filters, groups, matureUsers),
  };
}

/**
 * The filters are part of the key, so that each selection keeps an answer of its own.
 */
export const readFunnels = (db: Db, filters: FunnelFilters) =>
  keptAnswer(db, JSON.stringify(['funnels', filters]), async (): Promise<FunnelReport> => {
    // Asked for once, so that all funnels of a report work with the same groups.
    const groups = await accountGroups(db);
    const funnels: Funnel[] = [];
    for (const funnel of FUNNELS) funnels.push(await readFunnel(db, funnel, filters, groups));
    return { generatedAt: new Date().toISOString(), funnels };
  });

export interface StageQuestion {
  funnelKey: string;
  stageKey: string;
  outcome: FunnelOutcome;
  limit: number;
  offset: number;
}

/** Who reached a step, or was lost at it: reached the one before, and not this one. */
export async function funnelStageUsers(
  db: Db,
  filters: FunnelFilters,
  { funnelKey, stageKey, outcome, limit, offset }: StageQuestion,
): Promise<FunnelStageUserPage> {
  const funnel = FUNNELS.find(({ key }) => key === funnelKey);
  // Steps are numbered from 1, like the elements of an SQL array. An unknown funnel or step gives
  // -1 + 1 = 0, which is answered with 404.
  const step = (funnel?.steps.findIndex(({ key }) => key === stageKey) ?? -1) + 1;
  if (!funnel || step === 0) return fail(404, 'NOT_FOUND', '没有这个漏斗步骤');
  const at = sql`times[${step}::int]`;
  // For the first step this is `times[0]`, which Postgres reads as null. So nobody is ever lost at
  // entering, and `previousAt` is null there.
  const previousAt = sql`times[${step - 1}::int]`;
  const isMeant = outcome === 'reached' ? sql`${at} is not null` : sql`${previousAt} is not null and ${at} is null`;
  // Each group gives its own first `offset + limit` people, since the whole page may come from a
  // single group: 60 from each for offset 40 and limit 20. `total` is a window count, taken before
  // the limit cuts the rows.
  const found = await askGroups<StageUser & { total: number }>(
    db,
    await accountGroups(db),
    (accounts) => sql`${withReached(funnel, filters, accounts)}
      select u.id as "userId", u.display_name as "displayName", u.public_code as "publicCode",
        u.registration_method as "registrationMethod", entry_at as "entryAt", ${previousAt} as "previousAt",
        ${at} as "stageAt", last_active_at as "lastActiveAt", (count(*) over ())::int as total
      from reached join users u on u.id = user_id where ${isMeant}
      order by entry_at desc, u.id limit ${offset + limit}`,
  );
  // Every row of a group carries the total of that group, so its first row is enough. A group
  // without rows adds 0.
  const totalUsers = found.reduce((sum, [first]) => sum + (first?.total ?? 0), 0);
  // Has to be the same order as in the SQL. With another one, the rows cut off in a group could
  // belong on this page.
  const users = found
    .flat()
    .sort((one, other) => timeOf(other.entryAt) - timeOf(one.entryAt) || one.userId - other.userId)
    .slice(offset, offset + limit);
  return {
    totalUsers,
    offset,
    limit,
    hasMore: offset + users.length < totalUsers,
    users: users.map(({ total: _, ...user }) => ({
      ...user,
      entryAt: instantText(user.entryAt),
      previousAt: instantText(user.previousAt),
      stageAt: instantText(user.stageAt),
      lastActiveAt: instantText(user.lastActiveAt),
    })),
  };
}

type StageUser = FunnelStageUserPage['users'][number];

/**
 * Null counts as the start of 1970, and so comes last in a descending order.
 */
const timeOf = (at: string | null) => new Date(at ?? 0).getTime();
const instantText = (at: string | null) => at && new Date(at).toISOString();
