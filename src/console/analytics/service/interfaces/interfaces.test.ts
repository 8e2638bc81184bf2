/*
 * Tests the interface figures at both ends: how a running server counts its answers by endpoint,
 * and how stored minutes are read back as an overview and a detail. The second test fixes its own
 * end of the window, so its figures do not depend on the clock.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { storeMinute } from '#service/api-minutes.ts';
import { runTestService } from '#service/testing.ts';
import { createServer } from '#start/service/server.ts';
import { interfaceDetail, interfaceOverview } from './interfaces.ts';

const service = runTestService([]);
const MINUTE = 60_000;

test('answers are added up by endpoint; a file counts without its time, a page not at all', async () => {
  const server = await createServer(service.db, service, [
    (api) => {
      // Both calls to this route must land under its pattern, not under /things/1 and /things/2.
      api.get('/api/things/:id', { access: 'public' }, () => ({}));
      api.get('/api/broken', { access: 'public' }, () => {
        throw new Error('broken on purpose');
      });
      api.get('/api/film', { access: 'public', raw: true }, () => new Blob(['film']).stream());
      api.get('/elsewhere', { access: 'public' }, () => ({}));
    },
  ]);
  for (const url of ['/api/things/1', '/api/things/2', '/api/broken', '/api/film', '/elsewhere', '/api/unknown']) {
    await server.inject({ url });
  }
  // Taken before the server closes. The page outside /api and the unknown address must be missing
  // here.
  const answers = server.measuredAnswers.take();
  await server.close();
  expect(
    [...answers].map(([endpoint, { requests, errors, durationSamples }]) => [
      endpoint,
      requests,
      errors,
      durationSamples,
    ]),
  ).toEqual([
    ['GET /api/things/:id', 2, 0, 2],
    ['GET /api/broken', 1, 1, 1],
    ['GET /api/film', 1, 0, 0],
  ]);
});

test('a week is told by hours and the minutes at its ends; minutes without a report are a gap', async () => {
  const { db } = service;
  const until = new Date('2027-01-04T10:20:00Z');
  const one = (requests: number, errors = 0) => ({
    requests,
    errors,
    durationSamples: requests,
    durationMs: requests * 100,
    maxDurationMs: 100,
    slowRequests: 0,
  });
  // Each call stands for another process unless one is passed. The minute three back is the one
  // marked incomplete.
  const store = (minutesAgo: number, endpoints: [string, ReturnType<typeof one>][], process: string = randomUUID()) =>
    storeMinute(db, {
      at: new Date(until.getTime() - minutesAgo * MINUTE),
      process,
      isComplete: minutesAgo !== 3,
      endpoints: new Map(endpoints),
    });
  const process = randomUUID();
  await store(1, [['GET /api/a', one(4, 1)]], process);
  await store(1, [['GET /api/a', one(4, 1)]], process); // the same once more
  await store(1, [['GET /api/b', one(5)]]);
  await store(2, []);
  await store(3, [['GET /api/a', one(1)]]);
  await store(200, [['GET /api/a', one(10)]]);
  await store(7 * 1440, [['GET /api/a', one(100)]]);
  await store(7 * 1440 + 1, [['GET /api/a', one(1000)]]);
  // The end is exclusive, so this minute is left out; the one exactly a week back is still in.
  await store(0, [['GET /api/a', one(1000)]]);

  const week = await interfaceOverview(db, { windowMinutes: 10_080, until, order: 'requests', limit: 1, offset: 0 });
  // 4 + 5 + 1 + 10 + 100 = 120, with the repeated report counted once. One error in 120 is 0.8
  // percent.
  expect(week.metrics).toMatchObject({ requests: 120, errors: 1, errorRate: 0.8, avgDurationMs: 100 });
  expect(week.items).toMatchObject([{ endpoint: { method: 'GET', path: '/api/a' }, metrics: { requests: 115 } }]);
  expect(week).toMatchObject({
    total: 2,
    stepMinutes: 240,
    coverage: { minutes: 10_080, observedMinutes: 5, completeMinutes: 4 },
  });
  // 10,080 minutes in steps of 240 make 42 points. The second has no report, hence null instead of
  // zeros.
  expect(week.series).toHaveLength(42);
  expect(week.series[1]?.metrics).toBeNull();

  const hour = await interfaceDetail(db, { windowMinutes: 60, until, endpointId: 'GET /api/b' });
  // Four minutes back nobody reported; three and two back there were reports without this
  // endpoint, which count as 0.
  expect(hour.series.slice(-4).map(({ metrics }) => metrics?.requests)).toEqual([undefined, 0, 0, 5]);
});
