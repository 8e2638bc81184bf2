import { heldAccounts } from '#core/service/accounts.ts';
import type { Db } from '#service/database/db.ts';
import { fail, NO_RIGHT } from '#service/fail.ts';
import type { AccountContext, SessionContext } from '#service/request-context.ts';
import { allowedActions } from '#service/rights.ts';

/**
 * For what is opened in whatever account and role the page works, as a notice, or a picture whose request names neither:
 * the account in which the user has the class, with every role held there. Who has none is in the personal one.
 */
export async function inAccountOfClass(db: Db, session: SessionContext, classId: string): Promise<AccountContext> {
  const contexts = (await heldAccounts(db, session)).map((account) => ({ ...session, account, role: null }));
  for (const ctx of contexts) if ((await allowedActions(db, ctx, classId)).length > 0) return ctx;
  return contexts[0] ?? fail(...NO_RIGHT);
}
