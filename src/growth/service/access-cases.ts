import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { ledgerAccess, makeLedgerIds } from './ledger/access-cases.ts';

export const growthAccess: AccessCases = { ...ledgerAccess };

/** What the cases name besides the class and its student. */
export async function growthIds(db: Db, made: MadeClass) {
  return { ...(await makeLedgerIds(db, made)) };
}
