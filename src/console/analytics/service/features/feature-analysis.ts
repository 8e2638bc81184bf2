/*
 * Reports how features succeed, fail and are used again, for all features at once or for one with
 * its days and teachers. Usage rows hold people as bits, which figuresBy combines in SQL into
 * figures per feature or per day; covered then replaces failures that were never collected by
 * null. The detail takes its totals from the kept report and its days from a second kept answer,
 * while rankTeachers reads usage_events itself and runs afresh for each page.
 */
import { type SQL, sql } from 'drizzle-orm';
import { findRouteByPath, RouteRegistry } from '#core/registries/routes.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { beijingToday } from '../../../model/formats.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type {
  FailureCoverage,
  FeatureAnalysisDetail,
  FeatureAnalysisReport,
  FeatureFigures,
} from '../../contract/features.ts';
import { usageRouteLabel } from '../../model/behavior-presets-model.ts';
import { type AccountGroups, accountGroups, askGroups } from '../account-groups.ts';
import { collectionStart } from '../collection.ts';
import { countBy } from '../count-by.ts';
import { daysUntil, instant } from '../days.ts';
import type { Span } from '../stored-days.ts';
import { countPeople, peopleIn, textList, usageRows } from '../usage-days.ts';
import { lastDays } from '../windows.ts';
import { FEATURES, type Feature } from './features.ts';

/**
 * The empty set of people. It replaces null in the bit operations, since null combined with bits
 * gives null and would lose the people on the other side.
 */
const nobody = sql.raw(`0::bit(4096)`);

/** What came of these features for each value of `key`, in which `feature` and `day` can be named. */
async function figuresBy(db: Db, window: Span, features: readonly Feature[], key: SQL) {
  // People are bits within a block, and "before" collects those who succeeded in earlier rows. If
  // a first day has 0011 and a second 0110, the second finds 0011 before it and 0110 & 0011 =
  // 0010: three people reached, one of them repeated. Those who did it twice within a row come
  // from "again". Reaching counts every event of the feature, repeating only successes.
  const lines = features.flatMap((feature) => feature.events.map((event) => ({ ...feature, event })));
  // unnest pairs the four lists by position, so they must be built from the same lines in the same
  // order. A feature with six events gives six lines that repeat its key, success and failure.
  const known = sql`unnest(${textList(lines.map((line) => line.key))}, ${textList(lines.map((line) => line.event))},
    ${textList(lines.map((line) => line.success))}, ${textList(lines.map((line) => line.failure ?? ''))})`;
  const usage = await usageRows(
    db,
    window,
    lines.map((line) => line.event),
  );
  // Whoever is met again in a later row has done it twice, as has who did it twice within one.
  const { rows } = await db.execute<{ key: string } & Record<keyof FeatureFigures, number>>(sql`
    with used as (
      select ${key} as key, day, block, events, who, again,
        event_name = success and result = 'SUCCESS' as succeeded, event_name = failure and result = 'FAILURE' as failed
      from ${usage} days join ${known} as known (feature, event, success, failure) on event = event_name
    ), met as (
      select *, bit_or(who) filter (where succeeded)
        over (partition by key, block order by day rows between unbounded preceding and 1 preceding) as before
      from used
    ), blocks as (
      select key, block, sum(events) filter (where succeeded) as successes, sum(events) filter (where failed) as failures,
        bit_or(who) as who,
        bit_or(coalesce(again, ${nobody}) | (who & coalesce(before, ${nobody}))) filter (where succeeded) as repeated
      from met group by key, block
    )
    select key, coalesce(sum(successes), 0)::int as successes, coalesce(sum(failures), 0)::int as failures,
      ${peopleIn(sql`who`)} as "reachedTeachers", ${peopleIn(sql`repeated`)} as "repeatUsers"
    from blocks group by key`);
  // A key without usage has no entry here, so callers fall back to NONE.
  return new Map(rows.map(({ key, ...figures }) => [key, figures]));
}

const NONE = { successes: 0, failures: 0, reachedTeachers: 0, repeatUsers: 0 };

/** What was never collected is no 0. */
function covered({ failure }: Feature, startedAt: Date | null, { from }: Span) {
  // Both are needed: an event that tells of failures and a known start of the collection.
  const isCollected = failure !== null && startedAt !== null;
  // For a window from May 6, a start on May 1 gives COLLECTING and one on May 8 gives PARTIAL, as
  // the first days are missing.
  const failureCoverage: FailureCoverage = !isCollected ? 'NONE' : startedAt <= from ? 'COLLECTING' : 'PARTIAL';
  return {
    failuresOf: <Counted extends { failures: number }>(counted: Counted) => ({
      ...counted,
      failures: isCollected ? counted.failures : null,
    }),
    coverage: { failureCoverage, coverageSince: isCollected ? startedAt.toISOString() : null },
  };
}

const knownRoutes = RouteRegistry.all.map(({ path }) => path);

async function pageViews(db: Db, window: Span) {
  // Paths that the registry doesn't know are folded into one key instead of being listed one by
  // one.
  const page = sql`case when route = any(${textList(knownRoutes)}) then route else '' end`;
  const pages = await countBy(db, await usageRows(db, window, ['page_view']), page);
  return pages.map(({ key, events, people }) => ({
    key,
    label: usageRouteLabel(key, findRouteByPath),
    teachers: people,
    views: events,
  }));
}

