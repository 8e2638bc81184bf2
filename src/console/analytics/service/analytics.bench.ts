import { type SQL, sql } from 'drizzle-orm';
import { bench } from 'vitest';
import type { Db } from '#service/database/db.ts';
import { runTestService } from '#service/testing.ts';
import { beijingToday } from '../../model/formats.ts';
import { renewAllFacts } from '../../service/people/facts.ts';
import { dailyRetention } from './behavior/daily-retention.ts';
import { behaviorPaths } from './behavior/paths.ts';
import { weeklyRetention, weeklyRetentionUsers } from './behavior/weekly-retention.ts';
import { daysAfter } from './days.ts';
import { errorLogs, errorSummary } from './errors/errors.ts';
import { featureAnalysis, featureAnalysisDetail } from './features/feature-analysis.ts';
import { featureUsage, featureUsageDetail } from './features/feature-usage.ts';
import { funnelStageUsers, readFunnels } from './funnels/funnels.ts';
import { channelAttribution } from './growth/channels.ts';
import { platformGrowth } from './growth/growth.ts';
import { growthDetail } from './growth/growth-detail.ts';
import { interfaceDetail, interfaceOverview } from './interfaces/interfaces.ts';
import { performanceOverview } from './performance/performance.ts';
import { storeUsage } from './store-usage.ts';
import { trafficOverview } from './traffic/traffic.ts';
import { heatmap } from './visual-behavior/visual-behavior.ts';

// A million usage events of 100 days, in visits of five steps and 500 kinds: `npm run bench -- console/analytics`.
const EVENTS = Number(process.env.EVENTS ?? 1_000_000);
const TEACHERS = EVENTS / 200;

const ACTIONS = ['page_view', 'page_view', 'page_view', 'page_view', 'attendance_submitted', 'behavior_point_recorded'];
const ROUTES = ['/', '/class/attendance', '/class/roster', '/class/roster/:id', '/growth/evaluate'];

const service = runTestService();
let isFilled = false;

async function fill() {
  if (isFilled) return; // asked once for the warm-up and once more for the runs
  const { db } = service;
  const run = (text: string) => db.execute(sql.raw(text));
  await run(`insert into users (public_code, display_name, registration_method, created_at)
    select 'C' || n, '老师' || n, 'PHONE', now() - random() * interval '300 days' from generate_series(1, ${TEACHERS}) n`);
  const oneOf = (names: string[], salt: number) =>
    `(array['${names.join("', '")}'])[1 + abs(hashint4(kind * 31 + n * ${salt})) % ${names.length}]`;
  await run(`insert into usage_events (event_id, at, user_id, event_name, result, route)
    select 'e' || visit || '-' || n, at + n * interval '1 minute', user_id, ${oneOf(ACTIONS, 7)}, 'SUCCESS',
      ${oneOf(ROUTES, 11)}
    from (
      select visit, 1 + (random() * ${TEACHERS - 1})::int as user_id, (500 * random() ^ 3)::int as kind,
        now() - interval '1 hour' - random() * interval '99 days' as at
      from generate_series(1, ${EVENTS / 5}) visit
    ) visits cross join generate_series(1, 5) n order by at`);
  await run(`insert into page_views (event_id, at, visitor_id, page_id)
    select gen_random_uuid(), now() - random() * interval '33 days', md5((n % 20000)::text)::uuid, 'page.p' || n % 40
    from generate_series(1, ${EVENTS / 5}) n`);
  await fillQuality(run);
  await run('analyze'); // as the service does by itself
  const from = performance.now();
  await renewAllFacts(db);
  await storeUsage(db);
  console.log(`everything counted in ${Math.round(performance.now() - from)} ms`);
  await run('analyze');
  isFilled = true;
}

/** What browsers report of themselves, and a week of 25 endpoints in each minute. */
async function fillQuality(run: (text: string) => Promise<unknown>) {
  await run(`insert into client_errors (at, user_id, route, browser, message, stack)
    select now() - random() * interval '90 days', n % 5000, '/p' || n % 40, 'edge', 'Cannot read ' || n % 900,
      repeat('at module (file.js) ', 150) from generate_series(1, ${EVENTS / 20}) n`);
  await run(`insert into performance_samples (sample_id, at, page_id, observed_ms, ended_by, truncated, ttfb_ms)
    select gen_random_uuid(), now() - random() * interval '31 days', 'page.p' || n % 40, 10000, 'timer', false, 100
    from generate_series(1, ${EVENTS / 2.5}) n order by 2`);
  await run(`insert into visual_observations (observation_id, window_id, at, page_id, kind, viewport_bucket, x_bucket, y_bucket)
    select gen_random_uuid(), gen_random_uuid(), now() - random() * interval '30 days', 'workbench.home', 'click',
      'standard', n % 20, n % 37 from generate_series(1, ${EVENTS / 20}) n`);
  const process = `'${crypto.randomUUID()}'::uuid`;
  const sums = 'sum(requests), sum(errors), sum(duration_samples), sum(duration_ms), max(max_duration_ms), 0';
  await run(`insert into api_endpoint_minutes select at, ${process}, 'GET /api/' || n, 5, 0, 5, 100, 40, 0
    from generate_series(date_trunc('minute', now()) - interval '7 days', now(), interval '1 minute') at,
      generate_series(1, 25) n`);
  await run(`insert into api_endpoint_hours
    select date_trunc('hour', at), endpoint, ${sums} from api_endpoint_minutes group by 1, 2`);
  await run(`insert into api_minutes select at, ${process}, true, ${sums} from api_endpoint_minutes group by at`);
}

