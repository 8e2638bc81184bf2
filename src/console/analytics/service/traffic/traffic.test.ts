/*
 * Checks traffic counting against a real database filled once with seven page views of two
 * visitors on two neighbouring days. The first test follows visits over midnight and over a full
 * hour, the second tells a measured 0 from a time without collection. Neither writes anything, so
 * their order does not matter.
 */
import { randomUUID } from 'node:crypto';
import { beforeAll, expect, test } from 'vitest';
import { pageViews } from '#core/service/telemetry-tables.ts';
import { runTestService } from '#service/testing.ts';
import { beijingToday } from '../../../model/formats.ts';
import { daysAfter, midnight } from '../days.ts';
import { trafficHour, trafficOfDay, trafficOverview } from './traffic.ts';

const service = runTestService();
const today = beijingToday();
/**
 * Nine and eight days back, so that last week's comparison day, seven back, is collected but
 * empty.
 */
const [first, second] = [daysAfter(today, -9), daysAfter(today, -8)];
const HOUR = 60;

beforeAll(async () => {
  const [one, two] = [randomUUID(), randomUUID()];
  const view = (visitorId: string, day: string, minutes: number, pageId = 'workbench.home') => ({
    eventId: randomUUID(),
    visitorId,
    pageId,
    at: new Date(midnight(day).getTime() + minutes * 60_000),
  });
  await service.db.insert(pageViews).values([
    view(one, first, 10 * HOUR),
    view(one, first, 23 * HOUR + 50),
    view(one, second, 10), // goes on with the evening's visit
    view(one, second, 40), // after exactly half an hour another one
    view(one, second, 41, 'class.attendance'),
    view(two, second, 59),
    view(two, second, HOUR), // begun in the hour before
  ]);
});

test('a visit counts where it begins, also over midnight', async () => {
  const { db } = service;
  const hour = (day: string, of: number) => trafficHour(db, { date: day, hour: of, limit: 1, offset: 0 });
  // The view at 00:10 follows 23:50 by 20 minutes and begins nothing; 00:40 and 00:59 begin the
  // two visits. The limit of 1 cuts the list of pages, not `total`.
  expect(await hour(second, 0)).toMatchObject({
    status: 'complete',
    totals: { uv: 2, visits: 2, pv: 4 },
    pages: [{ pageId: 'workbench.home', pv: 3, uv: 2 }],
    total: 2,
  });
  expect((await hour(second, 1)).totals).toEqual({ uv: 1, visits: 0, pv: 1 });
  expect(await trafficOfDay(db, second)).toEqual({ uv: 2, visits: 2, pv: 5 });
});

test('what was not collected is told as unknown, not as 0', async () => {
  const { db } = service;
  // Hour 9 ends at 10:00, just when the first view came, and so lies wholly before collection.
  expect((await trafficHour(db, { date: first, hour: 9, limit: 20, offset: 0 })).status).toBe('unavailable');
  expect(await trafficOfDay(db, first)).toBeNull();
  const { hourly, comparisons, totals, ...overview } = await trafficOverview(db);
  expect(overview).toMatchObject({ date: today, pages: [] });
  expect(totals).toEqual({ uv: 0, visits: 0, pv: 0 });
  // Zeros instead of null: collection had started by then, and nobody came.
  expect(comparisons.lastWeek).toEqual({ metrics: { uv: 0, visits: 0, pv: 0 }, reason: 'same_period' });
  expect(hourly[0]?.status).not.toBe('unavailable');
  expect(hourly.filter(({ status }) => status === 'in_progress')).toHaveLength(1);
  expect(hourly.every(({ status, metrics }) => (status === 'unavailable') === (metrics === null))).toBe(true);
});
