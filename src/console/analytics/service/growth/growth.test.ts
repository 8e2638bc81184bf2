/*
 * Checks the growth figures, the people behind a bar and the channels against one small set of
 * teachers. All dates are counted back from today, so the expected numbers hold on any day. The
 * tests share one service, and some add teachers of their own, so the numbers expected earlier
 * depend on the order.
 */
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test, vi } from 'vitest';
import { attendanceRecords } from '#attendance/service/tables.ts';
import { organizations, users } from '#core/service/tables.ts';
import { acquisitionTouches, usageEvents } from '#core/service/telemetry-tables.ts';
import { buildSchool, buildTeacher } from '#core/service/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { beijingToday } from '../../../model/formats.ts';
import { renewAllFacts } from '../../../service/people/facts.ts';
import { daysAfter, midnight } from '../days.ts';
import { storeUsageDays } from '../usage-days.ts';
import { channelAttribution } from './channels.ts';
import { platformGrowth } from './growth.ts';
import { growthDetail } from './growth-detail.ts';

const service = runTestService();
const today = beijingToday();
const taughtOn = daysAfter(today, -3);
/**
 * 43,200,000 ms are twelve hours; the middle of a day keeps an event well away from either
 * midnight.
 */
const noon = (day: string) => new Date(midnight(day).getTime() + 43_200_000);

let [teacher, looker] = [0, 0];

// Three teachers: one who taught and registered 8 days ago, one who only looked around, and one
// who did nothing. The last two registered just now.
beforeAll(async () => {
  const { db } = service;
  teacher = (await buildTeacher(db, { displayName: '林晓雨' })).userId;
  looker = (await buildTeacher(db)).userId;
  await buildTeacher(db);
  await db
    .update(users)
    .set({ createdAt: noon(daysAfter(today, -8)) })
    .where(eq(users.id, teacher));
  const event = (userId: number, eventName: string, result: string | null, day = taughtOn) => ({
    eventId: crypto.randomUUID(),
    at: noon(day),
    userId,
    eventName,
    result,
    route: '/',
  });
  // Two successes fall on `taughtOn` and one a week earlier. A page view and a failed submission
  // must not make the second teacher an active one.
  await db
    .insert(usageEvents)
    .values([
      event(teacher, 'attendance_submitted', 'SUCCESS'),
      event(teacher, 'seating_saved', 'SUCCESS'),
      event(teacher, 'homework_published', 'SUCCESS', daysAfter(today, -10)),
      event(looker, 'page_view', null),
      event(looker, 'attendance_submitted', 'FAILURE'),
    ]);
  await db.insert(acquisitionTouches).values([
    { userId: teacher, touch: 'FIRST', channel: 'WECHAT', campaign: '开学季' },
    { userId: looker, touch: 'FIRST', channel: 'REFERRAL', referred: true },
    { userId: looker, touch: 'LATEST', channel: 'WECHAT', medium: 'social' },
  ]);
  // The figures read `teacher_facts`, which has to be renewed once users and events are in place.
  await renewAllFacts(db);
});

test('only who taught is an active teacher; the bar holds the very people that it counts', async () => {
  const { db } = service;
  const growth = await platformGrowth(db);
  // She taught 3 and 10 days ago, so she is in the week and in the month, but not in today. Two
  // days of teaching still make one person in the month.
  expect(growth.activeTeachers).toEqual({ daily: 0, weekly: 1, monthly: 1 });
  expect(growth.daily).toHaveLength(30);
  expect(growth.daily.find(({ date }) => date === taughtOn)).toEqual({
    date: taughtOn,
    activeTeachers: 1,
    newUsers: 0,
  });
  // The first round reads a day that is not stored yet, the second one the same day after storing.
  // Both have to give the same people.
  for (const stored of [false, true]) {
    if (stored) await storeUsageDays(db);
    const detail = await growthDetail(db, { series: 'activeTeachers', date: taughtOn });
    expect(detail).toMatchObject({ totalUsers: 1, truncated: false });
    expect(detail.users).toMatchObject([{ userId: teacher, displayName: '林晓雨', eventCount: 2 }]);
  }
});

