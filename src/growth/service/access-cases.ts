/*
 * Gathers the access cases of the growth endpoints into one table and creates the records whose
 * ids those cases need. Entries are keyed by method and path, and a later spread would replace an
 * earlier one with the same key.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { badgeAccess, makeBadgeIds } from './badges/access-cases.ts';
import { ledgerAccess, makeLedgerIds } from './ledger/access-cases.ts';
import { makePetIds, petAccess } from './pets/access-cases.ts';
import { makeShopIds, shopAccess } from './shop/access-cases.ts';

const BEHAVIOR_STATS = '/api/kelvo/v1/daily-work/classes/:classId/behavior-stats';
const noBehavior = { records: {}, revoked: {}, custom: [], events: [], rules: [], followups: [] };

export const growthAccess: AccessCases = {
  ...ledgerAccess,
  ...shopAccess,
  ...petAccess,
  ...badgeAccess,
  [`GET ${BEHAVIOR_STATS}`]: { for: 'TEACHERS' },
  [`PUT ${BEHAVIOR_STATS}`]: { for: 'TEACHERS', body: { state: noBehavior, expectedVersion: 0 } },
};

/** What the cases name besides the class and its student. */
export async function growthIds(db: Db, made: MadeClass) {
  // The shop goes first, because the pet records are built on its `keptRedemptionId`.
  const shop = await makeShopIds(db, made);
  const pets = await makePetIds(db, made, shop.keptRedemptionId);
  return { ...shop, ...pets, ...(await makeLedgerIds(db, made)), ...(await makeBadgeIds(db, made)) };
}
