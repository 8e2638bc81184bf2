/*
 * Runs retention, paths, feature figures and funnels over one small set of events whose results
 * can be worked out by hand. Three teachers and a guest are stored once, then the facts are
 * renewed and an operator signs in; the tests ask mostly through the client, as the pages do. They
 * share this data, so another event or teacher changes the expected numbers in several tests. Two
 * functions are also called directly, to see that dividing the accounts into groups does not alter
 * a result.
 */
import { eq, type SQL, sql } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { users } from '#core/service/tables.ts';
import { usageEvents } from '#core/service/telemetry-tables.ts';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  fetchFeatureAnalysis,
  fetchFeatureAnalysisDetail,
  fetchFeatureUsage,
  fetchFeatureUsageDetail,
  fetchFunnels,
  listFunnelStageUsers,
} from '../../client/platform-api.ts';
import { beijingToday } from '../../model/formats.ts';
import { renewAllFacts } from '../../service/people/facts.ts';
import { buildOperator } from '../../service/testing.ts';
import {
  fetchBehaviorPaths,
  fetchDailyRetention,
  fetchWeeklyRetention,
  listWeeklyRetentionUsers,
} from '../client/behavior-api.ts';
import { mostFollowed } from './behavior/paths.ts';
import { mondayOf } from './behavior/weekly-retention.ts';
import { daysAfter, midnight } from './days.ts';
import { rankTeachers } from './features/feature-analysis.ts';
import { FEATURES, type Feature } from './features/features.ts';
import { storeUsage } from './store-usage.ts';
import { lastDays } from './windows.ts';

const service = runTestService();
/**
 * Dates are counted back from the day of the run, which keeps the events within the 90 days asked
 * for.
 */
const today = beijingToday();
/** Four whole weeks ago. */
const monday = daysAfter(mondayOf(today), -28);
/**
 * Filled in by `beforeAll`, so it can be read inside tests but not while the file loads.
 */
let ids: Record<'one' | 'two' | 'three', number>;

/**
 * Days count from `monday`, minutes from that day's midnight: at(6, 24 * 60 - 1) is the Sunday at
 * 23:59, and day -1 is the Sunday before.
 */
const at = (day: number, minutes: number) => new Date(midnight(daysAfter(monday, day)).getTime() + minutes * 60_000);
let sent = 0;
/**
 * The running number keeps event ids distinct. Everything but a page view gets the attendance
 * route, homework too; a page view is passed null because it has no outcome.
 */
const event = (userId: number | null, time: Date, eventName: string, result: string | null = 'SUCCESS') => ({
  eventId: `e${sent++}`,
  userId,
  at: time,
  eventName,
  route: eventName === 'page_view' ? '/' : '/class/attendance',
  result,
});

beforeAll(async () => {
  const { db } = service;
  // The date of registration is overwritten after the teacher is built, since cohorts and funnels
  // go by it.
  const build = async (displayName: string, registeredAt: Date) => {
    const { userId } = await buildTeacher(db, { displayName });
    await db.update(users).set({ createdAt: registeredAt }).where(eq(users.id, userId));
    return userId;
  };
  // One and two register in the first and the last minute of the same week, three in the first
  // minute of the next. A border off by one minute would move somebody to another cohort.
  ids = {
    one: await build('一', at(0, 0)),
    two: await build('二', at(6, 24 * 60 - 1)),
    three: await build('三', at(7, 0)),
  };
  await db.insert(usageEvents).values([
    event(null, at(-1, 0), 'page_view', null),
    // One comes back on the next day and in the next week; a pause of exactly half an hour divides nothing.
    event(ids.one, at(0, 0), 'page_view', null),
    event(ids.one, at(0, 30), 'attendance_submitted', 'FAILURE'),
    event(ids.one, at(0, 31), 'attendance_submitted'),
    event(ids.one, at(1, 1), 'page_view', null),
    event(ids.one, at(1, 2), 'attendance_submitted'),
    event(ids.one, at(7, 0), 'homework_published'),
    // Two begins in the last minute of the week, and is seen again in the first of the next one.
    event(ids.two, at(6, 24 * 60 - 1), 'page_view', null),
    event(ids.two, at(7, 0), 'attendance_submitted'),
    event(ids.three, at(7, 5), 'page_view', null),
  ]);
  // The facts are derived from the events, so they are renewed after the insert; without that, the
  // analyses built on them would not know these events.
  await renewAllFacts(db);
  signInAs(service, await buildOperator(db, 'viewer'));
}, 60_000);

/**
 * Makes each cohort one short line, such as `MATURE 1/1, MATURE 0/1, OBSERVING 0/0`, under its
 * date, and puts the summary under `all`.
 */