test('registrations are told by the day, and what there was on a day before', async () => {
  const { newUsers, totals, dailySummary } = await platformGrowth(service.db);
  expect(totals.users).toBe(3);
  // The teacher of 8 days ago is outside the 7 days and inside the 30.
  expect(newUsers).toEqual({ today: 2, last7Days: 2, last30Days: 3 });
  // Of 3 teachers 2 registered today, so yesterday ended with 3 - 2 = 1.
  expect(dailySummary.yesterday).toMatchObject({ date: daysAfter(today, -1), totalUsers: 1, traffic: null });
  // All three registered later than 31 days ago, which leaves 0.
  expect(dailySummary.previousMonth).toMatchObject({ date: daysAfter(today, -31), totalUsers: 0 });
  const { users: people } = await growthDetail(service.db, { series: 'newUsers', date: daysAfter(today, -8) });
  expect(people.map(({ userId }) => userId)).toEqual([teacher]);
});

test('a teacher without a first touch is of unknown origin', async () => {
  const { channels, ...answer } = await channelAttribution(service.db, 30);
  // The third teacher has no touch at all, and is the one unknown. The campaign of the second
  // one's latest touch was never set and comes back as an empty text.
  expect(answer).toMatchObject({
    registeredUsers: 3,
    attributedUsers: 2,
    unknownUsers: 1,
    referralAttributedUsers: 1,
    firstTouchCampaigns: [{ campaign: '开学季', users: 1 }],
    latestCampaignTouches: [{ campaign: '', channel: 'WECHAT', medium: 'social', users: 1 }],
  });
  // Each channel has one teacher, so their order says nothing; sorting makes the comparison
  // independent of it.
  expect(channels.map(({ key, users }) => [key, users]).sort()).toEqual([
    ['REFERRAL', 1],
    ['UNKNOWN', 1],
    ['WECHAT', 1],
  ]);
  // The teacher who registered 8 days ago drops out of the shorter window.
  expect((await channelAttribution(service.db, 7)).registeredUsers).toBe(2);
});

test('who taught in a browser that reports nothing has done what stands in the roll', async () => {
  const { db } = service;
  const silent = await buildTeacher(db);
  const classId = await buildClass(db, silent.accountId, silent);
  // Nobody else taught on this day, so the bar must hold her alone.
  const date = daysAfter(today, -20);
  for (const fullName of ['安准时', '陈迟到']) {
    const studentId = await buildStudent(db, silent.accountId, classId, { fullName, studentNo: fullName });
    const mark = { classId, date, sessionKey: 'morning', studentId, status: 'PRESENT' as const };
    // Both marks get the same `updatedAt`, as in one roll. Two pupils therefore make one act, and
    // `eventCount` is 1.
    await db.insert(attendanceRecords).values({ ...mark, recordedBy: silent.userId, updatedAt: noon(date) });
  }
  // Without this she might be missing from `teacher_facts`, which the detail joins.
  await renewAllFacts(db);
  const { users: people } = await growthDetail(db, { series: 'activeTeachers', date });
  expect(people).toMatchObject([{ userId: silent.userId, eventCount: 1, observedAt: noon(date).toISOString() }]);
});

test('the scale leaves out the space and the school that ended with an account', async () => {
  const { db } = service;
  const inMinutes = (minutes: number) => {
    // Each call moves the clock on from where the last one left it, so the second answer is
    // counted anew and not the kept one. Only `Date` is replaced; real timers go on running for
    // the database.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 }); // an answer is kept for a minute
    return platformGrowth(db);
  };
  const before = (await inMinutes(1)).totals;
  const founder = await buildTeacher(db);
  const { organizationId } = await buildSchool(db, { admin: founder });
  // Ending both the account and the school must take the personal space and the organization out
  // of the totals again.
  await db.update(users).set({ status: 'DELETED' }).where(eq(users.id, founder.userId));
  await db.update(organizations).set({ status: 'CLOSED' }).where(eq(organizations.id, organizationId));
  expect((await inMinutes(1)).totals).toEqual(before);
  vi.useRealTimers();
});
