/*
 * Reads and changes how many hours a console session may last. A change also reaches the sessions
 * that are already running, so a stricter limit doesn't wait for the next verification.
 */
import { sql } from 'drizzle-orm';
import { boolean, integer, pgTable } from 'drizzle-orm/pg-core';
import { consoleSessions, isRunning } from '#core/service/console-sessions.ts';
import type { Db } from '#service/database/db.ts';
import type { ConsoleSecurityPolicy, SessionHours } from '../../contract/management.ts';

const consolePolicy = pgTable('console_policy', {
  isOnly: boolean('is_only').primaryKey(),
  sessionHours: integer('session_hours').$type<SessionHours>().notNull(),
});

export async function readPolicy(db: Db): Promise<ConsoleSecurityPolicy> {
  const [policy] = await db.select({ sessionHours: consolePolicy.sessionHours }).from(consolePolicy);
  // Without a stored row, the limit is 8 hours.
  return policy ?? { sessionHours: 8 };
}

/** Whoever is inside stays for at most the new time from now on; a longer one counts from the next verification. */
export async function changePolicy(db: Db, { sessionHours }: ConsoleSecurityPolicy) {
  await db.update(consolePolicy).set({ sessionHours });
  // The database's clock counts here. With 2 hours set at 10:00, a session due to end at 15:00 now
  // ends at 12:00, and one due at 11:00 keeps its time, since `least` takes the earlier.
  const latest = sql`now() + ${sessionHours} * interval '1 hour'`;
  await db
    .update(consoleSessions)
    .set({ expiresAt: sql`least(${consoleSessions.expiresAt}, ${latest})` })
    .where(isRunning);
}
