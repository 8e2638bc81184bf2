/*
 * Says for each listed invitation route whom it is open to and which body to send, and makes the
 * row whose id takes the place of :schoolInvitationId. The keys spell method and path as the
 * routes are registered, so a renamed route must be renamed here too.
 */
import { eq } from 'drizzle-orm';
import { accounts } from '#core/service/tables.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { schoolInvitations } from '../tables.ts';

const INVITATIONS = '/api/core/invitations';
const INVITATION = `${INVITATIONS}/:schoolInvitationId`;

export const schoolInvitationAccess: AccessCases = {
  [`GET ${INVITATIONS}`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${INVITATIONS}`]: { for: 'SCHOOL', body: { email: 'new@example.cn', expiresInDays: 14 } },
  [`POST ${INVITATION}/resend`]: { for: 'SCHOOL' },
  [`POST ${INVITATION}/revoke`]: { for: 'SCHOOL' },
  'POST /api/core/school-joining/accept': { for: 'HOLDER', body: { token: 'guessed' } },
};

export async function schoolInvitationIds(db: Db, { accountId, homeroom }: MadeClass) {
  const [account] = await db.select().from(accounts).where(eq(accounts.id, accountId));
  // Written straight into the table, so no mail goes out. It runs for 60,000 ms, one minute, from
  // its making.
  const schoolInvitationId = await insertRow(db, schoolInvitations, {
    organizationId: account?.organizationId as string,
    email: 'secret@example.cn',
    linkHashes: ['unknown'],
    validDays: 1,
    expiresAt: new Date(Date.now() + 60_000),
    createdBy: homeroom.userId,
  });
  return { schoolInvitationId };
}
