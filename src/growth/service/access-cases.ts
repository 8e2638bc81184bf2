import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { ledgerAccess, makeLedgerIds } from './ledger/access-cases.ts';
import { makePetIds, petAccess } from './pets/access-cases.ts';
import { makeShopIds, shopAccess } from './shop/access-cases.ts';

export const growthAccess: AccessCases = { ...ledgerAccess, ...shopAccess, ...petAccess };

/** What the cases name besides the class and its student. */
export async function growthIds(db: Db, made: MadeClass) {
  const shop = await makeShopIds(db, made);
  return { ...shop, ...(await makeLedgerIds(db, made)), ...(await makePetIds(db, made, shop.keptRedemptionId)) };
}
