import { lt, or } from 'drizzle-orm';
import { forgetAllowances } from '#service/allowances.ts';
import type { Db } from '#service/database/db.ts';
import { codes } from './codes.ts';
import { sessions } from './tables.ts';

const DAY_MS = 86_400_000;

/** Deletes old records of where and when people signed in: they are private, and no longer needed. */
export async function forgetSignIns(db: Db) {
  const monthAgo = new Date(Date.now() - 30 * DAY_MS);
  await db.delete(sessions).where(or(lt(sessions.revokedAt, monthAgo), lt(sessions.expiresAt, monthAgo)));
  await db.delete(codes).where(lt(codes.expiresAt, new Date(Date.now() - DAY_MS)));
  await forgetAllowances(db);
}
