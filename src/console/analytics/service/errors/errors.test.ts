/*
 * Runs the error queries against a test database filled once with six errors placed on the edges
 * of the window. The tests only read, so they share these rows and don't depend on their order.
 */
import { beforeAll, expect, test } from 'vitest';
import { clientErrors } from '#core/service/telemetry-tables.ts';
import { runTestService } from '#service/testing.ts';
import { beijingToday } from '../../../model/formats.ts';
import { daysAfter, midnight } from '../days.ts';
import { errorDetail, errorLogs, errorSummary, errorsOfDay } from './errors.ts';

const service = runTestService();
const today = beijingToday();
const yesterday = daysAfter(today, -1);

beforeAll(async () => {
  const error = (userId: number | null, route: string | null, message: string, at: Date, resolvedAt?: Date) => ({
    userId,
    route,
    message,
    at,
    resolvedAt,
    browser: 'edge',
    stack: 'never shown',
  });
  // One millisecond before today's midnight in Beijing, so this error must fall on yesterday,
  // while those at midnight itself belong to today.
  const lastMoment = new Date(midnight(today).getTime() - 1);
  // The last row lies one millisecond before a window of seven days begins and must not be
  // counted, which leaves five. Rows without resolvedAt count as unresolved.
  await service.db
    .insert(clientErrors)
    .values([
      error(1, '/data/grades', '100% failed', lastMoment),
      error(1, '/data/grades', '100% failed', midnight(today)),
      error(null, '/data/grades', '100% failed', midnight(today)),
      error(2, null, '100% failed', midnight(today)),
      error(2, '/', '1000 failed', midnight(today), midnight(today)),
      error(3, '/', 'too old', new Date(midnight(daysAfter(today, -6)).getTime() - 1)),
    ]);
});

test('errors are counted by Beijing day and by what happened where; guests count as events alone', async () => {
  const summary = await errorSummary(service.db, 7);
  expect(summary.totals).toEqual({ events: 5, affectedUsers: 2, unresolved: 4 });
  expect(summary.daily).toHaveLength(7);
  expect(summary.daily.slice(-2)).toEqual([
    { date: yesterday, events: 1 },
    { date: today, events: 4 },
  ]);
  // The last two groups tie on events and on their latest moment, so the message decides between
  // them.
  expect(
    summary.top.map(({ route, message, events, affectedUsers, unresolved }) => [
      route,
      message,
      events,
      affectedUsers,
      unresolved,
    ]),
  ).toEqual([
    ['/data/grades', '100% failed', 3, 1, true],
    [null, '100% failed', 1, 1, true],
    ['/', '1000 failed', 1, 1, false],
  ]);
  expect(JSON.stringify(summary)).not.toContain('never shown');
});

test('a group without a page is one of its own, here and in the list of a day', async () => {
  const { db } = service;
  // Four errors have this message, but only one of them has no route.
  expect((await errorDetail(db, { message: '100% failed', days: 7 })).totals.events).toBe(1);
  const onPage = await errorDetail(db, { message: '100% failed', route: '/data/grades', days: 7 });
  expect(onPage).toMatchObject({ totals: { events: 3 }, browsers: [{ browser: 'edge', events: 3 }] });
  // Today has three groups, so a page that skips two holds one.
  const day = await errorsOfDay(db, today, { limit: 2, offset: 2 });
  expect(day).toMatchObject({ total: 3, totals: { events: 4 } });
  expect(day.items).toHaveLength(1);
});

// As a LIKE pattern, '100%' would also match '1000 failed' and give 5.
test.each([
  [{ message: '100%' }, 4],
  [{ message: '100% FAILED', route: '/data/grades' }, 3],
  [{ resolution: 'RESOLVED' as const }, 1],
  [{}, 5],
])('the logs hold what was typed: %o', async (filter, total) => {
  const asked = { days: 7, resolution: 'ALL' as const, limit: 50, offset: 0, ...filter };
  expect((await errorLogs(service.db, asked)).total).toBe(total);
});
