/*
 * Starts and completes the quiet sessions of a class. The wood is worked out at the start and
 * stored with the session, so completing only turns the status and reads the row back. Both return
 * the same four columns.
 */
import { and, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import type { HushGroveSession } from '../../contract/class-pets.ts';
import { hushSessions } from '../tables.ts';

/**
 * Only full steps count: 10 minutes give 2 wood, 14 also give 2, and 4 give none.
 */
const MINUTES_OF_A_WOOD = 5;

const shown = {
  id: hushSessions.id,
  status: hushSessions.status,
  woodReward: hushSessions.woodReward,
  version: hushSessions.version,
};

/** The class is quiet for a while, and gets wood for its island when the time is over. */
export async function startSession(db: Db, { user }: AccountContext, classId: string, durationMinutes: number) {
  const woodReward = Math.floor(durationMinutes / MINUTES_OF_A_WOOD);
  const session = { classId, durationMinutes, woodReward, startedBy: user.id };
  const [started] = await db.insert(hushSessions).values(session).returning(shown);
  return started satisfies HushGroveSession | undefined;
}

/** Pays once: who asks again is told the same. */
export async function completeSession(db: Db, ctx: AccountContext, sessionId: string) {
  const [session] = await db.select().from(hushSessions).where(eq(hushSessions.id, sessionId));
  if (!session) return notFound('无声树海');
  // The session row supplies the class for which the right is demanded, so it has to be read
  // before.
  await demand(db, ctx, 'POINTS_RECORD', session);
  // Only a running session matches, so a repeated call leaves completedAt and version as they
  // were.
  await db
    .update(hushSessions)
    .set({ status: 'COMPLETED', completedAt: new Date(), version: sql`${hushSessions.version} + 1` })
    .where(and(eq(hushSessions.id, sessionId), eq(hushSessions.status, 'RUNNING')));
  // Read again instead of taken from the update, which returns no row on a repeated call.
  const [completed] = await db.select(shown).from(hushSessions).where(eq(hushSessions.id, sessionId));
  return completed satisfies HushGroveSession | undefined;
}
