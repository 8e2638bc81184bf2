import { and, eq } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';

/** Refuses when the directory does not hold her, and keeps her there until the transaction ends. */
export async function holdUser(db: Db, userId: number) {
  const [held] = await db
    .select({ id: users.id })
    .from(users)
    .where(and(eq(users.id, userId), eq(users.kind, 'TEACHER'), eq(users.status, 'ACTIVE')))
    .for('key share');
  if (!held) fail(404, 'NOT_FOUND', '没有找到这位用户，可能已注销');
}
