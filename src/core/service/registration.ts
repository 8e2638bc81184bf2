import { randomInt } from 'node:crypto';
import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { seedCatalogue } from './catalogue.ts';
import { accounts, loginIdentities, users } from './tables.ts';

export interface Identity {
  /** PHONE, EMAIL, WECHAT_WEB, WECHAT_MINI, STUDENT_ALIAS or `SSO:` and the provider. */
  kind: string;
  subject: string;
}

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'; // none that are mistaken for each other when read aloud

export const drawCode = () => Array.from({ length: 10 }, () => LETTERS[randomInt(LETTERS.length)]).join('');

export async function userOfIdentity(db: Db, { kind, subject }: Identity) {
  const [found] = await db
    .select({ userId: loginIdentities.userId })
    .from(loginIdentities)
    .where(and(eq(loginIdentities.kind, kind), eq(loginIdentities.subject, subject)));
  return found?.userId ?? null;
}

export interface Newcomer {
  identity: Identity;
  displayName: string;
  method: typeof users.$inferInsert.registrationMethod;
}

/** Makes a user with one way to sign in, but no account to work in. */
export async function registerUser(db: Db, { identity, displayName, method }: Newcomer) {
  const userId = await insertRow(db, users, { displayName, publicCode: drawCode(), registrationMethod: method });
  await db.insert(loginIdentities).values({ userId, ...identity });
  return userId;
}

/** Makes a teacher who works in a personal account of their own. */
export async function registerTeacher(db: Db, newcomer: Newcomer) {
  const userId = await registerUser(db, newcomer);
  return { userId, accountId: await openPersonalAccount(db, userId) };
}

export async function openPersonalAccount(db: Db, userId: number): Promise<string> {
  const [account] = await db.insert(accounts).values({ kind: 'PERSONAL', ownerUserId: userId }).returning();
  const accountId = account?.id as string;
  await seedCatalogue(db, accountId, account?.timeZone as string);
  return accountId;
}

/** The user who signs in with this phone; an unknown one becomes a teacher. */
export async function teacherOfPhone(db: Db, phone: string) {
  const identity = { kind: 'PHONE', subject: phone };
  const known = await userOfIdentity(db, identity);
  if (known) return known;
  return (await registerTeacher(db, { identity, method: 'PHONE', displayName: `老师${phone.slice(-4)}` })).userId;
}
