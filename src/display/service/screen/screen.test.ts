import { eq, sql } from 'drizzle-orm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships, classStaff } from '#roster/service/tables.ts';
import { buildClass, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { fileObjects } from '#service/tables.ts';
import { runTestService } from '#service/testing.ts';
import { listNotifications } from '#shell/notifications/notification-client.ts';
import {
  createDisplayPersonalReminder,
  fetchReminderVoiceReply,
  listDisplayPersonalReminders,
  retireDisplayPersonalReminder,
} from '#shell/notifications/reminders/reminder-client.ts';
import { createAnnouncement, getQuietSchedule, saveQuietSchedule } from '../../client/announcements-api.ts';
import { buildDisplay, openScreen } from '../testing.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentIds: string[];
let screen: ReturnType<typeof openScreen>;
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  classId = await buildClass(db, teacher.accountId, teacher);
  studentIds = [await student('孙逸', 'G330161'), await student('陈思远', 'G330162')];
  await student('周可', 'G330163');
  screen = openScreen(service, (await buildDisplay(db, classId, teacher)).credential);
  signInAs(service, teacher);
});
afterEach(() => vi.unstubAllGlobals());

const student = (fullName: string, studentNo: string) =>
  buildStudent(service.db, teacher.accountId, classId, { fullName, studentNo });
const state = async () => (await screen('GET', 'state')).data;
const remind = async (scheduledAt: string | null = null) => {
  const draft = { studentIds, content: '去门卫室拿东西', expiresHours: 12, scheduledAt };
  return (await createDisplayPersonalReminder(classId, draft, crypto.randomUUID()))?.id ?? '';
};

test('the screen shows announcements and due reminders, and nothing else of the class', async () => {
  const draft = { content: '明天带圆规', marquee: true, priority: 'NORMAL' } as const;
  await createAnnouncement(classId, draft, crypto.randomUUID());
  await remind();
  await remind(new Date(Date.now() + 3_600_000).toISOString());
  await student('孙逸', 'G330171');
  const shown = await state();
  expect(shown).toMatchObject({
    status: 'SHOWN',
    className: '初二3班',
    announcements: [{ content: '明天带圆规' }],
    reminders: [{ content: '去门卫室拿东西', students: [{ name: '孙逸 61', hasReceived: false }, { name: '陈思远' }] }],
  });
  expect(JSON.stringify(shown)).not.toMatch(/周可|G330/);

  await service.db.execute(sql`update classes set status = 'RECYCLED', purge_after = now() where id = ${classId}`);
  expect(await state()).toEqual({ status: 'ASLEEP', pageVersion: shown.pageVersion });
  expect(
    (await screen('POST', `reminders/${shown.reminders[0].id}/students/${studentIds[0]}`, { text: '' })).status,
  ).toBe(401);
});

test('students answer a reminder on the display, and its teacher hears of each answer', async () => {
  const reminderId = await remind();
  const [first = '', second = ''] = studentIds;
  const answer = async (studentId: string, body: object, by = screen) => {
    const path = `reminders/${reminderId}/students/${studentId}${body instanceof Blob ? '/voice' : ''}`;
    return (await by('POST', path, body)).status;
  };

  for (const _ of [1, 2]) await answer(second, { text: '' });
  await answer(first, { text: '马上来' });
  await expect(fetchReminderVoiceReply(reminderId)).rejects.toThrow('没有语音回复');
  expect(await answer(first, new Blob(['<script>']))).toBe(415);
  await answer(first, new Blob(['OggS sound']));

  expect(await listDisplayPersonalReminders(classId)).toMatchObject([
    { status: 'ACTIVE', studentNames: ['孙逸', '陈思远'], receivedCount: 2, replyText: '马上来' },
  ]);
  expect(await (await fetchReminderVoiceReply(reminderId)).text()).toBe('OggS sound');
  await expect(fetchReminderVoiceReply(reminderId, undefined, second)).rejects.toThrow('没有语音回复');
  const { items } = await listNotifications();
  expect(items.map(({ title }) => title)).toEqual([
    '孙逸语音回复了大屏提醒',
    '孙逸文字回复了大屏提醒',
    '陈思远已收到大屏提醒',
  ]);
  expect(items[0]?.payload).toMatchObject({ classGroupId: classId, reminderId, studentId: first });

  const otherClass = await buildClass(service.db, teacher.accountId, teacher, { name: '初二4班' });
  const { credential } = await buildDisplay(service.db, otherClass, teacher);
  expect(await answer(first, { text: '' }, openScreen(service, credential))).toBe(404);

  await retireDisplayPersonalReminder(reminderId);
  expect(await answer(second, { text: '晚了' })).toBe(409);
  expect(await listDisplayPersonalReminders(classId, false)).toEqual([]);
  expect(await listDisplayPersonalReminders(classId)).toMatchObject([{ status: 'RETIRED', version: 2 }]);
});

