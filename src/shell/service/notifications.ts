import { and, asc, count, desc, eq, inArray, isNull, or, sql } from 'drizzle-orm';
import { integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import * as z from 'zod/mini';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { notFound } from '#service/fail.ts';
import { limitAndOffset } from '#service/paging.ts';
import type { SessionContext } from '#service/request-context.ts';
import { type NoticeKind, notificationTypes } from '../notifications/notification.ts';

const notifications = pgTable('notifications', {
  id: uuid('id').primaryKey().defaultRandom(),
  userId: integer('user_id').notNull(),
  type: text('type', { enum: notificationTypes }).notNull(),
  title: text('title').notNull(),
  content: text('content').notNull(),
  payload: jsonb('payload').$type<Record<string, unknown>>(),
  organizationId: uuid('organization_id'),
  occasion: text('occasion'),
  receivedAt: instant('received_at').notNull().defaultNow(),
  readAt: instant('read_at'),
});

type Notice = Pick<typeof notifications.$inferInsert, 'type' | 'title' | 'content' | 'payload'> & {
  kind: NoticeKind;
  /** Names what the notice tells of: the same user hears of it once. */
  occasion?: string;
  /** Where it comes from: who has signed in through her school reads only what does so from there. */
  of?: { accountId: string } | { classId: string };
};

const schoolOf = (of: NonNullable<Notice['of']>) =>
  'accountId' in of
    ? sql`(select organization_id from accounts where id = ${of.accountId})`
    : sql`(select organization_id from accounts where id = (select account_id from classes where id = ${of.classId}))`;

/** Puts a notice into the inbox of each user, in the transaction of what it tells of. */
export async function notify(db: Db, userIds: number[], { of, kind, payload, ...notice }: Notice) {
  if (userIds.length === 0) return;
  const organizationId = of && schoolOf(of);
  await db
    .insert(notifications)
    .values(userIds.map((userId) => ({ ...notice, payload: { ...payload, kind }, organizationId, userId })))
    .onConflictDoNothing();
}

/** The student or the follow-up that a notice is about, as its payload names it. */
const subject = sql`coalesce(${notifications.payload} ->> 'studentId', ${notifications.payload} ->> 'followupId')`;

/** Deletes the notices about these students or follow-ups. */
export const forgetNotices = (db: Db, subjectIds: string[]) =>
  db.delete(notifications).where(inArray(subject, subjectIds));

/** Replaces the names in the titles of notices about this student or follow-up: they stand behind the colon. */
export const renameNotices = (db: Db, subjectId: string, names: string) =>
  db
    .update(notifications)
    .set({ title: sql`split_part(${notifications.title}, '：', 1) || '：' || ${names}` })
    .where(eq(subject, subjectId));

/** These notices may be read in every session: their subject is public. */
const isOfPublicResource = sql`${notifications.payload} ? 'resourceSlug'`;

const areOwn = ({ user, confinedTo }: SessionContext) =>
  and(
    eq(notifications.userId, user.id),
    confinedTo
      ? or(eq(notifications.organizationId, schoolOf({ accountId: confinedTo })), isOfPublicResource)
      : undefined,
  );

async function listNotifications(db: Db, ctx: SessionContext, page: { limit: number; offset: number }) {
  const rows = await db
    .select()
    .from(notifications)
    .where(areOwn(ctx))
    .orderBy(desc(notifications.receivedAt), asc(notifications.id))
    .limit(page.limit)
    .offset(page.offset);
  const [counted] = await db
    .select({
      total: count(),
      unreadCount: sql<number>`count(*) filter (where ${notifications.readAt} is null)::integer`,
    })
    .from(notifications)
    .where(areOwn(ctx));
  return {
    items: rows.map(({ id, type, title, content, receivedAt, readAt, payload, organizationId }) => ({
      id,
      type,
      title,
      content,
      receivedAt,
      read: readAt !== null,
      ...(payload && { payload }),
      ...(organizationId && { organizationId }),
    })),
    ...counted,
  };
}

const NOTIFICATIONS = '/api/notifications';
/** The newest notice that she has in front of her: what came later stays unread. */
const upToNewest = z.object({ newestId: z.optional(z.uuid()) });

/** The notice and all that the list has below it. */
const isListedFrom = (id: string) => {
  const { receivedAt, id: itsId } = notifications;
  const newest = sql`(select received_at from notifications where id = ${id})`;
  return sql`(${receivedAt} < ${newest} or ${receivedAt} = ${newest} and ${itsId} >= ${id})`;
};
const session = { access: 'session' } as const;

export function notificationEndpoints(api: Api) {
  api.get(NOTIFICATIONS, { ...session, query: limitAndOffset(100) }, ({ db, ctx, query }) =>
    listNotifications(db, ctx, query),
  );
  api.patch(`${NOTIFICATIONS}/:id/read`, { ...session, params: z.object({ id: z.uuid() }) }, async (call) => {
    const { db, ctx, params } = call;
    const [found] = await db
      .update(notifications)
      .set({ readAt: sql`coalesce(${notifications.readAt}, now())` })
      .where(and(areOwn(ctx), eq(notifications.id, params.id)))
      .returning({ id: notifications.id });
    if (!found) notFound('通知');
  });
  api.post(`${NOTIFICATIONS}/read-all`, { ...session, body: upToNewest }, async ({ db, ctx, body }) => {
    await db
      .update(notifications)
      .set({ readAt: new Date() })
      .where(and(areOwn(ctx), isNull(notifications.readAt), body.newestId ? isListedFrom(body.newestId) : undefined));
  });
}
