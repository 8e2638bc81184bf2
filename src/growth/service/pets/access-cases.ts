/*
 * Lists the requests of the pet endpoints with the group that each is for, and makes the rows that
 * those requests point at. Words with a colon, such as :cardId, stand for ids; makePetIds returns
 * its ids under the same names, so a placeholder and its key must be renamed together.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { hushSessions, petCards, petRequests } from '../tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const oneClass = `${DAILY_WORK}/classes/:classId`;
const ofStudent = { classId: ':classId', studentId: ':studentId' };

export const petAccess: AccessCases = {
  [`GET ${oneClass}/pet-profiles`]: { for: 'TEACHERS' },
  [`GET ${oneClass}/pet-entitlements`]: { for: 'TEACHERS' },
  [`GET ${oneClass}/pet-requests`]: { for: 'TEACHERS' },
  [`GET ${oneClass}/pet-island`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/pet-profiles`]: { for: 'TEACHERS', body: { ...ofStudent, speciesKey: 'fox', nickname: '保密' } },
  [`POST ${DAILY_WORK}/pet-requests`]: {
    for: 'TEACHERS',
    body: { ...ofStudent, entitlementId: ':cardId', proposedNickname: '保密', proposedSpeciesKey: null },
  },
  [`POST ${DAILY_WORK}/pet-requests/:requestId/review`]: {
    for: 'TEACHERS',
    body: { expectedVersion: 1, approve: true, reason: '不应生效的操作' },
  },
  [`POST ${oneClass}/hush-grove/sessions`]: { for: 'TEACHERS', body: { durationMinutes: 10 } },
  [`POST ${DAILY_WORK}/hush-grove/sessions/:sessionId/complete`]: { for: 'TEACHERS' },
};

export async function makePetIds(db: Db, { classId, studentId }: MadeClass, redemptionId: string) {
  const card = { classId, studentId, redemptionId, kind: 'PET_RENAME' as const };
  // Two cards, because a card takes one pending request at a time: the free one serves the case
  // that asks for a change, the other already carries the request to be reviewed.
  const [free, asked] = await db.insert(petCards).values([card, card]).returning({ id: petCards.id });
  const nomination = { classId, studentId, cardId: asked?.id as string, kind: card.kind, proposedNickname: '保密' };
  const requestId = await insertRow(db, petRequests, nomination);
  // Ten minutes earn 2 wood, the same as startSession would work out.
  const sessionId = await insertRow(db, hushSessions, { classId, durationMinutes: 10, woodReward: 2 });
  return { cardId: free?.id as string, requestId, sessionId };
}
