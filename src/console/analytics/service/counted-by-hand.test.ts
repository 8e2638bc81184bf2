import { randomUUID } from 'node:crypto';
import { eq, inArray } from 'drizzle-orm';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { users } from '#core/service/tables.ts';
import { pageViews, usageEvents } from '#core/service/telemetry-tables.ts';
import { buildTeacher, openBrowser, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchFunnels } from '../../client/platform-api.ts';
import { renewAllFacts } from '../../service/people/facts.ts';
import { buildOperator } from '../../service/testing.ts';
import { fetchBehaviorPaths, fetchDailyRetention, fetchWeeklyRetention } from '../client/behavior-api.ts';
import { fetchTrafficHourDetail } from '../client/traffic-api.ts';
import { storeUsage } from './store-usage.ts';

const beijing = (time: string) => new Date(`2096-${time}:00+08:00`);

// 30 September 2096 is a Sunday: a day, a week and a month end at once. Sign-ins hold, since the database's clock is behind.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: beijing('10-20T12:00') }));
const service = runTestService();
afterAll(() => void vi.useRealTimers());

type Teacher = Awaited<ReturnType<typeof join>>;

async function join(displayName: string, registeredAt: string) {
  const { userId, cookie } = await buildTeacher(service.db, { displayName });
  await service.db
    .update(users)
    .set({ createdAt: beijing(registeredAt) })
    .where(eq(users.id, userId));
  return { send: openBrowser(service.origin, cookie), visitorId: randomUUID() };
}

/** What a browser reports at once, with its steps in the wrong order, and again since the answer was lost. */
async function report({ send, visitorId }: Teacher, time: string, ...steps: string[]) {
  const at = beijing(time);
  const events = steps.map((step, index) => ({
    eventId: randomUUID(),
    eventName: step.startsWith('/') ? 'page_view' : step,
    result: step.startsWith('/') ? null : 'SUCCESS',
    route: `/workbench${step.startsWith('/') ? step : '/class/attendance'}`,
    clientOccurredAt: new Date(index * 1000).toISOString(),
  }));
  const views = events
    .filter(({ eventName }) => eventName === 'page_view')
    .map(({ eventId }) => ({ eventId, pageId: 'workbench.home' }));
  const ids = events.map(({ eventId }) => eventId);
  for (let sendings = 0; sendings < 2; sendings++) {
    const answers = [
      await send('POST', '/api/kelvo/v1/platform/usage-events', { events: [...events].reverse() }),
      await send('POST', '/api/kelvo/v1/platform/traffic/events', { visitorId, events: views }),
    ];
    expect(answers.map(({ status }) => status)).toEqual([200, 200]);
    await service.db.update(usageEvents).set({ at }).where(inArray(usageEvents.eventId, ids));
    await service.db.update(pageViews).set({ at }).where(inArray(pageViews.eventId, ids));
  }
}

beforeAll(async () => {
  const lin = await join('林', '09-30T20:00');
  const zhou = await join('周', '09-30T23:50');
  await report(lin, '09-30T23:40', '/', '/class/attendance');
  await report(lin, '10-01T00:10', 'attendance_submitted', '/class/roster');
  await report(lin, '10-01T00:41', '/');
  await report(zhou, '09-30T23:59', '/', '/class/attendance', 'attendance_submitted');
  await report(zhou, '10-02T08:00', '/');
  await renewAllFacts(service.db);
  signInAs(service, await buildOperator(service.db, 'viewer'));
}, 60_000);

async function figures() {
  const hour = async (date: string, of: number) => (await fetchTrafficHourDetail(date, of, 0)).totals;
  const { paths } = await fetchBehaviorPaths({ days: 30, depth: 3, limit: 10, entryEvent: '' });
  const daily = await fetchDailyRetention(30, '');
  const weekly = await fetchWeeklyRetention('registration', 12);
  const { funnels } = await fetchFunnels({ entryDays: 30, completionDays: 14 });
  return {
    beforeMidnight: await hour('2096-09-30', 23),
    afterMidnight: await hour('2096-10-01', 0),
    paths: paths.map(({ nodes, segments, users: people }) => [
      nodes.map(({ eventName, route }) => `${eventName} ${route}`),
      segments,
      people,
    ]),
    d1: daily.cohorts.map(({ cohortDate, metrics: [d1] }) => [cohortDate, d1?.activeUsers, d1?.denominator]),
    w1: weekly.cohorts
      .filter(({ cohortUsers }) => cohortUsers > 0)
      .map(({ cohortWeek, cells: [w1] }) => [cohortWeek, w1?.retainedUsers, w1?.denominator]),
    funnels: Object.fromEntries(funnels.map(({ key, steps }) => [key, steps.map(({ users: people }) => people)])),
  };
}

test('a few reports around the end of a month come to what a person counts', async () => {
  const byHand = {
    // 林 and 周 are there before midnight. After exactly half an hour 林 is on another visit.
    beforeMidnight: { uv: 2, visits: 2, pv: 4 },
    afterMidnight: { uv: 1, visits: 2, pv: 2 },
    // The same half an hour divides no path; the 31 minutes after it do.
    paths: [[['page_view /', 'page_view /class/attendance', 'attendance_submitted /class/attendance'], 2, 2]],
    // Of the two who began on the 30th, 林 is back on the 1st.
    d1: [['2096-09-30', 1, 2]],
    // Only 林 takes a roll in the week that begins on the 1st.
    w1: [['2096-09-24', 1, 2]],
    funnels: {
      activation: [2, 2, 2, 2, 2, 2, 2, 2, 2, 1],
      adoption: [2, 0, 0],
      // 林 took her first roll after midnight, and was not seen on a later day.
      return: [2, 1, 0, 0],
    },
  };
  expect(await figures()).toEqual(byHand);
  await storeUsage(service.db);
  vi.setSystemTime(beijing('10-20T12:05')); // or the answers of before are given again
  expect(await figures()).toEqual(byHand);
});
