import { hash, verify } from '@node-rs/argon2';
import { eq } from 'drizzle-orm';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { fail } from '#service/fail.ts';
import { endSessions } from './sessions.ts';
import { users } from './tables.ts';
import { countPassword } from './wrong-passwords.ts';

export const NewPassword = z.string().min(8).max(128);

export async function passwordOf(db: Db, userId: number) {
  const [user] = await db
    .select({ passwordHash: users.passwordHash, mustChangePassword: users.mustChangePassword })
    .from(users)
    .where(eq(users.id, userId));
  return user ?? { passwordHash: null, mustChangePassword: false };
}

let hashOfNothing: Promise<string> | undefined;

/** Takes as long for an account without a password, so that the time does not tell which accounts exist. */
export async function passwordMatches(passwordHash: string | null | undefined, password: string) {
  if (passwordHash) return verify(passwordHash, password);
  hashOfNothing ??= hash('');
  await verify(await hashOfNothing, password);
  return false;
}

/** Asks a signed-in user for their password. */
export async function demandPassword(db: Db, userId: number, password: string) {
  const { passwordHash } = await passwordOf(db, userId);
  if (!passwordHash) fail(409, 'PASSWORD_MISSING', '账号还没有设置密码，请换一种验证方式');
  const wasRight = await countPassword(db, userId);
  if (!(await passwordMatches(passwordHash, password))) fail(400, 'PASSWORD_WRONG', '密码不正确，请重新输入');
  await wasRight();
}

/** Sets the password and ends the user's sessions, all but the one to keep. */
export async function setPassword(db: Db, userId: number, password: string, keepSession?: string) {
  const passwordHash = await hash(password);
  await transaction(db, async (tx) => {
    await tx.update(users).set({ passwordHash, mustChangePassword: false }).where(eq(users.id, userId));
    await endSessions(tx, userId, { keptId: keepSession });
  });
}
