/*
 * Times the console's questions and its recurring jobs on a made-up platform and prints how many
 * SQL statements each one took. The first bench makes fill() build the data, the facts, the places
 * and the stored days; later ones find them there. Each call of measure registers one bench whose
 * setup empties the shared list of statements and whose teardown reports through told() what has
 * gathered since. The list is emptied in place, because the watcher goes on filling that same
 * array.
 */
import { drizzle } from 'drizzle-orm/node-postgres';
import type { Pool } from 'pg';
import { bench } from 'vitest';
import { storeMinute } from '#service/api-minutes.ts';
import type { Db } from '#service/database/db.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import { runTestService } from '#service/testing.ts';
import { watchStatements } from '#service/watch-statements.ts';
import { beijingToday } from '../../model/formats.ts';
import { watchErrors } from '../../service/alerts/watch-errors.ts';
import { DirectoryFilter, listUsers } from '../../service/people/directory.ts';
import { exportUsers } from '../../service/people/export-users.ts';
import { renewActiveFacts, renewAllFacts } from '../../service/people/facts.ts';
import { invitationLinks } from '../../service/people/invitation-links.ts';
import { invitationOverview } from '../../service/people/invitation-overview.ts';
import { listTagUsers, tagOverview } from '../../service/people/tags.ts';
import { readUser } from '../../service/people/user-detail.ts';
import { buildOperator } from '../../service/testing.ts';
import { dailyRetention } from './behavior/daily-retention.ts';
import { behaviorPaths } from './behavior/paths.ts';
import { weeklyRetention, weeklyRetentionUsers } from './behavior/weekly-retention.ts';
import { daysAfter } from './days.ts';
import { errorDetail, errorLogs, errorSummary, errorsOfDay } from './errors/errors.ts';
import { featureAnalysis, featureAnalysisDetail } from './features/feature-analysis.ts';
import { featureUsage, featureUsageDetail } from './features/feature-usage.ts';
import { funnelStageUsers, readFunnels } from './funnels/funnels.ts';
import { activationOverview } from './growth/activation.ts';
import { channelAttribution } from './growth/channels.ts';
import { platformGrowth } from './growth/growth.ts';
import { growthDetail } from './growth/growth-detail.ts';
import { interfaceDetail, interfaceOverview } from './interfaces/interfaces.ts';
import { locateTeachers } from './locations/locate-teachers.ts';
import { locationOverview, locationUser, locationUsers } from './locations/locations.ts';
import { makePlatform } from './made-platform.ts';
import { performanceOfHour, performanceOverview } from './performance/performance.ts';
import { storeUsage } from './store-usage.ts';
import { trafficHour, trafficOverview } from './traffic/traffic.ts';
import { heatmap, scrollDepth } from './visual-behavior/visual-behavior.ts';

// A million usage events of 100 days: `npm run bench -- console/analytics`. With TEST_DATABASE=server EVENTS=50000000 it
// measures as many on a PostgreSQL server.
const EVENTS = Number(process.env.EVENTS ?? 1_000_000);

const service = runTestService();
const statements = watchStatements();
/**
 * Set by the first fill() and from then on the sign that the data is there, so nothing else may
 * assign it.
 */
let operator: ConsoleContext | undefined;

/** What was asked of the database since the last call. The embedded one serves one statement at a time. */
function told(name: string) {
  // Taking the entries out leaves the list empty for the next name, so no statement is counted
  // twice. Of an empty list Math.max makes -Infinity, which the check of the length keeps from
  // being printed.
  const asked = statements.splice(0);
  const longest = Math.max(...asked.map(({ ms }) => ms));
  if (asked.length > 0) console.log(`${name}: ${asked.length} statements, the longest took ${Math.round(longest)} ms`);
}

