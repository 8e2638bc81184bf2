import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { readSettings } from '#service/settings.ts';
import { phoneNumber } from './identifiers.ts';
import { identitiesOf } from './identities.ts';
import { teacherOfPhone } from './registration.ts';
import { consoleMembers, loginIdentities } from './tables.ts';

export const isAdministrator = and(eq(consoleMembers.role, 'admin'), eq(consoleMembers.status, 'active'));

async function operatorOfPhone(db: Db, phone: string) {
  const [operator] = await db
    .select({ userId: consoleMembers.userId })
    .from(consoleMembers)
    .innerJoin(loginIdentities, eq(loginIdentities.userId, consoleMembers.userId))
    .where(
      and(eq(consoleMembers.status, 'active'), eq(loginIdentities.kind, 'PHONE'), eq(loginIdentities.subject, phone)),
    );
  return operator?.userId;
}

/** The phone named in the settings, as long as the console has no administrator. */
async function isFirstOperator(db: Db, phone: string) {
  if (phone !== phoneNumber(readSettings().operatorPhone ?? '')) return false;
  return (await db.$count(consoleMembers, eq(consoleMembers.role, 'admin'))) === 0;
}

export const mayEnterConsole = async (db: Db, phone: string) =>
  (await operatorOfPhone(db, phone)) !== undefined || isFirstOperator(db, phone);

/** The operator who signs in with this phone. */
export async function demandOperator(db: Db, phone: string) {
  const known = await operatorOfPhone(db, phone);
  if (known) return known;
  if (!(await isFirstOperator(db, phone))) return fail(403, 'NOT_AN_OPERATOR', '该账号没有后台权限');
  const userId = await teacherOfPhone(db, phone);
  await db.insert(consoleMembers).values({ userId, role: 'admin' });
  return userId;
}

export type OperatorRole = (typeof consoleMembers.$inferSelect)['role'];

/** As what the user may enter the console; null: not at all. However she signed in, the first operator is known here. */
export async function operatorRole(db: Db, userId: number): Promise<OperatorRole | null> {
  const [member] = await db.select().from(consoleMembers).where(eq(consoleMembers.userId, userId));
  if (member) return member.status === 'active' ? member.role : null;
  const phone = (await identitiesOf(db, userId)).get('PHONE');
  if (!phone || !(await isFirstOperator(db, phone))) return null;
  await db.insert(consoleMembers).values({ userId, role: 'admin' }).onConflictDoNothing();
  return 'admin';
}

/**
 * Whether the console would be left without an administrator. They are held until the transaction ends: of two who
 * remove each other one stays.
 */
export async function isLastAdministrator(db: Db, userId: number) {
  const administrators = await db
    .select({ userId: consoleMembers.userId })
    .from(consoleMembers)
    .where(isAdministrator)
    .orderBy(consoleMembers.userId)
    .for('update');
  return administrators.length === 1 && administrators[0]?.userId === userId;
}
