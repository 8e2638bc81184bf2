import { lt, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { commands, pairings } from './tables.ts';
import { forgetFrames } from './watch/frames.ts';

/** Pictures, codes that nobody approved, and commands once their day is counted; who gave them stands in the audit. */
export async function forgetDisplayTraces(db: Db) {
  await forgetFrames(db);
  await db.delete(pairings).where(lt(pairings.expiresAt, sql`now() - interval '1 hour'`));
  await db.delete(commands).where(lt(commands.givenAt, sql`now() - interval '2 days'`));
}
