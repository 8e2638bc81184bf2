/*
 * Checks that usage figures are the same whether they are counted from events or read from stored
 * days. `figures` gathers days, paths and numbers of people through the same readers before and
 * after `storeUsage` has run. The second test builds on the first: it deletes the account of a
 * user whom the first still expects to be counted, so the order must stay.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { users } from '#core/service/tables.ts';
import { usageEvents } from '#core/service/telemetry-tables.ts';
import { buildTeacher } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { beijingToday } from '../../model/formats.ts';
import { countBy } from './count-by.ts';
import { daysAfter, midnight } from './days.ts';
import { storeUsage } from './store-usage.ts';
import { countPeople, OTHER_ROUTE, TEACHING, usageRows } from './usage-days.ts';
import { segmentRows } from './usage-segments.ts';

const service = runTestService();
const today = beijingToday();
/**
 * Both ended at least a whole day ago, so their segments are due for storing at whatever hour the
 * test runs.
 */
const [before, yesterday] = [daysAfter(today, -3), daysAfter(today, -2)];
const at = (day: string, minutes: number) => new Date(midnight(day).getTime() + minutes * 60_000);
/**
 * Ends a minute ahead, so that the event written with the present time falls inside.
 */
const span = { from: midnight(daysAfter(today, -10)), to: new Date(Date.now() + 60_000) };

let [one, two] = [0, 0];

beforeAll(async () => {
  one = (await buildTeacher(service.db)).userId;
  two = (await buildTeacher(service.db)).userId;
  // The device's clock is years off on purpose: it only orders events that arrived at the same
  // moment and never decides the day or a pause.
  const second = (seconds: number) => new Date(Date.UTC(2020, 0, 1, 0, 0, seconds));
  const event = (userId: number | null, time: Date, eventName: string, route: string, clientOccurredAt?: Date) => ({
    eventId: crypto.randomUUID(),
    userId,
    at: time,
    eventName,
    route,
    result: 'SUCCESS',
    clientOccurredAt,
  });
  await service.db.insert(usageEvents).values([
    // One segment over midnight: pauses of exactly half an hour, and a batch in the wrong order.
    event(one, at(before, 23 * 60 + 45), 'page_view', '/'),
    event(one, at(yesterday, 15), 'attendance_submitted', '/class/attendance', second(2)),
    event(one, at(yesterday, 15), 'page_view', '/class/attendance', second(1)),
    event(one, at(yesterday, 46), 'page_view', '/'),
    event(two, at(yesterday, 600), 'page_view', '/my/own'),
    event(null, at(yesterday, 600), 'page_view', '/invented'),
    event(two, at(yesterday, 601), 'invented_name', '/'),
    event(two, at(today, 0), 'page_view', '/'),
    // Of today, what is certain is stored and the rest counted.
    event(null, at(today, 0), 'page_view', '/'),
    event(null, new Date(), 'page_view', '/'),
  ]);
});

/**
 * Rows are grouped again by day, event, route and block, since a day stored in part comes as one
 * stored row and one counted row, which must add up to the same.
 */
const figures = async () => {
  const { db } = service;
  const { rows: days } = await db.execute(sql`
    select day::text, event_name, route, block, sum(events)::int as events, bit_count(bit_or(who))::int as people
    from ${await usageRows(db, span)} days group by 1, 2, 3, 4 order by 1, 2, 3, 4`);
  const { segments, steps } = await segmentRows(db, span);
  // A segment holds only step ids; `with ordinality` numbers them, so that the path keeps its
  // order after the join with names and routes.
  const { rows: paths } = await db.execute(sql`
    select s.day::text, s.user_id, (select array_agg(t.event_name || ' ' || t.route order by n)
      from unnest(s.steps) with ordinality as e (id, n) join ${steps} t on t.id = e.id) as path
    from ${segments} s order by s.started_at`);
  return { days, paths, people: await countPeople(db, span), teaching: await countPeople(db, span, [TEACHING]) };
};

test('stored days tell the same as the events, also when they are stored twice', async () => {
  const counted = await figures();
  // Guests have no user id and add events but no people.
  expect(counted.people).toBe(2);
  // Only user one has an event that counts as teaching, the submitted attendance.
  expect(counted.teaching).toBe(1);
  // From 23:45 to 00:15 is exactly half an hour and stays one segment, filed under the day it
  // began; 00:46 comes 31 minutes later and opens the next. In the batch, the device's second 1
  // puts the page view before the submission.
  expect(counted.paths).toEqual([
    {
      day: before,
      user_id: one,
      path: ['page_view /', 'page_view /class/attendance', 'attendance_submitted /class/attendance'],
    },
    { day: yesterday, user_id: one, path: ['page_view /'] },
    { day: yesterday, user_id: two, path: ['page_view /my/own'] },
    { day: today, user_id: two, path: ['page_view /'] },
  ]);
  // The guest's invented route is folded into the common one, while `/my/own` keeps its name
  // because a signed-in user reported it. Block -1 stands for events without a user, so there are
  // no bits to count.
  expect(counted.days).toContainEqual(
    expect.objectContaining({ route: '(other)', block: -1, events: 1, people: null }),
  );
  // The first run stores the days that are over and the certain part of today. The second finds
  // them claimed and must not add them again.
  await storeUsage(service.db);
  await storeUsage(service.db);
  expect(await service.db.$count(sql`usage_days`)).toBeGreaterThan(4);
  // Now the figures are mixed from stored rows and events behind them, so an event lost or counted
  // twice at the seam would show here.
  expect(await figures()).toEqual(counted);
});

test('who has deleted her account is in no figure', async () => {
  const { db } = service;
  // Deleted users are taken out when people are counted, so the days already stored need no new
  // count.
  await db.update(users).set({ status: 'DELETED' }).where(eq(users.id, two));
  expect(await countPeople(db, span)).toBe(1);
  const pages = await countBy(db, await usageRows(db, span, ['page_view']), sql`route`);
  // Routes stay in the list with 0 people, because the events themselves are still there:
  // `/my/own` was visited only by the deleted user, the common route only by a guest.
  expect(pages.map(({ key, people }) => [key, people])).toEqual([
    ['/', 1],
    ['/class/attendance', 1],
    [OTHER_ROUTE, 0],
    ['/my/own', 0],
  ]);
});