const cohortsOf = async (eventName: string) => {
  const { cohorts, summary } = await fetchDailyRetention(90, eventName);
  const line = (metrics: { day: number; state: string; activeUsers: number; denominator: number }[]) =>
    metrics.map(({ state, activeUsers, denominator }) => `${state} ${activeUsers}/${denominator}`).join(', ');
  const days = cohorts.map(({ cohortDate, metrics }) => [cohortDate, line(metrics)]);
  return Object.fromEntries([...days, ['all', line(summary.metrics)]]);
};

test('who comes back is counted by first day and by week', async () => {
  const [first, second, third] = [0, 6, 7].map((day) => daysAfter(monday, day)) as [string, string, string];
  // One returns both on the next day and after seven days, two on the next day, three not at all:
  // 2 of 3, then 1 of 3. The third figure is left open for the first cohort and the total, because
  // `monday` is 28 to 34 days back, depending on the weekday. The guest's event founds no cohort.
  expect(await cohortsOf('')).toEqual({
    [first]: expect.stringMatching(/^MATURE 1\/1, MATURE 1\/1, /),
    [second]: expect.stringMatching(/^MATURE 1\/1, MATURE 0\/1, OBSERVING 0\/0$/),
    [third]: expect.stringMatching(/^MATURE 0\/1, MATURE 0\/1, OBSERVING 0\/0$/),
    all: expect.stringMatching(/^MATURE 2\/3, MATURE 1\/3, /),
  });
  // The questions above are answered before usage is stored, those below after it.
  await storeUsage(service.db);
  // With an event, they begin with it, and come back with anything.
  expect(await cohortsOf('attendance_submitted')).toMatchObject({
    all: expect.stringMatching(/^MATURE 1\/2, MATURE 1\/2/),
  });
  // An event nobody has sent gives no cohorts, yet still a summary, marked as having no data.
  expect(await cohortsOf('no_such_event')).toEqual({ all: 'NO_DATA 0/0, NO_DATA 0/0, NO_DATA 0/0' });

  // Both teachers of this week act in the next one, hence 100. Week 4 is the current week, so its
  // value is null and not 0: it may still change.
  const { cohorts } = await fetchWeeklyRetention('registration', 12);
  expect(cohorts.find(({ cohortWeek }) => cohortWeek === monday)).toMatchObject({
    cohortUsers: 2,
    cells: [
      { week: 1, state: 'MATURE', value: 100, retainedUsers: 2, denominator: 2, targetWeekStart: third },
      { week: 2, state: 'MATURE', value: 0 },
      { week: 4, state: 'OBSERVING', value: null, denominator: null },
    ],
  });
  const lists = await Promise.all(
    (['retained', 'not_retained'] as const).map((outcome) =>
      listWeeklyRetentionUsers('registration', monday, 1, outcome, 20, 0),
    ),
  );
  expect(lists.map(({ users: list }) => list.map(({ displayName }) => displayName))).toEqual([['一', '二'], []]);
  // Activation is the success at minute 31; the failed attempt at minute 30 does not count. The
  // return is the homework published a week later.
  expect(lists[0]?.users[0]).toMatchObject({
    activationAt: at(0, 31).toISOString(),
    teachingActionAt: at(7, 0).toISOString(),
  });
  // For a week that is not over, the list is refused, as nobody can yet be called retained or
  // lost.
  await expect(listWeeklyRetentionUsers('registration', monday, 4, 'retained', 20, 0)).rejects.toThrow('还不能判断');
});

test('paths are what people do without a longer pause', async () => {
  const pathsFrom = async (entryEvent: string) =>
    (await fetchBehaviorPaths({ days: 90, depth: 3, limit: 10, entryEvent })).paths.map(
      ({ nodes, segments, users: people }) => [nodes.map(({ eventName }) => eventName).join(' '), segments, people],
    );
  // One's first visit has three steps and stays apart from the two visits of page view and
  // attendance, one of them by one and the other by two. A visit of a single step, such as
  // three's, makes no path.
  expect(await pathsFrom('')).toEqual([
    ['page_view attendance_submitted', 2, 2],
    ['page_view attendance_submitted attendance_submitted', 1, 1],
  ]);
  // A path begins at the entry event, so what came before it in the visit is cut off.
  expect(await pathsFrom('attendance_submitted')).toEqual([['attendance_submitted attendance_submitted', 1, 1]]);

  const question = { days: 90, depth: 3, limit: 10, entryEvent: '' } as const;
  const inGroups = (accounts: SQL[]) => mostFollowed(service.db, lastDays(90), question, { accounts, atOnce: 2 });
  // Asked in two groups, the counts must add up to those of one undivided question.
  expect(await inGroups([sql`user_id <= ${ids.one}`, sql`user_id > ${ids.one}`])).toEqual(await inGroups([sql`true`]));
});

