import { and, arrayContains, eq } from 'drizzle-orm';
import { maskedPhone } from '#core/service/identifiers.ts';
import { registerUser, userOfIdentity } from '#core/service/registration.ts';
import { joinSchool } from '#core/service/schools.ts';
import { accounts, loginIdentities, organizationMembers, organizations } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { hashOf } from '#service/grants.ts';
import type { PublicContext, SessionContext } from '#service/request-context.ts';
import { bindDirectoryEntry } from '../directory-binding.ts';
import { schoolInvitations } from '../tables.ts';
import { presentStatus } from './invitations.ts';

/** The invitation behind a link that still opens, held until the transaction ends. */
async function findOpen(db: Db, token: string) {
  const [found] = await db
    .select({
      invitation: schoolInvitations,
      status: presentStatus,
      school: organizations.name,
      accountId: accounts.id,
    })
    .from(schoolInvitations)
    .innerJoin(organizations, eq(organizations.id, schoolInvitations.organizationId))
    .innerJoin(accounts, eq(accounts.organizationId, organizations.id))
    .where(and(arrayContains(schoolInvitations.linkHashes, [hashOf(token)]), eq(organizations.status, 'ACTIVE')))
    .for('update', { of: schoolInvitations });
  if (found?.status === 'PENDING') return found;
  return fail(410, 'INVITATION_EXPIRED', '邀请已失效，请联系学校管理员重新发送');
}

export const isMember = (db: Db, organizationId: string, userId: number) =>
  db
    .$count(
      organizationMembers,
      and(
        eq(organizationMembers.organizationId, organizationId),
        eq(organizationMembers.userId, userId),
        eq(organizationMembers.status, 'ACTIVE'),
      ),
    )
    .then((found) => found > 0);

/** Which school asks, and as whom the visitor would join. What another school says of her is not enough for that. */
export async function openInvitation(db: Db, { user, confinedTo }: PublicContext, token: string) {
  const { invitation, school } = await findOpen(db, token);
  if (!user || confinedTo) return { school, visitor: null, ...(confinedTo && { isAtSchool: true }) };
  const [phone] = await db
    .select({ number: loginIdentities.subject })
    .from(loginIdentities)
    .where(and(eq(loginIdentities.userId, user.id), eq(loginIdentities.kind, 'PHONE')));
  return {
    school,
    visitor: {
      name: user.displayName,
      phone: phone ? maskedPhone(phone.number) : null,
      isMember: await isMember(db, invitation.organizationId, user.id),
    },
  };
}

/** Whoever is new works in the school alone: she needs no account of her own. */
export async function invitedUser(db: Db, phone: string, { token, name }: { token: string; name: string }) {
  await findOpen(db, token);
  const identity = { kind: 'PHONE', subject: phone };
  const known = await userOfIdentity(db, identity);
  return known ?? registerUser(db, { identity, method: 'PHONE', displayName: name || `老师${phone.slice(-4)}` });
}

/** Of several who press at once one gets in. Who is at the school already stays what she is, and uses nothing up. */
export async function acceptInvitation(db: Db, ctx: SessionContext, token: string) {
  const { invitation, school, accountId } = await findOpen(db, token);
  const { id, organizationId, email } = invitation;
  const userId = ctx.user.id;
  const joined = { school, accountId, ownerId: ctx.user.publicId };
  if (await isMember(db, organizationId, userId)) return joined;
  await joinSchool(db, { organizationId, accountId }, userId);
  await db
    .update(schoolInvitations)
    .set({ status: 'ACCEPTED', acceptedBy: userId, acceptedAt: new Date() })
    .where(eq(schoolInvitations.id, id));
  // The link came to her address, and nowhere else.
  await bindDirectoryEntry(db, { accountId, userId }, { provedEmail: email });
  await audit(db, ctx, { action: 'TEACHER_JOINED', target: id, details: { organizationId } });
  return joined;
}
