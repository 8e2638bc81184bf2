/*
 * Checks leave from its entry to what teachers read of it, against a test service and its
 * database. The tests build teachers, classes and students, write plans directly or through the
 * guardian route, and then read them through the client functions. What a read returns depends on
 * the teacher last passed to `signInAs`, so signing in has to come before the client calls. The
 * cases cover class membership, cancelled plans, the edges of a date range and the hiding of
 * reasons from a club.
 */
import { expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildGuardians, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { listCalendarEvents } from '#shell/calendar/calendar-client.ts';
import { listAttendanceLeavePlans } from '../../client/leave-plans.ts';
import { leavePlans } from '../tables.ts';
import { readLeavePlans } from './leave-plans.ts';

const service = runTestService();

test('a class reads the leave of those who are in it now', async () => {
  const { db } = service;
  const homeroom = await buildTeacher(db);
  const [classId, otherId] = [
    await buildClass(db, homeroom.accountId, homeroom),
    await buildClass(db, homeroom.accountId, homeroom, { name: '初二4班' }),
  ];
  const studentId = await buildStudent(db, homeroom.accountId, classId, { fullName: '孙逸' });
  const otherStudentId = await buildStudent(db, homeroom.accountId, otherId);
  const plan = { studentId, setByUserId: homeroom.userId, startDate: '2026-09-01', endDate: '2026-09-03' };
  // The cancelled plan starts a day after the active one, which makes the expected order below
  // certain: the latest start comes first.
  await db.insert(leavePlans).values([
    { ...plan, reason: '发烧' },
    { ...plan, startDate: '2026-09-02', status: 'CANCELED' },
    { ...plan, studentId: otherStudentId },
  ]);

  signInAs(service, homeroom);
  // Two of the three plans are missing here: one is cancelled, the other belongs to a student of
  // the other class.
  expect(await listAttendanceLeavePlans(classId)).toEqual([
    expect.objectContaining({ ...plan, reason: '发烧', status: 'ACTIVE' }),
  ]);
  const all = await listAttendanceLeavePlans(classId, { studentId, includeCanceled: true });
  expect(all.map(({ status }) => status)).toEqual(['CANCELED', 'ACTIVE']);

  // Both ends of a range count. The plan ends on 2026-09-03, so a range from that day finds it and
  // one from 2026-09-04 does not.
  const touching = (from: string, to: string) => readLeavePlans(db, { classIds: [classId], from, to });
  expect(await touching('2026-09-03', '2026-09-30')).toMatchObject([{ studentName: '孙逸' }]);
  expect(await touching('2026-09-04', '2026-09-30')).toEqual([]);

  // This teacher has both classes, so the calendar shows both students, while the cancelled plan
  // stays out.
  const { sources } = await listCalendarEvents('2026-09-02', '2026-09-02');
  const titles = sources.find(({ source }) => source === 'LEAVE')?.events.map(({ title }) => title);
  // Both plans start on the same day, so the titles are sorted before they are compared. The
  // second plan has no reason, and its title therefore has no separator.
  expect(titles?.sort()).toEqual(['孙逸请假 · 发烧', '陈思远请假']);
});

test('a parent enters leave and takes it back', async () => {
  const { db } = service;
  const homeroom = await buildTeacher(db);
  const classId = await buildClass(db, homeroom.accountId, homeroom);
  const studentId = await buildStudent(db, homeroom.accountId, classId);
  const { linkId } = await buildGuardians(db, homeroom.accountId, studentId, homeroom);
  signInAs(service, homeroom);
  // Gives back only the HTTP status, so that a refused entry can be checked as a value.
  const post = async (path: string, body: unknown) => {
    const headers = { 'Content-Type': 'application/json' };
    return (await fetch(`/dev/guardian/leave${path}`, { method: 'POST', headers, body: JSON.stringify(body) })).status;
  };
  // The last day is before the first, which is refused with 400; the next post moves it to the
  // first day, and one day of leave is accepted.
  const days = { linkId, startDate: '2026-09-02', endDate: '2026-09-01', reason: '发烧' };
  expect(await post('', days)).toBe(400);
  expect(await post('', { ...days, endDate: '2026-09-02' })).toBe(200);
  const [plan] = await listAttendanceLeavePlans(classId);
  expect(plan).toMatchObject({ studentId, reason: '发烧', startDate: '2026-09-02' });
  expect(await post(`/${plan?.id}/cancel`, {})).toBe(200);
  expect(await listAttendanceLeavePlans(classId)).toEqual([]);
});

test('a club learns the days, and the reason stays with the class that keeps the file', async () => {
  const { db } = service;
  const homeroom = await buildTeacher(db);
  const leader = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [homeroom, leader] });
  const classId = await buildClass(db, accountId, homeroom);
  const clubId = await buildClass(db, accountId, leader, { name: '棋社', type: 'CLUB' });
  const studentId = await buildStudent(db, accountId, classId, { fullName: '孙逸' });
  // The student now belongs to two classes at once, so the same plan can be read through either of
  // them.
  await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });
  const days = { startDate: '2026-09-01', endDate: '2026-09-01' };
  await db.insert(leavePlans).values({ ...days, studentId, setByUserId: homeroom.userId, reason: '牙齿矫正复诊' });
  // Signs in first and then reads both ways, so the list and the calendar are judged for the same
  // teacher.
  const seenBy = async (teacher: BuiltTeacher, id: string) => {
    signInAs(service, teacher, accountId);
    const { sources } = await listCalendarEvents(days.startDate, days.endDate);
    const titles = sources.find(({ source }) => source === 'LEAVE')?.events.map(({ title }) => title);
    return [(await listAttendanceLeavePlans(id)).map(({ reason }) => reason), titles];
  };
  expect(await seenBy(homeroom, classId)).toEqual([['牙齿矫正复诊'], ['孙逸请假 · 牙齿矫正复诊']]);
  // The club's teacher gets an empty string as the reason, not a missing plan, and the calendar
  // title shrinks to the name.
  expect(await seenBy(leader, clubId)).toEqual([[''], ['孙逸请假']]);
});
