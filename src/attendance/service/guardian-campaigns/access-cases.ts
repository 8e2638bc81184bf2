/*
 * States for each route of guardian campaigns and claims who may call it and, for the POST routes,
 * with which body. makeCampaign stores the campaign and the claim those routes act on, and returns
 * their ids under the names that stand after the colon in the paths.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { guardianCampaigns, guardianClaims } from './tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const CLASS = `${DAILY_WORK}/classes/:classId`;
const reason = '不应生效的操作';

export const guardianCampaignAccess: AccessCases = {
  [`GET ${DAILY_WORK}/policies/guardian.invite.defaultExpiresInHours`]: { for: 'ANYONE' },
  [`GET ${DAILY_WORK}/policies/guardian.visibleScopes`]: { for: 'ANYONE' },
  [`GET ${CLASS}/guardian-campaigns`]: { for: 'LEADERS' },
  [`GET ${CLASS}/guardian-claims`]: { for: 'LEADERS' },
  [`GET ${CLASS}/guardian-coverage`]: { for: 'LEADERS' },
  [`POST ${DAILY_WORK}/guardian-campaigns`]: {
    for: 'LEADERS',
    body: { groupId: ':classId', expiresInHours: 24, visibleScopes: ['growth'] },
  },
  [`POST ${DAILY_WORK}/guardian-campaigns/:campaignId/revoke`]: {
    for: 'LEADERS',
    body: { expectedVersion: 1, reason },
  },
  [`POST ${DAILY_WORK}/guardian-claims/:claimId/review`]: {
    for: 'LEADERS',
    body: { expectedVersion: 1, decision: 'APPROVE', studentId: ':studentId', reason },
  },
};

/**
 * The three hash columns take the class id as it is, so the campaigns of two classes do not
 * collide on them. The end lies an hour ahead, which keeps the campaign open meanwhile.
 */
export async function makeCampaign(db: Db, { classId, homeroom: { userId } }: MadeClass) {
  const campaignId = await insertRow(db, guardianCampaigns, {
    classId,
    visibleScopes: ['growth'],
    tokenHash: classId,
    passcodeHash: classId,
    classCodeHash: classId,
    createdBy: userId,
    expiresAt: new Date(Date.now() + 3_600_000),
  });
  // The homeroom teacher's own user id serves as the claimant, so no parent account has to be
  // made.
  const claim = { campaignId, guardianUserId: userId, relation: '母亲', studentNameHint: '保密同学' };
  // The claim can only be inserted once the campaign exists, because it carries the campaign's id.
  return { campaignId, claimId: await insertRow(db, guardianClaims, claim) };
}