export const featureAnalysis = (db: Db, days: number) =>
  keptAnswer(db, `feature-analysis ${days}`, async (): Promise<FeatureAnalysisReport> => {
    const window = lastDays(days);
    const startedAt = await collectionStart(db, 'usage_events');
    const figures = await figuresBy(db, window, FEATURES, sql`feature`);
    return {
      activeTeachers: await countPeople(db, window),
      windowDays: days,
      generatedAt: window.to.toISOString(),
      failureCollectionStartedAt: startedAt?.toISOString() ?? null,
      features: FEATURES.map((feature) => {
        const { failuresOf, coverage } = covered(feature, startedAt, window);
        const { key, label } = feature;
        // Features without usage are listed too, with zeros, or null for failures that aren't
        // collected.
        return { key, label, ...failuresOf(figures.get(key) ?? NONE), ...coverage };
      }),
      pages: await pageViews(db, window),
    };
  });

/**
 * Keyed by day as text, so that the dates of the calendar find their figures. The feature in the
 * cache key keeps these apart from the report for the same number of days.
 */
const dailyFigures = (db: Db, feature: Feature, days: number) =>
  keptAnswer(db, `feature-analysis ${feature.key} ${days}`, () =>
    figuresBy(db, lastDays(days), [feature], sql`day::text`),
  );

/**
 * Who uses it most comes first. Each group of accounts is read only as far as the wanted page reaches: who comes later
 * in her own group can't be on it.
 */
export async function rankTeachers(
  db: Db,
  feature: Feature,
  { from }: Span,
  { limit, offset }: { limit: number; offset: number },
  accountsInGroups: AccountGroups,
) {
  // For offset 50 and limit 50 each group gives up to 100 teachers, since the whole page might
  // come from one group. The total is counted before that limit and includes active teachers who
  // reached the feature without a success.
  const groups = await askGroups<Teacher>(
    db,
    accountsInGroups,
    (accounts) => sql`
      select id as "userId", display_name as "displayName", last_at as "lastSeenAt", successes, failures,
        (count(*) over ())::int as total
      from (
        select user_id, max(at) as last_at,
          (count(*) filter (where event_name = ${feature.success} and result = 'SUCCESS'))::int as successes,
          (count(*) filter (where event_name = ${feature.failure} and result = 'FAILURE'))::int as failures
        from usage_events
        where event_name = any(${textList(feature.events)}) and event_name <> 'page_view'
          and at >= ${instant(from)} and ${accounts}
        group by 1
      ) teachers join users on id = user_id and status = 'ACTIVE'
      order by successes desc, last_at desc, id limit ${offset + limit}`,
  );
  // Must order exactly as the query does, or the rows cut off there would no longer be those that
  // come last here.
  const teachers = groups.flat().sort(
    (one, other) =>
      other.successes - one.successes ||
      // As text, since a date would lose the microseconds by which the database has chosen.
      Number(other.lastSeenAt > one.lastSeenAt) - Number(other.lastSeenAt < one.lastSeenAt) ||
      one.userId - other.userId,
  );
  // Every row of a group repeats its total, so the first is enough and an empty group adds 0. The
  // sum is right only if no account is in two groups.
  return {
    total: groups.reduce((sum, [first]) => sum + (first?.total ?? 0), 0),
    teachers: teachers.slice(offset, offset + limit),
  };
}

export async function featureAnalysisDetail(
  db: Db,
  key: string,
  { days, limit, offset }: { days: number; limit: number; offset: number },
): Promise<FeatureAnalysisDetail> {
  const feature = FEATURES.find((one) => one.key === key);
  if (!feature) return fail(404, 'NOT_FOUND', '没有这项功能');
  const window = lastDays(days);
  const { failuresOf, coverage } = covered(feature, await collectionStart(db, 'usage_events'), window);
  const report = await featureAnalysis(db, days);
  // The figures in the report have been through failuresOf already; only the fallback still needs
  // it.
  const totals = report.features.find((one) => one.key === key) ?? failuresOf(NONE);
  const daily = await dailyFigures(db, feature, days);
  const { total, teachers } = await rankTeachers(db, feature, window, { limit, offset }, await accountGroups(db));
  return {
    feature: { label: feature.label },
    ...coverage,
    totals: {
      successes: totals.successes,
      failures: totals.failures,
      reachedTeachers: totals.reachedTeachers,
      repeatUsers: totals.repeatUsers,
    },
    daily: daysUntil(beijingToday(), days).map((date) => {
      // Within a single day repeatUsers would tell only of repeats on that day, so it is left out.
      const { repeatUsers: _, ...day } = failuresOf(daily.get(date) ?? NONE);
      return { date, ...day };
    }),
    users: {
      total,
      items: teachers.map(({ total: _, lastSeenAt, ...teacher }) =>
        failuresOf({ ...teacher, lastSeenAt: new Date(lastSeenAt).toISOString() }),
      ),
    },
  };
}

/**
 * A row of the ranking query. lastSeenAt stays the text from the database until the sorting is
 * done, and total is that of the whole group.
 */
type Teacher = {
  userId: number;
  displayName: string;
  lastSeenAt: string;
  successes: number;
  failures: number;
  total: number;
};
