/*
 * Lets a teacher pass files and short texts between devices for a limited time, within a limit on
 * space and one on monthly traffic. An upload is first counted against the month, then checked,
 * stored, and answered with its listing entry and the new quota. Files and messages run out by
 * their expiry: the listing hides them at once and the purge removes them later, except for files
 * that something still refers to. Each query is bound to the user who asks, and somebody else's
 * file can be read only if the callback given to the endpoints allows it.
 */
import { and, desc, eq, gt, inArray, lt, not, type SQL, sql } from 'drizzle-orm';
import { bigint, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import * as z from 'zod/mini';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { conflict, fail } from '#service/fail.ts';
import { deleteFile } from '#service/files.ts';
import { FileBody, keepFile, type ReceivedFile } from '#service/receive-file.ts';
import type { SessionContext } from '#service/request-context.ts';
import { sendFile } from '#service/send-file.ts';
import { fileObjects } from '#service/tables.ts';
import {
  type CoursewareQuota,
  type CoursewareUse,
  coursewareFileMaxBytes,
  coursewareMessageMaxLength,
  coursewareRetentionDays,
} from '../personal/courseware/courseware.ts';
import { files, isAlive, isAnnounced, isAttached, isReferredTo, type Owner, own } from './courseware-files.ts';

/**
 * One row for each user, holding the count of one month. It is overwritten when a new month
 * begins, so the number means nothing without its month.
 */
const spaces = pgTable('courseware_spaces', {
  userId: integer('user_id').primaryKey(),
  month: text('month').notNull(),
  uploadedBytes: bigint('uploaded_bytes', { mode: 'number' }).notNull(),
});

const messages = pgTable('courseware_messages', {
  id: uuid('id').primaryKey().defaultRandom(),
  userId: integer('user_id').notNull(),
  content: text('content').notNull(),
  createdAt: instant('created_at').notNull().defaultNow(),
  expiresAt: instant('expires_at').notNull(),
});

const HOUR_MS = 3_600_000;
const GIB = 1024 ** 3;
/**
 * The default limits; the endpoints accept others of the same shape, which is how smaller ones can
 * be used.
 */
const limits = { fileBytes: coursewareFileMaxBytes, spaceBytes: GIB, monthlyBytes: 10 * GIB };
type CoursewareLimits = typeof limits;

/**
 * Counted from now, so a renewal replaces the time left and doesn't add to it.
 */
const nextExpiry = () => new Date(Date.now() + coursewareRetentionDays * 24 * HOUR_MS);

async function listFiles(db: Db, ctx: Owner, id?: string) {
  const rows = await db
    .select({
      id: files.id,
      name: fileObjects.name,
      mimeType: files.mimeType,
      size: fileObjects.size,
      createdAt: fileObjects.createdAt,
      expiresAt: files.expiresAt,
      keptFor: sql<CoursewareUse | null>`case when ${isAttached(sql`true`)} then 'TODO' else ${files.keptFor} end`,
    })
    .from(files)
    .innerJoin(fileObjects, eq(fileObjects.id, files.id))
    .where(id ? own(ctx, id) : and(eq(files.userId, ctx.user.id), isAlive))
    .orderBy(desc(fileObjects.createdAt), files.id);
  // A file past its time is still needed: it will be there for another while.
  return rows.map((file) => (file.expiresAt > new Date() ? file : { ...file, expiresAt: nextExpiry() }));
}

/**
 * Messages past their time vanish from the list at once, even while the purge has yet to delete
 * them.
 */
function listMessages(db: Db, userId: number) {
  return db
    .select({
      id: messages.id,
      content: messages.content,
      createdAt: messages.createdAt,
      expiresAt: messages.expiresAt,
    })
    .from(messages)
    .where(and(eq(messages.userId, userId), gt(messages.expiresAt, sql`now()`)))
    .orderBy(desc(messages.createdAt), messages.id);
}

/**
 * The month in Shanghai, as "2026-09" from "2026-09-02". The traffic limit therefore starts anew
 * at midnight there, whatever the server's own zone.
 */
const thisMonth = () => shanghaiToday().slice(0, 7);

async function quotaOf(db: Db, userId: number, { spaceBytes, monthlyBytes }: CoursewareLimits) {
  // PostgreSQL's sum comes back as text and would be null without files; hence the coalesce here
  // and the Number below.
  const [used] = await db
    .select({ bytes: sql<string>`coalesce(sum(${fileObjects.size}), 0)` })
    .from(files)
    .innerJoin(fileObjects, eq(fileObjects.id, files.id))
    .where(and(eq(files.userId, userId), isAlive));
  // A row left from an earlier month doesn't match and counts as zero, so nothing has to reset it
  // when the month changes.
  const [space] = await db
    .select()
    .from(spaces)
    .where(and(eq(spaces.userId, userId), eq(spaces.month, thisMonth())));
  const usedBytes = Number(used?.bytes);
  const uploadUsedBytes = space?.uploadedBytes ?? 0;
  // The tighter limit decides: with 3000 of space and 6000 a month, 1900 bytes stored and uploaded
  // leave min(1100, 4100) = 1100. It never goes below zero.
  const remainingBytes = Math.max(0, Math.min(spaceBytes - usedBytes, monthlyBytes - uploadUsedBytes));
  return {
    usedBytes,
    quotaBytes: spaceBytes,
    uploadUsedBytes,
    uploadQuotaBytes: monthlyBytes,
    remainingBytes,
  } satisfies CoursewareQuota;
}

/** Uploads of one user wait for each other here, so that two of them never share the last free bytes. */
async function countUpload(db: Db, userId: number, bytes: number) {
  // Read once, so that the month written and the month compared are the same even at midnight.
  const month = thisMonth();
  // The upsert locks the user's row until its transaction ends, which is what makes a second
  // upload wait. A stored 5000 of this month and 600 new bytes give 5600; a stored 5000 of an
  // earlier month gives 600.
  await db
    .insert(spaces)
    .values({ userId, month, uploadedBytes: bytes })
    .onConflictDoUpdate({
      target: spaces.userId,
      set: {
        month,
        uploadedBytes: sql`case when ${spaces.month} = ${month} then ${spaces.uploadedBytes} else 0 end + ${bytes}`,
      },
    });
}

async function storeFile(db: Db, ctx: SessionContext, file: ReceivedFile, use: unknown, most: CoursewareLimits) {
  const userId = ctx.user.id;
  // Must come before the quota is read: without the lock taken here, two uploads could both see
  // the same free bytes.
  await countUpload(db, userId, file.size);
  const { usedBytes, uploadUsedBytes } = await quotaOf(db, userId, most);
  // The file isn't stored yet, so its size is added for the space. The month's count already
  // includes it, so the next check adds nothing. Reaching either limit exactly is allowed.
  if (usedBytes + file.size > most.spaceBytes) fail(409, 'STORAGE_FULL', '课件传递空间不足，请先删除不需要的文件');
  if (uploadUsedBytes > most.monthlyBytes) fail(409, 'UPLOAD_QUOTA_EXCEEDED', '本月的上传流量已用完，下月初恢复');

  file.name ||= '未命名文件';
  // Replaces the account of the context: the file goes to the account that the session is confined
  // to, or to none.
  const account = ctx.confinedTo ? { id: ctx.confinedTo } : undefined;
  // Comes first because the row in files takes over the id of the kept object.
  const id = await keepFile(db, { ...ctx, account }, file, { kind: 'COURSEWARE' });
  // Pages opened before an update send 1 for either use.
  const keptFor = use === 'TODO' ? 'TODO' : use ? 'NOTE' : null;
  await db.insert(files).values({ id, userId, mimeType: file.sentType, keptFor, expiresAt: nextExpiry() });
  // Read back through the listing so that the answer has the same form as a listed file. The quota
  // is read again because the earlier one lacks this file.
  const [stored] = await listFiles(db, ctx, id);
  return { file: stored, quota: await quotaOf(db, userId, most) };
}

/** Deletes files whose time ended at least an hour ago: nobody is renewing one of these right now. */
export async function purgeCourseware(db: Db) {
  const over = sql`now() - interval '1 hour'`;
  // Not awaited, so it becomes a subquery of the delete below, and choosing and deleting are one
  // statement.
  const expired = db
    .select({ id: files.id })
    .from(files)
    .where(and(lt(files.expiresAt, over), not(isReferredTo)));
  await db.delete(fileObjects).where(inArray(fileObjects.id, expired));
  await db.delete(messages).where(lt(messages.expiresAt, over));
}

const COURSEWARE = '/api/kelvo/v1/courseware';
/** What travels between a teacher's own devices is hers; what she puts up for a todo or the class's display is the school's, too. */
const person = { access: 'person' } as const;
const session = { access: 'session' } as const;
/**
 * A malformed id is refused here, before any query compares it with a uuid column.
 */
const ofId = { params: z.object({ id: z.uuid() }) };
const one = { ...session, ...ofId };
const size = z.object({ size: z.int().check(z.minimum(0)) });
const message = z.object({ content: z.string().check(z.minLength(1), z.maxLength(coursewareMessageMaxLength)) });
const contentQuery = z.object({ download: z.optional(z.string()) });

/**
 * Also the answer for a file of somebody else, so that it can't be told from a missing one.
 */
const fileIsGone = () => fail(404, 'NOT_FOUND', '文件不存在，可能已过期');

/** Whether somebody else's file is shown to this user, as the picture of an announcement is. */
export type IsShownTo = (db: Db, ctx: SessionContext, fileId: string) => Promise<boolean>;

export function coursewareEndpoints(api: Api, isShownTo: IsShownTo, most = limits) {
  api.get(COURSEWARE, person, async ({ db, ctx }) => ({
    files: await listFiles(db, ctx),
    messages: await listMessages(db, ctx.user.id),
    quota: await quotaOf(db, ctx.user.id, most),
  }));

  // Only a forecast: it reserves nothing, and the upload is checked again. With 500 bytes left, a
  // file of 600 is not allowed; with 2000 left and 1000 per file, one of 900 is.
  api.post(`${COURSEWARE}/uploads/preflight`, { ...session, body: size }, async ({ db, ctx, body }) => {
    const quota = await quotaOf(db, ctx.user.id, most);
    return { allowed: body.size <= Math.min(quota.remainingBytes, most.fileBytes), quota };
  });
  api.post(`${COURSEWARE}/uploads`, { ...session, body: new FileBody(most.fileBytes) }, ({ db, ctx, body, request }) =>
    storeFile(db, ctx, body, request.headers['x-file-keep'], most),
  );

  const file = `${COURSEWARE}/files/:id`;
  api.get(`${file}/content`, { ...one, query: contentQuery, raw: true }, async ({ db, ctx, params, query, reply }) => {
    // The callback is asked only about files that aren't the user's own.
    const isOwn = (await db.$count(files, own(ctx, params.id))) > 0;
    if (!isOwn && !(await isShownTo(db, ctx, params.id))) fileIsGone();
    return sendFile(db, reply, params.id, { download: query.download === '1' });
  });
  // Without a change the stored use stays as it is; release passes null to clear it. An update
  // that touches no row means that the file isn't there for this owner.
  async function renew(db: Db, owner: Owner, id: string, change?: { keptFor: null }) {
    const renewal = { ...change, expiresAt: nextExpiry() };
    const renewed = await db.update(files).set(renewal).where(own(owner, id)).returning({ id: files.id });
    if (renewed.length === 0) fileIsGone();
  }
  api.post(`${file}/renew`, one, ({ db, ctx, params }) => renew(db, ctx, params.id));
  // Releasing deletes nothing: the file gets one more full term and then expires like any other.
  api.post(`${file}/release`, one, ({ db, ctx, params }) => renew(db, ctx, params.id, { keptFor: null }));
  // The reasons against deleting are checked first, each together with ownership. For somebody
  // else's file they all count zero, so the caller gets the 404 and doesn't learn what the file is
  // used for.
  api.delete(file, { ...one, evenIfDiskIsFull: true }, async (call) => {
    const { db, ctx, params } = call;
    const isOwn = own(ctx, params.id);
    const isOwnAnd = async (use: SQL) => (await db.$count(files, and(isOwn, use))) > 0;
    if (await isOwnAnd(isAttached(sql`not task.completed`))) conflict('这个文件是待办的附件，请先在待办中移除');
    if (await isOwnAnd(eq(files.keptFor, 'NOTE'))) conflict('这个文件是观察日志的附件，请先在观察日志中删除那条记录');
    if (await isOwnAnd(isAnnounced)) conflict('这张图片正在班级公告中展示，请先撤回通知');
    if ((await db.$count(files, isOwn)) === 0) fileIsGone();
    await deleteFile(call, params.id);
  });

  api.post(`${COURSEWARE}/messages`, { ...person, body: message }, async ({ db, ctx, body }) => {
    const sent = { userId: ctx.user.id, content: body.content, expiresAt: nextExpiry() };
    // The owner's id is taken out of the answer. An insert of one row returns one row, which the
    // cast tells the type checker.
    const [{ userId: _, ...stored }] = (await db.insert(messages).values(sent).returning()) as [
      typeof messages.$inferSelect,
    ];
    return stored;
  });
  api.delete(`${COURSEWARE}/messages/:id`, { ...person, ...ofId }, async ({ db, ctx, params }) => {
    // A message of another user matches nothing and gets the same answer as one already deleted.
    const isOwn = and(eq(messages.userId, ctx.user.id), eq(messages.id, params.id));
    const deleted = await db.delete(messages).where(isOwn).returning({ id: messages.id });
    if (deleted.length === 0) fail(404, 'NOT_FOUND', '这条文本已经删除或过期');
  });
}
