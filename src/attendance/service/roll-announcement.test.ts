/*
 * Checks that a saved roll reaches the webhook from the teacher's preferences, and what happens
 * when that address refuses it. Saving only leaves a job behind, so each test that sends first
 * stores the preference, then saves the roll and then runs the jobs. Every test starts with a new
 * teacher and class, so preferences and rolls don't mix.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeEach, expect, test, vi } from 'vitest';
import { preferences } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { buildClass, buildStudent, buildStudents } from '#roster/service/testing.ts';
import { runDueJobs } from '#service/jobs.ts';
import { listOutbox } from '#service/outbox.ts';
import { runTestService } from '#service/testing.ts';
import { listNotifications } from '#shell/notifications/notification-client.ts';
import { webhookAttendanceFields } from '#shell/preferences/model/notifications.ts';
import { savePreference } from '#shell/preferences/store.ts';
import { submitAttendanceBatch } from '../client/attendance-session.ts';
import type { MarkableStatus } from '../model/attendance-status.ts';
import { rollAnnouncements } from './roll-announcement.ts';

const service = runTestService();
const TODAY = shanghaiToday();
let teacher: BuiltTeacher;
let classId: string;
let ids: string[];

beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  ids = await buildStudents(service.db, teacher.accountId, classId, ['陈思远', '孙逸', '李希文']);
});

/**
 * The two leave fields are left out, so the message may have no line for them even though the
 * others are there.
 */
const useRobot = (url: string, attendanceResultEnabled = true) =>
  savePreference(teacher.userId, 'personal.notifications.webhook', {
    url,
    format: 'feishu',
    attendanceResultEnabled,
    attendanceFields: webhookAttendanceFields.filter((field) => field !== 'leave' && field !== 'leaveStudents'),
    attendanceCustomText: '今天的考勤',
    updatedAt: new Date().toISOString(),
  });

/**
 * Marks go to students by position, so a short list saves only the first ones. Version 0 stands
 * for a student without a record yet, 1 for one saved once.
 */
const saveRoll = (marks: MarkableStatus[], expectedVersion = 0) =>
  submitAttendanceBatch(
    {
      classId,
      date: TODAY,
      sessionKey: 'morning',
      rows: marks.map((status, index) => ({ studentId: ids[index] ?? '', status, expectedVersion })),
    },
    crypto.randomUUID(),
  );

const runJobs = async () => {
  // Moves all jobs into the past so that they are due at once, which also skips the wait between
  // two attempts.
  await service.db.execute(sql`update jobs set run_at = now() - interval '1 second'`);
  await runDueJobs(service.db, [rollAnnouncements]);
};

test('the group of the teacher reads the roll as it stands, once', async () => {
  const robot = `https://robot.test/hook/${teacher.userId}`;
  // The announcement is switched off for the first roll. The single message expected at the end
  // shows that nothing was sent for it.
  await useRobot(robot, false);
  await saveRoll(['PRESENT', 'PRESENT', 'PRESENT']);
  await runJobs();

  // Joins the class after the first roll; the total in the message must stay at 3.
  const suspended = { fullName: '赵一', studentNo: '4', enrollmentStatus: 'SUSPENDED' } as const;
  await buildStudent(service.db, teacher.accountId, classId, suspended);
  await useRobot(robot);
  await saveRoll(['PRESENT', 'LATE'], 1);
  // The save before left the first student at PRESENT, which doesn't raise the version, so 1 is
  // still right here. Both saves come before the jobs run and must end in one message.
  await saveRoll(['ABSENT'], 1);
  await runJobs();
  const messages = (await listOutbox(service.db)).filter(({ recipient }) => recipient === robot);
  // Tells the state after both saves: the first student absent, the second late, and the third
  // still present from the first roll.
  expect(messages.map(({ text }) => text.split('\n'))).toEqual([
    [
      '今天的考勤',
      `日期：${TODAY}`,
      '场次：初二3班 上午场',
      '总人数：3',
      '正常人数：1',
      '迟到人数：1',
      '缺勤人数：1',
      '迟到学生名单：孙逸',
      '缺勤学生名单：陈思远',
    ],
  ]);
});

test('a robot that refuses is tried three times, then the teacher hears of it', async () => {
  // The refusals are expected, so their errors are kept out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await useRobot('https://robot.test/refuse');
  await saveRoll(['PRESENT', 'PRESENT', 'PRESENT']);
  await runJobs();
  await runJobs();
  // Two failed attempts are not yet reported to the teacher.
  expect((await listNotifications()).items).toEqual([]);
  await runJobs();
  // One run more than the three attempts: there must still be exactly one notification.
  await runJobs();
  expect((await listNotifications()).items.map(({ title }) => title)).toEqual(['考勤结果没有发到群里']);
});

test('the address of the robot is read by its owner and stands readable nowhere', async () => {
  const robot = 'https://robot.test/secret';
  await useRobot(robot);
  // Reads the row past the API, to see what is really stored. The address may not appear there,
  // yet the owner gets it back whole through the API.
  const [stored] = await service.db.select().from(preferences).where(eq(preferences.userId, teacher.userId));
  expect(JSON.stringify(stored)).not.toContain('secret');
  const answer = await fetch('/api/kelvo/v1/preferences?key=personal.notifications.webhook');
  expect((await answer.json()).data.items[0].value.url).toBe(robot);
});
