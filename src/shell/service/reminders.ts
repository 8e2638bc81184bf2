import { and, asc, desc, eq, inArray, isNotNull, sql } from 'drizzle-orm';
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { inAccountOfClass } from '#roster/service/class-account.ts';
import { concernedBy } from '#roster/service/in-charge.ts';
import { demandInClass } from '#roster/service/in-class.ts';
import { namesInClasses } from '#roster/service/students.ts';
import { students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { sendFile } from '#service/send-file.ts';
import { fileObjects } from '#service/tables.ts';
import type { ReminderStatus } from '../notifications/reminders/reminder.ts';
import { notify } from './notifications.ts';
import { recipients, reminders } from './reminder-tables.ts';

const HOUR_MS = 3_600_000;
const MOST_LISTED = 200;

const draft = z.object({
  studentIds: z.array(z.uuid()).check(z.minLength(1), z.maxLength(200)),
  content: trimmedText(500),
  expiresHours: z.int().check(z.minimum(1), z.maximum(168)),
  scheduledAt: z.nullable(z.iso.datetime({ offset: true })),
});

type ReminderRow = typeof reminders.$inferSelect;

function statusOf({ retiredAt, scheduledAt, expiresAt }: ReminderRow): ReminderStatus {
  const now = new Date();
  if (retiredAt) return 'RETIRED';
  if (expiresAt <= now) return 'EXPIRED';
  return scheduledAt && scheduledAt > now ? 'SCHEDULED' : 'ACTIVE';
}

/** A notice is opened in whatever account and role the page works. */
async function demandReminders(db: Db, ctx: AccountContext, classId: string) {
  await demand(db, await inAccountOfClass(db, ctx, classId), 'STUDENT_REMIND', { classId });
}

/** Of one class. The whole room reads whom they are for. */
async function withRecipients(db: Db, rows: ReminderRow[]) {
  const [first] = rows;
  if (!first) return [];
  const names = await namesInClasses(db, [first.classId], 'LAST_DIGITS');
  const answers = await db
    .select({
      reminderId: recipients.reminderId,
      studentId: recipients.studentId,
      studentName: students.fullName,
      receivedAt: recipients.receivedAt,
      replyText: recipients.replyText,
      repliedAt: recipients.repliedAt,
      voiceRepliedAt: recipients.voiceRepliedAt,
    })
    .from(recipients)
    .innerJoin(students, eq(students.id, recipients.studentId))
    .where(
      inArray(
        recipients.reminderId,
        rows.map(({ id }) => id),
      ),
    )
    .orderBy(asc(recipients.position));
  return rows.map((row) => ({
    id: row.id,
    classGroupId: row.classId,
    content: row.content,
    status: statusOf(row),
    recipients: answers
      .filter(({ reminderId }) => reminderId === row.id)
      .map(({ reminderId: _, ...recipient }) => ({
        ...recipient,
        studentName: names.get(recipient.studentId) ?? recipient.studentName,
      })),
    expiresAt: row.expiresAt,
    scheduledAt: row.scheduledAt,
    createdAt: row.createdAt,
    version: row.version,
  }));
}

/** Newest first. What is over comes only when asked for. */
export async function listReminders(db: Db, classId: string, includeInactive: boolean) {
  const isOpen = sql`${reminders.retiredAt} is null and ${reminders.expiresAt} > now()`;
  const rows = await db
    .select()
    .from(reminders)
    .where(and(eq(reminders.classId, classId), includeInactive ? undefined : isOpen))
    .orderBy(desc(reminders.createdAt), reminders.id)
    .limit(MOST_LISTED);
  return withRecipients(db, rows);
}

export async function createReminder(db: Db, userId: number, classId: string, sent: z.output<typeof draft>) {
  const studentIds = [...new Set(sent.studentIds)];
  await demandInClass(db, classId, studentIds);

  const scheduledAt = sent.scheduledAt ? new Date(sent.scheduledAt) : null;
  const shownFrom = Math.max(Date.now(), scheduledAt?.getTime() ?? 0);
  const expiresAt = new Date(shownFrom + sent.expiresHours * HOUR_MS);
  const { content } = sent;
  const rows = await db
    .insert(reminders)
    .values({ classId, createdBy: userId, content, scheduledAt, expiresAt })
    .returning();
  const reminderId = rows[0]?.id as string;
  await db.insert(recipients).values(studentIds.map((studentId, position) => ({ reminderId, studentId, position })));
  return (await withRecipients(db, rows))[0];
}

async function findReminder(db: Db, id: string): Promise<ReminderRow> {
  const [row] = await db.select().from(reminders).where(eq(reminders.id, id));
  return row ?? notFound('这条个人提醒');
}

async function retireReminder(db: Db, id: string) {
  const change = { retiredAt: sql`coalesce(${reminders.retiredAt}, now())`, version: sql`${reminders.version} + 1` };
  const rows = await db.update(reminders).set(change).where(eq(reminders.id, id)).returning();
  return (await withRecipients(db, rows))[0];
}

/** What the student has said; without one, the first who has spoken. */
async function voiceOf(db: Db, reminderId: string, studentId?: string): Promise<string> {
  const [spoken] = await db
    .select({ voiceId: recipients.voiceId })
    .from(recipients)
    .where(
      and(
        eq(recipients.reminderId, reminderId),
        isNotNull(recipients.voiceId),
        studentId ? eq(recipients.studentId, studentId) : undefined,
      ),
    )
    .orderBy(asc(recipients.position))
    .limit(1);
  return spoken?.voiceId ?? fail(404, 'NOT_FOUND', '这条提醒没有语音回复，或语音已过期');
}

type ReminderAnswer = { received: true } | { text: string } | { voiceId: string };

/** What a student says to a reminder that the display shows, with a notice to the teacher who sent it. */
export async function answerReminder(db: Db, reminderId: string, studentId: string, answer: ReminderAnswer) {
  const reminder = await findReminder(db, reminderId);
  if (statusOf(reminder) !== 'ACTIVE') conflict('这条提醒已不再展示');
  const now = new Date();
  const reply =
    'text' in answer
      ? { replyText: answer.text, repliedAt: now }
      : 'voiceId' in answer
        ? { voiceId: answer.voiceId, voiceRepliedAt: now }
        : {};
  const isMeant = and(eq(recipients.reminderId, reminderId), eq(recipients.studentId, studentId));
  const [before] = await db.select({ voiceId: recipients.voiceId }).from(recipients).where(isMeant).for('update');
  if (!before) return fail(404, 'NOT_FOUND', '这条提醒不是给这名学生的');
  await db
    .update(recipients)
    .set({ receivedAt: sql`coalesce(${recipients.receivedAt}, now())`, ...reply })
    .where(isMeant);
  if ('voiceId' in answer && before.voiceId) await db.delete(fileObjects).where(eq(fileObjects.id, before.voiceId));

  const name = (await namesInClasses(db, [reminder.classId], 'LAST_DIGITS')).get(studentId) ?? '学生';
  const done = 'text' in answer ? '文字回复了' : 'voiceId' in answer ? '语音回复了' : '已收到';
  await notify(db, await concernedBy(db, reminder.classId, reminder.createdBy), {
    kind: 'display_reminder',
    type: '系统',
    title: `${name}${done}大屏提醒`,
    content: 'text' in answer ? `${reminder.content}\n回复：${answer.text}` : reminder.content,
    payload: { classGroupId: reminder.classId, reminderId, studentId },
    of: { classId: reminder.classId },
    occasion: 'received' in answer ? `reminder-received:${reminderId}:${studentId}` : undefined,
  });
}

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const ofReminder = { ...account, params: z.object({ reminderId: z.uuid() }) };
const listQuery = z.object({ includeInactive: z.optional(z.string()) });
const voiceQuery = z.object({ studentId: z.optional(z.uuid()) });

export function reminderEndpoints(api: Api) {
  const list = `${DAILY_WORK}/classes/:classId/personal-reminders`;
  api.get(list, { ...ofClass, query: listQuery }, async ({ db, ctx, params: { classId }, query }) => {
    await demandReminders(db, ctx, classId);
    return listReminders(db, classId, query.includeInactive === 'true');
  });
  api.post(list, { ...ofClass, body: draft }, async ({ db, ctx, params: { classId }, body }) => {
    await demandReminders(db, ctx, classId);
    return createReminder(db, ctx.user.id, classId, body);
  });

  const reminder = `${DAILY_WORK}/personal-reminders/:reminderId`;
  api.post(`${reminder}/retire`, ofReminder, async ({ db, ctx, params: { reminderId } }) => {
    await demandReminders(db, ctx, (await findReminder(db, reminderId)).classId);
    return retireReminder(db, reminderId);
  });
  api.get(`${reminder}/voice`, { ...ofReminder, query: voiceQuery, raw: true }, async (call) => {
    const { db, ctx, params, query, reply } = call;
    await demandReminders(db, ctx, (await findReminder(db, params.reminderId)).classId);
    return sendFile(db, reply, await voiceOf(db, params.reminderId, query.studentId));
  });
}