test('features count successes, failures and people apart from looks at pages', async () => {
  const { activeTeachers, features, pages } = await fetchFeatureAnalysis(90);
  expect(activeTeachers).toBe(3);
  // One succeeds twice and two once, which makes 3 successes, 2 people reached and 1 who repeats.
  // The failure is counted apart.
  const rollCall = { successes: 3, failures: 1, reachedTeachers: 2, repeatUsers: 1 };
  expect(features[0]).toMatchObject({ label: '考勤点名', failureCoverage: 'PARTIAL', ...rollCall });
  // Null says that failures are not recorded for this feature; 0 would claim that there were none.
  expect(features.find(({ label }) => label === '发布作业')).toMatchObject({ failures: null, failureCoverage: 'NONE' });
  // The guest's look is among the 5 views but not among the 3 teachers.
  expect(pages).toEqual([{ key: '/', label: '工作台', teachers: 3, views: 5 }]);

  const key = features[0]?.key ?? '';
  // The second page of size 1 holds the second teacher, while the total stays 2. The daily series
  // has an entry for each of the 90 days, with or without events.
  const detail = await fetchFeatureAnalysisDetail({ key, days: 90, limit: 1, offset: 1 });
  expect(detail).toMatchObject({ totals: rollCall, users: { total: 2, items: [{ displayName: '二', successes: 1 }] } });
  expect(detail.daily).toHaveLength(90);
  // The groups stand in reverse, with the leading teacher in the second one. The ranking must
  // therefore be made across groups and paged afterwards; paging inside a group would put the
  // wrong teacher first.
  const groups = { accounts: [sql`user_id > ${ids.one}`, sql`user_id <= ${ids.one}`], atOnce: 2 };
  const page = (offset: number) =>
    rankTeachers(service.db, FEATURES[0] as Feature, lastDays(90), { limit: 1, offset }, groups);
  expect([await page(0), await page(1)]).toMatchObject([
    { total: 2, teachers: [{ displayName: '一', successes: 2, failures: 1 }] },
    { total: 2, teachers: [{ displayName: '二', successes: 1, failures: 0 }] },
  ]);

  // Here successes and failures are counted together, 3 and 1 making 4, and page views are not
  // listed as events.
  expect(await fetchFeatureUsage(90)).toMatchObject({
    activeTeachers: 3,
    events: [
      { name: 'attendance_submitted', events: 4, teachers: 2 },
      { name: 'homework_published', events: 1, teachers: 1 },
    ],
  });
  expect(await fetchFeatureUsageDetail('attendance_submitted', 90)).toMatchObject({
    totals: { events: 4, teachers: 2, guestEvents: 0 },
    routes: [{ route: '/class/attendance', events: 4, teachers: 2 }],
  });
});

test('a funnel takes the mature cohort alone, and a later step includes the earlier ones', async () => {
  // The youngest registration is at least 21 days old, so the 14 days for completion have passed
  // for all three teachers.
  const filter = { entryDays: 30, completionDays: 14 };
  const { funnels } = await fetchFunnels(filter);
  const stepsIn = (key: string) =>
    funnels.find((funnel) => funnel.key === key)?.steps.map(({ users: people }) => people);
  // Three registers and does no more, so 3 falls to 2 at once. The steps between stay at 2 because
  // reaching a later step counts for those before it.
  expect(stepsIn('activation')).toEqual([3, 2, 2, 2, 2, 2, 2, 2, 2, 1]);
  expect(stepsIn('adoption')).toEqual([2, 1, 0]);
  expect(stepsIn('return')).toEqual([2, 1, 1, 0]);
  // The second step and the last one each lose one person; the earlier loss is the one named, 1 of
  // 3 or 33.3%.
  expect(funnels[0]).toMatchObject({
    cohort: { matureUsers: 3 },
    largestDropoff: { fromStepKey: 'registered', toStepKey: 'created_class', users: 1, rate: 33.3 },
  });

  const list = (outcome: string) =>
    listFunnelStageUsers({ ...filter, funnelKey: 'return', stageKey: 'second_day', outcome });
  // One's page view on the next day is enough for the second day, and its time is given. Whoever
  // dropped out before the stage has no time there.
  expect((await list('reached')).users).toMatchObject([{ displayName: '一', stageAt: at(1, 1).toISOString() }]);
  expect((await list('dropped')).users).toMatchObject([{ displayName: '二', stageAt: null }]);
  // None of the three falls under this kind of workspace, so the funnel is still returned, with an
  // empty cohort.
  expect((await fetchFunnels({ ...filter, workspaceKind: 'ORGANIZATION' })).funnels[0]?.cohort.matureUsers).toBe(0);
});