async function fill() {
  if (operator) return operator; // asked once for the warm-up and once more for the runs
  const { db } = service;
  await makePlatform(db, EVENTS);
  const { userId } = await buildOperator(db);
  // The cast lets a context with two fields pass as a whole one. A measured function that reads
  // another field gets undefined until that field is added here.
  operator = { user: { id: userId, displayName: '' }, operatorRole: 'admin' } as ConsoleContext;
  told('everything filled');
  // Facts, places and days are derived from the rows made above, so they come after them. Calling
  // told() after each step keeps its statements out of the next step's figures.
  await renewAllFacts(db);
  told('the facts of all teachers');
  await locateTeachers(db);
  told('the places of all teachers');
  await storeUsage(db);
  told('the days of 100 days');
  // After so many new rows the planner needs fresh statistics, or it could choose plans that say
  // little about the questions.
  await db.execute('analyze');
  return operator;
}

/**
 * Registers a bench of five runs: with no minimum time and no warm-up, the iterations alone
 * decide. The teardown adds up these runs, so a question that needs 3 statements is reported with
 * 15.
 */
const measure = (name: string, work: (db: Db, ctx: ConsoleContext) => Promise<unknown>) =>
  bench(
    name,
    async () => {
      const { $client } = service.db as Db & { $client: Pool };
      // The setup has already awaited fill(), so here it only hands over the operator, and
      // building the data isn't part of the measured time.
      await work(drizzle($client), await fill()); // no answers are kept for it
    },
    {
      async setup() {
        await fill();
        // The first fill() ends with an analyze that no told() has taken out; it would be counted
        // for the question.
        statements.length = 0;
      },
      teardown: () => told(name),
      iterations: 5,
      time: 0,
      warmupIterations: 0,
      warmupTime: 0,
    },
  );

const filters = { entryDays: 30, completionDays: 30, registrationMethod: 'ALL', plan: 'ALL', workspaceKind: 'ALL' };
const page = { limit: 20, offset: 0 };
/**
 * Two days back, so that the day is over: on 2026-03-10 it is 2026-03-08.
 */
const dayBefore = daysAfter(beijingToday(), -2);

// The operator is handed over as second argument. A function that expects something else there has
// to be wrapped in an arrow.
measure('traffic', trafficOverview);
measure('traffic of an hour', (db) => trafficHour(db, { date: dayBefore, hour: 9, ...page }));
measure('growth', platformGrowth);
measure('who taught on a day', (db) => growthDetail(db, { series: 'activeTeachers', date: dayBefore }));
measure('who registered on a day', (db) => growthDetail(db, { series: 'newUsers', date: dayBefore }));
measure('activation', activationOverview);
measure('channels', (db) => channelAttribution(db, 90));
measure('places', locationOverview);
// The offset stands after the spread page and so replaces its 0. This far down, the database has
// to pass over a thousand rows first.
measure('who works in a region', (db, ctx) => locationUsers(db, ctx, { ...page, region: 'overseas', offset: 1000 }));
measure('the place of a teacher', (db, ctx) => locationUser(db, ctx, 77));
measure('the actions of 90 days', (db) => featureUsage(db, 90));
measure('one action', (db) => featureUsageDetail(db, 'attendance_submitted', 90));
measure('the features', (db) => featureAnalysis(db, 90));
measure('one feature', (db) => featureAnalysisDetail(db, 'attendance_submitted', { days: 90, ...page }));
measure('paths of five steps', (db) => behaviorPaths(db, { days: 90, depth: 5, limit: 20, entryEvent: '' }));
// An entry event costs more: the ids of its steps are looked up first, then its place is searched
// in each segment.
measure('paths from an event', (db) =>
  behaviorPaths(db, { days: 90, depth: 5, limit: 20, entryEvent: 'attendance_submitted' }),
);
measure('daily cohorts', (db) => dailyRetention(db, 180, ''));
measure('daily cohorts by an event', (db) => dailyRetention(db, 180, 'attendance_submitted'));
measure('weekly cohorts', (db) => weeklyRetention(db, 'registration', 52));
measure('who came back in a week', (db) => {
  // weeklyRetentionUsers refuses a week that can't be told yet. Week 1 of a cohort six Mondays
  // back ended four weeks before the current one began, so it is over; the events must also reach
  // back to its start.
  const question = { basis: 'registration', cohortWeek: lastMondays(6), week: 1, outcome: 'retained' } as const;
  return weeklyRetentionUsers(db, { ...question, ...page });
});
measure('the funnels', (db) => readFunnels(db, filters));
measure('who reached a step', (db) =>
  funnelStageUsers(db, filters, { funnelKey: 'activation', stageKey: 'ten_students', outcome: 'dropped', ...page }),
);
measure('errors of 30 days', (db) => errorSummary(db, 30));
measure('one error', (db) => errorDetail(db, { days: 30, message: 'Cannot read 77', route: '/p37' }));
measure('errors of a day', (db) => errorsOfDay(db, dayBefore, page));
measure('error logs by their text', (db) =>
  errorLogs(db, { days: 90, resolution: 'ALL', message: 'read 77', limit: 50, offset: 0 }),
);
// A week is 7 × 24 × 60 = 10,080 minutes.
measure('interfaces of a week', (db) => interfaceOverview(db, { windowMinutes: 10_080, order: 'requests', ...page }));
measure('one interface', (db) => interfaceDetail(db, { windowMinutes: 10_080, endpointId: 'GET /api/3' }));
measure('page speed', (db) => performanceOverview(db, { date: dayBefore, ...page }));
measure('page speed of an hour', (db) => performanceOfHour(db, { date: dayBefore, hour: 9, ...page }));
const ofHome = { pageId: 'workbench.home', days: 30, viewportBucket: 'standard' };
measure('clicks of 30 days', (db) => heatmap(db, ofHome));
measure('scrolling of 30 days', (db) => scrollDepth(db, ofHome));

