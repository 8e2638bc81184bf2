/*
 * Lists the requests of the shop endpoints with the group that each is for, and makes the reward
 * and redemptions that they point at. The ids that makeShopIds returns have the names of the
 * placeholders with a colon, so both must change together.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { classRewards, redemptions } from '../tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const oneClass = `${DAILY_WORK}/classes/:classId`;
const reason = '不应生效的操作';
/**
 * Shared by the request bodies and by the stored reward, so the price of 1 bean is the same in
 * both.
 */
const reward = { name: '保密奖品', description: null, beanCost: 1 };

/** Schemes are the user's own: a colleague has none. */
export const shopAccess: AccessCases = {
  [`GET ${oneClass}/rewards`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/class-rewards`]: {
    for: 'TEACHERS',
    body: { classId: ':classId', ...reward, stock: 1, reason },
  },
  [`GET ${oneClass}/redemptions`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/redemptions`]: {
    for: 'TEACHERS',
    body: { classId: ':classId', studentId: ':studentId', rewardId: ':rewardId' },
  },
  [`POST ${DAILY_WORK}/redemptions/:redemptionId/cancel`]: { for: 'TEACHERS', body: { expectedVersion: 1, reason } },
  [`GET ${oneClass}/reward-schemes`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/reward-schemes`]: {
    for: 'TEACHERS',
    body: { classId: ':classId', name: '保密方案', items: [{ ...reward, defaultStock: 1 }], reason },
  },
  [`POST ${DAILY_WORK}/reward-schemes/:schemeId/apply`]: {
    for: 'TEACHERS',
    body: { classId: ':classId', expectedVersion: 1, reason },
  },
};

export async function makeShopIds(db: Db, { classId, studentId }: MadeClass) {
  const rewardId = await insertRow(db, classRewards, { ...reward, classId, stock: 9 });
  const bought = { classId, studentId, rewardId, rewardName: reward.name, beanCost: 1 };
  // Two equal purchases: redemptionId is the one that the cancel case above names, and the other
  // is returned under a name that no case here uses.
  const [redemption, kept] = await db.insert(redemptions).values([bought, bought]).returning({ id: redemptions.id });
  // No scheme is made; the reward's id fills that place and still has the form that the path asks
  // for.
  return { rewardId, schemeId: rewardId, redemptionId: redemption?.id as string, keptRedemptionId: kept?.id as string };
}
