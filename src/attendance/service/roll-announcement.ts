import { eq } from 'drizzle-orm';
import { accounts } from '#core/service/tables.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { writeToGroup } from '#service/group-robot.ts';
import { type Job, schedule } from '#service/jobs.ts';
import { notify } from '#shell/service/notifications.ts';
import { readWebhook } from '#shell/service/webhook.ts';
import { rollMessage } from '../model/roll-message.ts';
import { type Roll, readRoll } from './rolls.ts';

const KIND = 'ANNOUNCE_ROLL';

type Announcement = Roll & { userId: number };

/** Tells the group of the teacher who saved the roll, if she wants that. What is saved meanwhile goes along. */
export async function announceRoll(db: Db, userId: number, { classId, date, sessionKey }: Roll) {
  if (!(await readWebhook(db, userId))?.attendanceResultEnabled) return;
  const payload: Announcement = { userId, classId, date, sessionKey };
  await schedule(db, { kind: KIND, key: [KIND, userId, classId, date, sessionKey].join(' '), payload });
}

async function writeRoll(db: Db, { userId, ...roll }: Announcement) {
  const webhook = await readWebhook(db, userId);
  const [called] = await db
    .select({ className: classes.name, account: { timeZone: accounts.timeZone } })
    .from(classes)
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .where(eq(classes.id, roll.classId));
  if (!webhook?.attendanceResultEnabled || !called) return;
  const rows = await readRoll(db, called, roll);
  await writeToGroup(
    db,
    { address: webhook.url, format: webhook.format },
    rollMessage(webhook, { ...roll, ...called, rows }),
  );
}

const tellTeacher = (db: Db, { userId, date }: Announcement) =>
  notify(db, [userId], {
    type: '考勤',
    title: '考勤结果没有发到群里',
    content: `${date} 的考勤已保存，但群机器人没有收下消息。请到“设置 → 通知”检查 Webhook 地址。`,
  });

export const rollAnnouncements: Job = {
  kind: KIND,
  mostTries: 3,
  run: (db, payload) => writeRoll(db, payload as Announcement),
  giveUp: (db, payload) => tellTeacher(db, payload as Announcement),
};