/**
 * Parsing lets the schema complete a partial filter, so a bench names just what it is about.
 */
const find = (filter: Partial<DirectoryFilter>) => (db: Db) =>
  listUsers(db, { ...DirectoryFilter.parse(filter), ...page }, true);
measure('the directory', find({}));
measure('the directory by a segment', find({ segment: 'INACTIVE_7D' }));
measure('the directory by a name', find({ query: '师77' }));
measure('a teacher', (db, ctx) => readUser(db, ctx, 77));
measure('the directory as a file', (db, ctx) =>
  exportUsers(db, ctx, DirectoryFilter.parse({}), ['userId', 'manualTags']),
);
measure('tags', (db) => tagOverview(db, { query: '', ...page }));
measure('who has no tag', (db) => listTagUsers(db, { scope: 'untagged', ...page }));
measure('invitations of 90 days', (db) => invitationOverview(db, 90));
measure('links of invitations', (db) => invitationLinks(db, { days: 90, query: '', ...page }));

measure('each minute: facts', renewActiveFacts);
measure('each minute: alerts', (db) => watchErrors(db));
measure('each minute: what the service answered', (db) => {
  const sums = { requests: 9, errors: 0, durationSamples: 9, durationMs: 90, maxDurationMs: 30, slowRequests: 0 };
  const endpoints = new Map(Array.from({ length: 100 }, (_, n) => [`GET /api/${n}`, sums]));
  // A new process id for each run makes it report as another process, with a hundred endpoints
  // from GET /api/0 to GET /api/99.
  return storeMinute(db, { at: new Date(), process: crypto.randomUUID(), isComplete: true, endpoints });
});
// fill() has run this job and the next one before, so both are timed as repetitions, not as first
// runs.
measure('each ten minutes: places', locateTeachers);
measure('each ten minutes: days', storeUsage);

function lastMondays(weeks: number) {
  const day = new Date(Date.now() - weeks * 7 * 86_400_000);
  // Goes back to the Monday of that week, in UTC: Sunday (0) goes back 6 days, Monday (1) none.
  // From Wednesday 2026-01-14, one week back is 2026-01-07, and two days less give 2026-01-05.
  day.setUTCDate(day.getUTCDate() - ((day.getUTCDay() + 6) % 7));
  return day.toISOString().slice(0, 10);
}
