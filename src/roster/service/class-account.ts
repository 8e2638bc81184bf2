import { eq } from 'drizzle-orm';
import { heldAccounts } from '#core/service/accounts.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext, HeldAccount, SessionContext } from '#service/request-context.ts';
import { classes } from './tables.ts';

/**
 * For what is opened in whatever account and role the page works, as a notice, or a picture whose request names neither:
 * the account of the class, with every role that the user holds there. Who holds none is in the personal one.
 */
export async function inAccountOfClass(db: Db, ctx: SessionContext, classId: string): Promise<AccountContext> {
  const [found] = await db.select({ accountId: classes.accountId }).from(classes).where(eq(classes.id, classId));
  const held = await heldAccounts(db, ctx.user.id);
  const account = held.find(({ id }) => id === found?.accountId) ?? (held[0] as HeldAccount);
  return { user: ctx.user, sessionId: ctx.sessionId, account, role: null };
}
