/*
 * Fills a class with sample guardians: parent users, their links to students, an open campaign and
 * the claims waiting in it. All parents are inserted at once and told apart by position: the first
 * ones, as many as there are linked students, get the links, and the rest file the claims. The
 * users have to come first, since links and claims need their ids.
 */
import { randomUUID } from 'node:crypto';
import { drawCode } from '#core/service/registration.ts';
import { users } from '#core/service/tables.ts';
import { GUARDIAN_SCOPES } from '#roster/contract/guardians.ts';
import { guardianLinks } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { SampleMember } from '../sample.ts';
import { guardianCampaigns, guardianClaims } from './tables.ts';

const DAY_MS = 86_400_000;
/**
 * Each place is an index into the members, counted from 0. In a class too small to have that place
 * the claim is still made, with an empty name hint.
 */
const WAITING = [
  { place: 12, relation: '妈妈' },
  { place: 19, relation: '爸爸' },
  { place: 27, relation: '奶奶' },
];
/** The others have not been reached yet. */
const isLinked = (place: number) => place % 5 !== 2 && WAITING.every((claim) => claim.place !== place);

/** Most parents have joined in a first round; in the present one three wait for the teacher. */
export async function sampleGuardians(db: Db, classId: string, createdBy: number, members: SampleMember[]) {
  // Leaves out places 2, 7, 12 and so on, and the waiting ones. Of 30 members these are 2, 7, 12,
  // 17, 19, 22 and 27, so 23 are linked and 26 parents are inserted.
  const linked = members.filter((_, place) => isLinked(place));
  const parents = await db
    .insert(users)
    .values(
      Array.from({ length: linked.length + WAITING.length }, () => ({
        kind: 'GUARDIAN' as const,
        displayName: '家长',
        publicCode: drawCode(),
        registrationMethod: 'OTHER' as const,
      })),
    )
    .returning({ id: users.id });
  // Counts among the new parents, not among the members. The cast holds as long as the place is
  // below the number of parents inserted.
  const idOf = (place: number) => parents[place]?.id as number;
  // Here place is the position within linked, which matches the first parents one to one.
  await db.insert(guardianLinks).values(
    linked.map(({ id: studentId, relation }, place) => ({
      studentId,
      guardianUserId: idOf(place),
      relation: relation ?? '家长',
      visibleScopes: [...GUARDIAN_SCOPES],
    })),
  );

  // Nobody knows its ways in: the link went to the parents' group.
  const campaignId = await insertRow(db, guardianCampaigns, {
    classId,
    createdBy,
    visibleScopes: [...GUARDIAN_SCOPES],
    tokenHash: randomUUID(),
    passcodeHash: randomUUID(),
    classCodeHash: randomUUID(),
    expiresAt: new Date(Date.now() + 5 * DAY_MS),
    createdAt: new Date(Date.now() - 2 * DAY_MS),
  });
  // The claims are 15, 10 and 5 hours old in the order of WAITING, all younger than their
  // campaign, which was opened two days ago.
  await db.insert(guardianClaims).values(
    WAITING.map(({ place, relation }, index) => ({
      relation,
      campaignId,
      guardianUserId: idOf(linked.length + index),
      studentNameHint: members[place]?.name ?? '',
      createdAt: new Date(Date.now() - (WAITING.length - index) * 5 * 3_600_000),
    })),
  );
}