/** The longest statement of all: everybody waits for it. */
let longest = 0;

/** The same database, which keeps no answers. */
const anew = () =>
  new Proxy(service.db, {
    get(db, name) {
      const own = Reflect.get(db, name, db);
      if (name !== 'execute') return typeof own === 'function' ? own.bind(db) : own;
      return async (statement: SQL) => {
        const from = performance.now();
        const answer = await db.execute(statement);
        longest = Math.max(longest, performance.now() - from);
        return answer;
      };
    },
  }) as Db;

const measure = (name: string, work: (db: Db) => Promise<unknown>) =>
  bench(name, async () => void (await work(anew())), {
    async setup() {
      await fill();
      longest = 0;
    },
    teardown: () => console.log(`${name}: the longest statement took ${Math.round(longest)} ms`),
    iterations: 5,
    time: 0,
    warmupIterations: 0,
    warmupTime: 0,
  });

const filters = { entryDays: 30, completionDays: 30, registrationMethod: 'ALL', plan: 'ALL', workspaceKind: 'ALL' };
const page = { limit: 20, offset: 0 };

measure('traffic', trafficOverview);
measure('growth', platformGrowth);
measure('the people of a bar', (db) =>
  growthDetail(db, { series: 'activeTeachers', date: daysAfter(beijingToday(), -2) }),
);
measure('channels', (db) => channelAttribution(db, 90));
measure('the actions of 90 days', (db) => featureUsage(db, 90));
measure('one action', (db) => featureUsageDetail(db, 'attendance_submitted', 90));
measure('the features', (db) => featureAnalysis(db, 90));
measure('one feature', (db) => featureAnalysisDetail(db, 'attendance_submitted', { days: 90, ...page }));
measure('paths of five steps', (db) => behaviorPaths(db, { days: 90, depth: 5, limit: 20, entryEvent: '' }));
measure('paths from an event', (db) =>
  behaviorPaths(db, { days: 90, depth: 5, limit: 20, entryEvent: 'attendance_submitted' }),
);
measure('daily cohorts', (db) => dailyRetention(db, 180, ''));
measure('daily cohorts by an event', (db) => dailyRetention(db, 180, 'attendance_submitted'));
measure('weekly cohorts', (db) => weeklyRetention(db, 'registration', 52));
measure('who came back in a week', (db) => {
  const question = { basis: 'registration', cohortWeek: lastMondays(6), week: 1, outcome: 'retained' } as const;
  return weeklyRetentionUsers(db, { ...question, ...page });
});
measure('the funnels', (db) => readFunnels(db, filters));
measure('who reached a step', (db) =>
  funnelStageUsers(db, filters, { funnelKey: 'activation', stageKey: 'ten_students', outcome: 'dropped', ...page }),
);
measure('errors of 30 days', (db) => errorSummary(db, 30));
measure('error logs by their text', (db) =>
  errorLogs(db, { days: 90, resolution: 'ALL', message: 'read 77', limit: 50, offset: 0 }),
);
measure('interfaces of a week', (db) => interfaceOverview(db, { windowMinutes: 10_080, order: 'requests', ...page }));
measure('one interface', (db) => interfaceDetail(db, { windowMinutes: 10_080, endpointId: 'GET /api/3' }));
measure('page speed', (db) => performanceOverview(db, { date: daysAfter(beijingToday(), -2), ...page }));
measure('clicks of 30 days', (db) => heatmap(db, { pageId: 'workbench.home', days: 30, viewportBucket: 'standard' }));

function lastMondays(weeks: number) {
  const day = new Date(Date.now() - weeks * 7 * 86_400_000);
  day.setUTCDate(day.getUTCDate() - ((day.getUTCDay() + 6) % 7));
  return day.toISOString().slice(0, 10);
}