test('whoever plays with the screen fills neither the disk nor the inbox', async () => {
  const reminderId = await remind();
  const path = `reminders/${reminderId}/students/${studentIds[0]}`;
  const speak = async () => (await screen('POST', `${path}/voice`, new Blob(['OggS sound']))).status;
  const recordings = () => service.db.$count(fileObjects, eq(fileObjects.kind, 'REMINDER_VOICE'));
  const before = await recordings();
  expect([await speak(), await speak()]).toEqual([200, 200]);
  expect(await recordings()).toBe(before + 1);
  await service.db.execute(sql`update allowances set taken = 300 where name like 'replies at display %'`);
  expect(await speak()).toBe(429);
  expect((await screen('POST', path, { text: '马上来' })).status).toBe(429);
  expect((await screen('POST', path, { text: '' })).status).toBe(200);
});

test('the quiet hours are those of the class, by the clocks of its account', async () => {
  const all = [1, 2, 3, 4, 5, 6, 7];
  const always = { enabled: true, weekdays: all, startMinute: 0, endMinute: 1439 };
  const saved = await saveQuietSchedule(classId, always);
  expect(saved).toMatchObject({ ...always, version: 1 });
  expect(await getQuietSchedule(classId)).toEqual(saved);
  const shanghai = new Date(Date.now() + 8 * 3_600_000);
  const minutesLeft = 1439 - shanghai.getUTCHours() * 60 - shanghai.getUTCMinutes();
  if (minutesLeft > 1) expect(Math.abs((await state()).quietMinutesLeft - minutesLeft)).toBeLessThanOrEqual(1);

  const today = shanghai.getUTCDay() || 7;
  await saveQuietSchedule(classId, { ...always, weekdays: all.filter((day) => day !== today) });
  expect((await state()).quietMinutesLeft).toBeNull();
  await expect(saveQuietSchedule(classId, { ...always, weekdays: [] })).rejects.toThrow('请至少选择一个生效星期。');
  await expect(saveQuietSchedule(classId, { ...always, endMinute: 0 })).rejects.toThrow('结束时间需晚于开始时间。');
});

test('who has left the class hears no answer to his reminders, and a child who has left is called no more', async () => {
  const { db } = service;
  const reminderId = await remind();
  const next = await buildTeacher(db);
  await db.update(classStaff).set({ status: 'REMOVED' }).where(eq(classStaff.classId, classId));
  await buildStaff(db, classId, next, 'HOMEROOM', next.accountId);
  const [first, second] = studentIds as [string, string];
  await screen('POST', `reminders/${reminderId}/students/${first}`, { text: '好的' });
  expect((await listNotifications()).items).toEqual([]);
  signInAs(service, next);
  expect((await listNotifications()).items).toMatchObject([{ title: '孙逸文字回复了大屏提醒' }]);

  await db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, second));
  expect((await state()).reminders).toMatchObject([{ students: [{ name: '孙逸' }] }]);
  await db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, first));
  expect((await state()).reminders).toEqual([]);
});
