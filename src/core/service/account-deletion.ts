import { and, eq, inArray, isNull, lte, notExists, or, sql } from 'drizzle-orm';
import { z } from 'zod';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { inNoAccount } from '#service/documents.ts';
import type { Api } from '#service/endpoint.ts';
import { forEachAlone } from '#service/jobs.ts';
import type { SessionContext } from '#service/request-context.ts';
import { classAccess, documents, fileObjects, grants } from '#service/tables.ts';
import { Challenge, takeChallenge } from './reauthentication.ts';
import { endSessions } from './sessions.ts';
import { accounts, loginIdentities, organizations, users } from './tables.ts';

const KEPT_DAYS = 60;
const NO_NAME = '已注销用户';

/** Somebody who deletes her account. */
export interface Leaver {
  userId: number;
  /** Until then her data is kept apart. */
  purgeAfter: Date;
}

/** Ends what she has in an area, or refuses while others depend on it. */
export type Leaving = (db: Db, leaver: Leaver) => Promise<unknown>;

const Deletion = Challenge.extend({ confirmation: z.literal('删除账号') });

export const accountDeletion = (leavings: Leaving[]) => (api: Api) => {
  api.post('/api/me/deletion', { access: 'person', body: Deletion }, async ({ db, ctx, body }) => {
    const { confirmation: _, ...challenge } = body;
    await takeChallenge(db, ctx.user.id, challenge);
    return { purgeAfter: await deleteAccount(db, ctx, leavings) };
  });
};

/**
 * The accounts that end with a deleted user, for `inArray`: the personal one, and those of schools that had no other
 * teacher.
 */
export const accountsEndingWith = (db: Db, userId: number) =>
  db
    .select({ id: accounts.id })
    .from(accounts)
    .leftJoin(organizations, eq(organizations.id, accounts.organizationId))
    .where(or(eq(accounts.ownerUserId, userId), eq(organizations.closedWithUserId, userId)));

/**
 * Signs the user out everywhere and frees her phone, e-mail and WeChat: if she signs in with them again, she is a new
 * user.
 */
async function deleteAccount(db: Db, ctx: SessionContext, leavings: Leaving[]): Promise<Date> {
  const userId = ctx.user.id;
  const purgeAfter = new Date(Date.now() + KEPT_DAYS * 86_400_000);
  for (const leave of leavings) await leave(db, { userId, purgeAfter });
  await db.delete(loginIdentities).where(eq(loginIdentities.userId, userId));
  await db.delete(grants).where(eq(grants.userId, userId));
  await db
    .update(users)
    .set({ status: 'DELETED', deletedAt: new Date(), purgeAfter, passwordHash: null, inviteCode: null })
    .where(eq(users.id, userId));
  await endSessions(db, userId);
  await audit(db, ctx, { action: 'ACCOUNT_DELETED', target: String(userId) });
  return purgeAfter;
}

/** The accounts that end with the user, without those where colleagues still work in a class that she has handed on. */
const leftAccountsOf = (db: Db, userId: number) =>
  db
    .select({ id: accounts.id })
    .from(accounts)
    .where(
      and(
        inArray(accounts.id, accountsEndingWith(db, userId)),
        notExists(db.select({ one: sql`1` }).from(classAccess).where(eq(classAccess.accountId, accounts.id))),
      ),
    );

/**
 * Deletes what was kept for a while after users deleted their accounts: those accounts with all that is in them, and
 * the rows of `ownRows` (table: column that names the owner). The user's row stays, without a name, since records of
 * schools refer to it.
 */
export const clearDeletedAccounts = (ownRows: Record<string, string>) => async (db: Db) => {
  const isDue = lte(users.purgeAfter, new Date());
  await forEachAlone(await db.select({ id: users.id }).from(users).where(isDue), ({ id: userId }) =>
    transaction(db, async (tx) => {
      const left = leftAccountsOf(tx, userId);
      const outside = inNoAccount({ user: { id: userId } }).account.id;
      const isOutside = and(eq(documents.accountId, outside), eq(documents.scopeId, String(userId)));
      await tx.delete(documents).where(or(inArray(documents.accountId, left), isOutside));
      const isOwnFile = and(eq(fileObjects.ownerUserId, userId), isNull(fileObjects.accountId));
      await tx.delete(fileObjects).where(or(inArray(fileObjects.accountId, left), isOwnFile));
      // The classes first: their rows name subjects and terms of the account, which otherwise would hold it.
      await tx.execute(sql`delete from classes where account_id in ${left}`);
      await tx.delete(accounts).where(inArray(accounts.id, left));
      for (const [table, owner] of Object.entries(ownRows)) {
        await tx.execute(sql`delete from ${sql.identifier(table)} where ${sql.identifier(owner)} = ${userId}`);
      }
      await tx
        .update(users)
        .set({ displayName: NO_NAME, avatarUrl: null, gender: null, defaultSubject: null, purgeAfter: null })
        .where(eq(users.id, userId));
    }),
  );
};
