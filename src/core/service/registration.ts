import { randomInt } from 'node:crypto';
import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { seedCatalogue } from './catalogue.ts';
import { accounts, loginIdentities, users } from './tables.ts';

export interface Identity {
  /** PHONE, EMAIL, WECHAT_WEB, WECHAT_MINI, STUDENT_ALIAS or `SSO:` and the provider. */
  kind: string;
  subject: string;
}

type RegistrationMethod = typeof users.$inferInsert.registrationMethod;

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'; // none that are mistaken for each other when read aloud

export const drawCode = () => Array.from({ length: 10 }, () => LETTERS[randomInt(LETTERS.length)]).join('');

export async function userOfIdentity(db: Db, { kind, subject }: Identity) {
  const [found] = await db
    .select({ userId: loginIdentities.userId })
    .from(loginIdentities)
    .where(and(eq(loginIdentities.kind, kind), eq(loginIdentities.subject, subject)));
  return found?.userId ?? null;
}

/** Makes a teacher with one way to sign in, a personal account and its catalogue. */
export async function registerTeacher(
  db: Db,
  { identity, displayName, method }: { identity: Identity; displayName: string; method: RegistrationMethod },
) {
  const [user] = await db
    .insert(users)
    .values({ displayName, publicCode: drawCode(), registrationMethod: method })
    .returning({ id: users.id });
  const userId = user?.id as number;
  await db.insert(loginIdentities).values({ userId, ...identity });
  const [account] = await db.insert(accounts).values({ kind: 'PERSONAL', ownerUserId: userId }).returning();
  if (account) await seedCatalogue(db, account.id, account.timeZone);
  return userId;
}
