/*
 * Lists the console sessions that can still be used, and ends one by its id. Listing joins each
 * console session to its member, its sign-in and its user, because all but the last decide whether
 * it is usable. Revoking looks at the console session's row alone.
 */
import { and, desc, eq, gt, isNull, sql } from 'drizzle-orm';
import { consoleSessions, isRunning } from '#core/service/console-sessions.ts';
import { consoleMembers, sessions, users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import type { AdminSessionGrantList } from '../../contract/management.ts';

/** Of members, in a sign-in that still lasts. */
const isUsable = and(
  isRunning,
  eq(consoleMembers.status, 'active'),
  isNull(sessions.revokedAt),
  gt(sessions.expiresAt, sql`now()`),
);

export async function listSessions(
  db: Db,
  { consoleSessionId }: ConsoleContext,
  { limit, offset }: { limit: number; offset: number },
): Promise<AdminSessionGrantList> {
  // Reads every usable row and cuts the page in memory, so that `total` counts them all: of 25
  // rows, offset 20 and limit 10 give 5 with a total of 25. The id settles equal creation times,
  // which keeps the order steady between pages.
  const rows = await db
    .select({
      id: consoleSessions.id,
      userId: consoleSessions.userId,
      displayName: users.displayName,
      createdAt: consoleSessions.createdAt,
      expiresAt: consoleSessions.expiresAt,
    })
    .from(consoleSessions)
    .innerJoin(consoleMembers, eq(consoleMembers.userId, consoleSessions.userId))
    .innerJoin(sessions, eq(sessions.id, consoleSessions.signInId))
    .innerJoin(users, eq(users.id, consoleSessions.userId))
    .where(isUsable)
    .orderBy(desc(consoleSessions.createdAt), consoleSessions.id);
  return {
    sessions: rows.slice(offset, offset + limit).map((row) => ({
      ...row,
      createdAt: row.createdAt.toISOString(),
      expiresAt: row.expiresAt.toISOString(),
      current: row.id === consoleSessionId,
    })),
    total: rows.length,
  };
}

export async function revokeSession(db: Db, id: string) {
  // Ending happens once: an unknown id or a session that has already ended matches no row, so the
  // first end time stays and the caller gets a 404.
  const [ended] = await db
    .update(consoleSessions)
    .set({ endedAt: new Date() })
    .where(and(eq(consoleSessions.id, id), isNull(consoleSessions.endedAt)))
    .returning({ id: consoleSessions.id });
  if (!ended) fail(404, 'NOT_FOUND', '该后台授权已经结束');
}
