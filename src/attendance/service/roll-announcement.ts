/*
 * A saved roll becomes a job, and the job later writes the result to the teacher's group.
 * announceRoll looks at the setting and stores only who saved which roll; writeRoll reads the
 * setting, the class and the marks again when it runs, so the message shows what stands then. If
 * the job is given up, tellTeacher leaves the teacher a notice instead.
 */
import { eq } from 'drizzle-orm';
import { accounts } from '#core/service/tables.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { writeToGroup } from '#service/group-robot.ts';
import { type Job, schedule } from '#service/jobs.ts';
import type { AccountContext } from '#service/request-context.ts';
import { notify } from '#shell/service/notifications.ts';
import { readWebhook } from '#shell/service/webhook.ts';
import { rollMessage } from '../model/roll-message.ts';
import { type Roll, readRoll } from './rolls.ts';

const KIND = 'ANNOUNCE_ROLL';

type Announcement = Roll & { userId: number; confinedTo: string | null; accountId: string };

/**
 * Nests the user's id as readWebhook is given it: userId 7 becomes user: { id: 7 }, and the other
 * two fields pass unchanged.
 */
const ownerOf = ({ userId, ...session }: Omit<Announcement, keyof Roll>) => ({ user: { id: userId }, ...session });

/** Tells the group of the teacher who saved the roll, if she wants that. What is saved meanwhile goes along. */
export async function announceRoll(db: Db, ctx: AccountContext, { classId, date, sessionKey }: Roll) {
  const teacher = { userId: ctx.user.id, confinedTo: ctx.confinedTo, accountId: ctx.account.id };
  if (!(await readWebhook(db, ownerOf(teacher)))?.attendanceResultEnabled) return;
  const payload: Announcement = { ...teacher, classId, date, sessionKey };
  // The key holds the teacher and the roll but no marks, so saving the same roll twice gives the
  // same key, while another teacher's save gives a different one.
  await schedule(db, { kind: KIND, key: [KIND, teacher.userId, classId, date, sessionKey].join(' '), payload });
}

async function writeRoll(db: Db, { userId, confinedTo, accountId, ...roll }: Announcement) {
  const webhook = await readWebhook(db, ownerOf({ userId, confinedTo, accountId }));
  const [called] = await db
    .select({ className: classes.name, account: { timeZone: accounts.timeZone } })
    .from(classes)
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .where(eq(classes.id, roll.classId));
  // The setting or the class may have changed since the job was scheduled. The job then ends
  // without a message and without an error.
  if (!webhook?.attendanceResultEnabled || !called) return;
  const rows = await readRoll(db, called, roll);
  await writeToGroup(
    db,
    { address: webhook.url, format: webhook.format },
    rollMessage(webhook, { ...roll, ...called, rows }),
  );
}

const tellTeacher = (db: Db, { userId, classId, date }: Announcement) =>
  notify(db, [userId], {
    kind: 'roll',
    type: '考勤',
    title: '考勤结果没有发到群里',
    content: `${date} 的考勤已保存，但结果没有发到群里。请到“设置 → 通知”检查 Webhook URL。`,
    of: { classId },
  });

export const rollAnnouncements: Job = {
  kind: KIND,
  mostTries: 3,
  run: (db, payload) => writeRoll(db, payload as Announcement),
  giveUp: (db, payload) => tellTeacher(db, payload as Announcement),
};
