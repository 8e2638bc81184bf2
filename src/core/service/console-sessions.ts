/*
 * Keeps sign-ins to the operators' console in a table of their own, each tied to the user's
 * ordinary sign-in. Opening one stores what hashOf makes of a new token and answers the token
 * itself, which setConsoleCookie puts in the browser. Finding one goes the other way: it hashes
 * the cookie's token and looks for a running row of the same user and sign-in. Ending only stamps
 * endedAt, so the row stays.
 */
import { and, eq, gt, isNull, sql } from 'drizzle-orm';
import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { id, instant, now } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { hashOf, newToken } from '#service/grants.ts';
import type { SessionContext } from '#service/request-context.ts';
import { consoleMembers } from './tables.ts';

/** Each belongs to one browser and one sign-in, so a stolen cookie of the workbench doesn't open the console. */
export const consoleSessions = pgTable('console_sessions', {
  id: id(),
  tokenHash: text('token_hash').notNull(),
  userId: integer('user_id').notNull(),
  signInId: uuid('sign_in_id').notNull(),
  createdAt: now('created_at'),
  expiresAt: instant('expires_at').notNull(),
  endedAt: instant('ended_at'),
});

const COOKIE = 'kelan_console';
const PATH = '/api/kelvo/v1/platform';

export async function openConsoleSession(db: Db, { user, sessionId }: SessionContext, hours: number) {
  const token = newToken();
  const expiresAt = new Date(Date.now() + hours * 3_600_000);
  const row = { tokenHash: hashOf(token), userId: user.id, signInId: sessionId, expiresAt };
  return { id: await insertRow(db, consoleSessions, row), token, expiresAt };
}

export const consoleCookie = (token: string) => `${COOKIE}=${token}`;

export function setConsoleCookie(request: FastifyRequest, reply: FastifyReply, token: string, expires: Date) {
  // Browsers generally drop a Secure cookie that arrives over plain http, so the flag follows the
  // request's protocol.
  const secure = request.protocol === 'https';
  reply.setCookie(COOKIE, token, { path: PATH, httpOnly: true, sameSite: 'strict', secure, expires });
}

/**
 * Built once at load but never stale: the database works out now() for each query.
 */
export const isRunning = and(isNull(consoleSessions.endedAt), gt(consoleSessions.expiresAt, sql`now()`));

/** The running one of this browser, with the role that its operator has now. */
export async function findConsoleSession(
  db: Db,
  request: FastifyRequest,
  { user, sessionId }: Pick<SessionContext, 'user' | 'sessionId'>,
) {
  const token = request.cookies[COOKIE];
  if (!token) return null;
  // The inner join asks for an active console member too, so disabling an operator shuts out her
  // running sessions at the next request.
  const [session] = await db
    .select({ id: consoleSessions.id, expiresAt: consoleSessions.expiresAt, role: consoleMembers.role })
    .from(consoleSessions)
    .innerJoin(consoleMembers, eq(consoleMembers.userId, consoleSessions.userId))
    .where(
      and(
        eq(consoleSessions.tokenHash, hashOf(token)),
        eq(consoleSessions.userId, user.id),
        eq(consoleSessions.signInId, sessionId),
        eq(consoleMembers.status, 'active'),
        isRunning,
      ),
    );
  return session ?? null;
}

/**
 * Ends them in all browsers of the user; rows already ended keep their first endedAt.
 */
export const endConsoleSessions = (db: Db, userId: number) =>
  db
    .update(consoleSessions)
    .set({ endedAt: new Date() })
    .where(and(eq(consoleSessions.userId, userId), isNull(consoleSessions.endedAt)));
