import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { consoleMembers, loginIdentities } from './tables.ts';

/** The user who may enter the operators' console with this phone number. */
export async function operatorOfPhone(db: Db, phone: string) {
  const [operator] = await db
    .select({ userId: consoleMembers.userId })
    .from(consoleMembers)
    .innerJoin(loginIdentities, eq(loginIdentities.userId, consoleMembers.userId))
    .where(
      and(eq(consoleMembers.status, 'active'), eq(loginIdentities.kind, 'PHONE'), eq(loginIdentities.subject, phone)),
    );
  return operator?.userId ?? null;
}
