import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, bench } from 'vitest';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { createReminder } from '#shell/service/reminders.ts';
import { createAnnouncement, listAnnouncements, listDisplayDevices } from '../../client/announcements-api.ts';
import { buildDisplay, openScreen } from '../testing.ts';

// What teachers wait while two hundred classrooms read their screens: `npm run bench -- display`.
const DISPLAYS = 200;
const EVERY_MS = 3000;

const service = runTestService();
let classId = '';
let isOver = false;
afterAll(() => {
  isOver = true;
  return pause(EVERY_MS);
});

async function openClassrooms() {
  if (classId) return; // asked once for the warm-up and once more for the runs
  const { db } = service;
  const teacher = await buildTeacher(db);
  signInAs(service, teacher);
  for (let made = 0; made < DISPLAYS; made += 1) {
    classId = await buildClass(db, teacher.accountId, teacher, { name: `${made} 班` });
    const studentIds = [await buildStudent(db, teacher.accountId, classId, { studentNo: String(made) })];
    for (const content of ['明天带圆规', '周五大扫除', '图书角整理好了']) {
      await createAnnouncement(classId, { content, marquee: true, priority: 'NORMAL' }, crypto.randomUUID());
    }
    const reminder = { studentIds, content: '去门卫室拿东西', expiresHours: 12, scheduledAt: null };
    await createReminder(db, teacher.userId, classId, reminder);
    const screen = openScreen(service, (await buildDisplay(db, classId, teacher)).credential);
    void readOn(screen, (made / DISPLAYS) * EVERY_MS);
  }
  await pause(EVERY_MS);
}

async function readOn(screen: ReturnType<typeof openScreen>, beginsAfter: number) {
  await pause(beginsAfter);
  while (!isOver) {
    await screen('GET', 'state');
    await pause(EVERY_MS);
  }
}

const measure = (name: string, work: () => Promise<unknown>) =>
  bench(name, async () => void (await work()), { setup: openClassrooms, iterations: 200 });

measure('the announcements of a class', () => listAnnouncements(classId));
measure('its displays', () => listDisplayDevices(classId));
measure('an announcement published', () =>
  createAnnouncement(classId, { content: '明天带圆规', marquee: true, priority: 'NORMAL' }, crypto.randomUUID()),
);
