/*
 * Runs the calendar's own client functions against a test service, with the clock set to a fixed
 * day. signInAs decides for whom the following calls are made, so its place between them matters.
 * The tests cover who sees and enters school events, how each source reports its state, and what
 * remains of the holidays when a feed fails or runs out.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  createCalendarEvent,
  getCalendarSubscription,
  listCalendarEvents,
  saveCalendarSubscription,
  syncCalendarSubscription,
} from '../calendar/calendar-client.ts';

beforeAll(() => {
  // Only Date is replaced: with the timers faked as well, whatever waits for one would hang.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-09-01T00:00:00Z') }); // a year whose holidays are shipped
});
const service = runTestService();
afterAll(() => void vi.useRealTimers());

const openDay = {
  scopeType: 'SCHOOL' as const,
  title: '家长开放日',
  isAllDay: true,
  startsAt: '2026-09-30T00:00:00+08:00',
  endsAt: '2026-09-30T23:59:59+08:00',
  timeZone: 'Asia/Shanghai',
};
const shippedFeed = { providerKey: 'china-workday', feedUrl: '', authorityUrl: '', enabled: true };

/**
 * Gives for each source its status followed by the titles, so that a whole calendar can be
 * compared at once.
 */
async function found(from: string, to: string) {
  const { sources } = await listCalendarEvents(from, to);
  return Object.fromEntries(
    sources.map(({ source, status, events }) => [source, [status, ...events.map((e) => e.title)]]),
  );
}

test('every source answers for itself, and a school event is seen in its own school', async () => {
  const { db } = service;
  const admin = await buildTeacher(db);
  const colleague = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin, teachers: [colleague] });
  signInAs(service, admin, accountId);
  const { scopeType: _, timeZone: __, ...shown } = openDay;
  expect(await createCalendarEvent(openDay)).toMatchObject({ ...shown, source: 'MANUAL', status: 'ACTIVE' });
  // Ends a day before it starts.
  await expect(createCalendarEvent({ ...openDay, endsAt: '2026-09-29T00:00:00+08:00' })).rejects.toMatchObject({
    status: 400,
  });

  signInAs(service, colleague, accountId);
  expect(await found('2026-09-30', '2026-09-30')).toEqual({
    MANUAL: ['ready', '家长开放日'],
    HOLIDAY_SUBSCRIPTION: ['empty'],
    SCHOOL_DAYS: ['empty'],
    TIMETABLE: ['empty'],
    HOMEWORK: ['empty'],
    EXAMS: ['empty'],
    LEAVE: ['empty'],
  });
  expect((await found('2026-10-01', '2026-10-31')).MANUAL).toEqual(['empty']);
  await expect(createCalendarEvent(openDay)).rejects.toMatchObject({ status: 403 });
  await expect(saveCalendarSubscription(shippedFeed)).rejects.toMatchObject({ status: 403 });

  // Without the school's account the same colleague no longer sees the event.
  signInAs(service, colleague);
  expect((await found('2026-09-30', '2026-09-30')).MANUAL).toEqual(['empty']);
});

test('holidays are there without a network, and stay when their feed fails', async () => {
  signInAs(service, await buildTeacher(service.db));
  expect(await getCalendarSubscription()).toMatchObject({ status: '未配置', enabled: false, lastSuccessAt: null });
  // There is nothing to sync before a subscription has been saved.
  await expect(syncCalendarSubscription()).rejects.toMatchObject({ status: 409 });

  const saved = await saveCalendarSubscription(shippedFeed);
  expect(saved).toMatchObject({ ...shippedFeed, status: '同步正常', lastSuccessAt: expect.stringMatching(/\+08:00$/) });
  const nationalDay = async () => (await found('2026-10-07', '2026-10-08')).HOLIDAY_SUBSCRIPTION;
  expect(await nationalDay()).toEqual(['ready', '国庆节']);

  // An address on the machine itself is accepted as a setting, but fetching it fails. The time of
  // the last success and the holidays found then must survive that.
  const inside = { ...shippedFeed, feedUrl: 'https://127.0.0.1/holidays.ics' };
  expect(await saveCalendarSubscription(inside)).toMatchObject({
    status: '同步失败',
    lastSuccessAt: saved.lastSuccessAt,
  });
  expect(await nationalDay()).toEqual(['stale', '国庆节']);
  await expect(saveCalendarSubscription({ ...inside, feedUrl: 'http://a.test/' })).rejects.toMatchObject({
    status: 400,
  });

  // Switching off hides the holidays at once, though they had been read before.
  expect(await saveCalendarSubscription({ ...shippedFeed, enabled: false })).toMatchObject({ status: '已停用' });
  expect(await nationalDay()).toEqual(['empty']);
});

test.each(['2028-01-02', '2030-01-02'])('on %s the holidays that come with the workbench are over', async (day) => {
  // The clock is already the fake one here, so this remembers the fixed day and gives it back for
  // the next case.
  const now = new Date();
  vi.setSystemTime(new Date(`${day}T00:00:00Z`));
  signInAs(service, await buildTeacher(service.db));
  expect(await saveCalendarSubscription(shippedFeed)).toMatchObject({ status: '节假日已过期' });
  vi.setSystemTime(now);
});
