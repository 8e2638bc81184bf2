/*
 * Lists where a user is signed in and signs out one of those places. Both start from isOpen, so a
 * session beyond the reach of the asking one is neither shown nor ended.
 */
import { and, desc, eq, gt, isNull } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { isWithinReach } from './sessions.ts';
import { sessions } from './tables.ts';

const isOpen = (ctx: SessionContext) =>
  and(isWithinReach(ctx), isNull(sessions.revokedAt), gt(sessions.expiresAt, new Date()));

/**
 * Last seen at 10:00 with 30 minutes of auto-logout, a session ends at 10:30; with null or 0
 * minutes, expiresAt counts.
 */
const endOf = ({ expiresAt, lastSeenAt, autoLogoutMinutes }: typeof sessions.$inferSelect) =>
  autoLogoutMinutes ? new Date(lastSeenAt.getTime() + autoLogoutMinutes * 60_000) : expiresAt;

/** Where the user is signed in, the present device first. */
export async function loginDevices(db: Db, ctx: SessionContext) {
  const rows = await db.select().from(sessions).where(isOpen(ctx)).orderBy(desc(sessions.lastSeenAt));
  // The query knows only expiresAt, so sessions that have idled too long are dropped here. The
  // final sort is stable: behind the present device the latest seen still come first.
  return rows
    .map((session) => ({ session, expiresAt: endOf(session) }))
    .filter(({ expiresAt }) => expiresAt.getTime() > Date.now())
    .map(({ session: { id, deviceName, createdAt }, expiresAt }) => {
      return { id, deviceName, createdAt, expiresAt, current: id === ctx.sessionId };
    })
    .sort((a, b) => Number(b.current) - Number(a.current));
}

export async function signOutDevice(db: Db, ctx: SessionContext, sessionId: string) {
  const [ended] = await db
    .update(sessions)
    .set({ revokedAt: new Date() })
    .where(and(isOpen(ctx), eq(sessions.id, sessionId)))
    .returning({ id: sessions.id });
  return ended ?? fail(404, 'SESSION_NOT_FOUND', '该设备已经退出登录');
}
