/*
 * Says who may call the teacher collaboration routes and with what headers and body, and makes the
 * rows they act on. `collaborationIds` returns `staffId` and `classInvitationId`, the names used
 * as placeholders in the paths; the body for a new owner names `:staffId` as well.
 */
import { randomUUID } from 'node:crypto';
import { classStaff } from '#roster/service/tables.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { classInvitations } from '../tables.ts';

const COLLABORATION = '/api/teacher-collaboration';
const CLASS = `${COLLABORATION}/classes/:classId`;
const INVITATION = `${COLLABORATION}/invitations/:classInvitationId`;

const body = { reason: '测试权限' };
/**
 * An entity tag is written in double quotes, so they belong to the value. The 1 is the expected
 * version.
 */
const headers = { 'if-match': '"1"' };
const change = {
  ...body,
  duty: 'ASSISTANT',
  subjectId: null,
  academicYearId: null,
  termId: null,
  validFrom: '2026-09-01',
  validUntil: null,
};

export const collaborationAccess: AccessCases = {
  [`GET ${CLASS}/context`]: { for: 'TEACHERS' },
  [`POST ${CLASS}/owner`]: { for: 'LEADERS', headers, body: { ...body, targetMemberId: ':staffId' } },
  [`PATCH ${CLASS}/members/:staffId`]: { for: 'LEADERS', headers, body: change },
  [`POST ${CLASS}/members/:staffId/remove`]: { for: 'LEADERS', headers, body },
  [`POST ${CLASS}/invitations`]: { for: 'LEADERS', body: { inviteMode: 'OPEN_LINK' } },
  [`POST ${CLASS}/invitations/:classInvitationId/resend`]: { for: 'LEADERS', body },
  [`POST ${CLASS}/invitations/:classInvitationId/revoke`]: { for: 'LEADERS', body },
  [`GET ${INVITATION}`]: { for: 'HOLDER' },
  [`POST ${INVITATION}/accept`]: { for: 'HOLDER', body: {} },
  [`POST ${INVITATION}/decline`]: { for: 'HOLDER', body },
};

/** A colleague's place in the class, and an invitation into it. */
export async function collaborationIds(db: Db, { classId, homeroom }: MadeClass) {
  // The end date is long past, so this is a place that can be named by its id but is over.
  // `clubIds` copies only rows without an end date and would pass it by.
  const staffId = await insertRow(db, classStaff, {
    classId,
    userId: homeroom.userId,
    role: 'MEMBER',
    duty: 'ASSISTANT',
    validUntil: '2020-01-01',
  });
  // The hash is a random value that belongs to no known token, and no sealed token is stored, so
  // this invitation can be named by its id but has no address to open.
  const classInvitationId = await insertRow(db, classInvitations, {
    classId,
    tokenHash: randomUUID(),
    expiresAt: new Date(Date.now() + 3_600_000),
    createdBy: homeroom.userId,
  });
  return { staffId, classInvitationId };
}
