import { and, eq, gt, ne, sql } from 'drizzle-orm';
import { hasOwnSignIn, hasPlaceElsewhere, moveIdentity } from '#core/service/identities.ts';
import { registerUser, userOfIdentity } from '#core/service/registration.ts';
import { joinSchool } from '#core/service/schools.ts';
import { demandFreshSession } from '#core/service/sessions.ts';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { PublicContext } from '#service/request-context.ts';
import { auditEvents } from '#service/tables.ts';
import { bindDirectoryEntry } from '../directory-binding.ts';
import { isFromAdministrator } from '../invitations/invitations.ts';
import { isMember } from '../invitations/joining.ts';
import { directoryEntries, schoolInvitations } from '../tables.ts';
import type { OpenProvider } from './providers.ts';
import { ssoProviders } from './tables.ts';

/** Who signed in. The issuer vouches for her, whatever source of the school's it was asked through. */
export interface Person {
  issuer: string;
  subject: string;
  name: string | null;
  /** An address that the provider has seen her own. */
  provedEmail: string | null;
}

const LONGEST_NAME = 50;

/**
 * The user as whom this person works at the school. She is known by issuer and subject alone, never by name, phone or
 * address. Whoever comes for the first time has been synchronised from this very source, or was invited. Who is known
 * already, and no member, joins by herself: the school's own word for it would be enough to fetch her back. `visitor` is
 * who was signed in in this browser.
 */
export async function admit(db: Db, school: OpenProvider, person: Person, visitor: PublicContext): Promise<number> {
  const { organizationId, accountId } = school;
  const identity = { kind: `SSO:${person.issuer}`, subject: person.subject };
  // Two answers for one newcomer would make her twice.
  await db.execute(sql`select pg_advisory_xact_lock(hashtext(${`${identity.kind} ${identity.subject}`}))`);
  const known = await userOfIdentity(db, identity);
  if (known && (await isMember(db, organizationId, known))) return known;

  const { user, sessionId, confinedTo } = visitor;
  if (known && user && sessionId && !confinedTo && (await maySucceed(db, school, { former: known, userId: user.id }))) {
    await demandFreshSession(db, { sessionId });
    await moveIdentity(db, identity, user.id);
    return user.id;
  }
  if (known)
    refuse(
      '你现在不是这所学校的成员。请联系学校管理员重新邀请，再打开邀请链接，用自己的手机号登录后加入。如果已经加入，请先用手机号登录，再从学校登录页登录一次。',
    );

  const invitation = await invitationTo(db, organizationId, person.provedEmail);
  const entry = await entryOf(db, school, person.subject);
  if (!invitation) {
    if (!entry)
      refuse('学校还没有邀请你，通讯录中也没有你的资料。已有账号的教师请用原来的方式登录，或联系学校管理员。');
    if (entry.linkedUserId !== null) refuse('通讯录中的这位成员已绑定其他账号，请用原来的方式登录');
  }

  const displayName = (entry?.displayName ?? person.name ?? '老师').slice(0, LONGEST_NAME);
  const userId = await registerUser(db, { identity, displayName, method: 'SSO' });
  await joinSchool(db, { organizationId, accountId }, userId);
  if (invitation) await accept(db, invitation.id, userId);
  if (entry) await bindDirectoryEntry(db, { accountId, userId }, entry);
  if (person.provedEmail) await bindDirectoryEntry(db, { accountId, userId }, { provedEmail: person.provedEmail });
  await db.insert(auditEvents).values({ accountId, userId, action: 'SSO_MEMBER_JOINED', target: school.id });
  return userId;
}

/**
 * Whether a user may take over the school identity of a `former` one. Who could sign in only through the school has to
 * begin anew after leaving it; once she is a member again, the former user is nobody's, if it has no other way in and
 * nothing elsewhere.
 */
async function maySucceed(
  db: Db,
  { organizationId, accountId }: OpenProvider,
  { former, userId }: { former: number; userId: number },
): Promise<boolean> {
  if (!(await isMember(db, organizationId, userId))) return false;
  return !(await hasOwnSignIn(db, former)) && !(await hasPlaceElsewhere(db, former, accountId));
}

function refuse(reason: string): never {
  fail(403, 'NOT_ADMITTED', reason);
}

/** Her entry, if it came from a source with the same issuer: the ids of another one may be anybody's. */
async function entryOf(db: Db, { accountId, issuerUrl, providerKind }: OpenProvider, subject: string) {
  const [entry] = await db
    .select({ id: directoryEntries.id, displayName: directoryEntries.displayName, linkedUserId: users.id })
    .from(directoryEntries)
    .innerJoin(ssoProviders, eq(ssoProviders.id, directoryEntries.providerId))
    // Who has deleted her account may come again.
    .leftJoin(users, and(eq(users.id, directoryEntries.linkedUserId), ne(users.status, 'DELETED')))
    .where(
      and(
        eq(directoryEntries.accountId, accountId),
        eq(directoryEntries.status, 'ACTIVE'),
        eq(directoryEntries.externalId, subject),
        eq(ssoProviders.issuerUrl, issuerUrl),
        eq(ssoProviders.providerKind, providerKind),
      ),
    );
  return entry;
}

async function invitationTo(db: Db, organizationId: string, email: string | null) {
  if (!email) return undefined;
  const [invitation] = await db
    .select({ id: schoolInvitations.id })
    .from(schoolInvitations)
    .where(
      and(
        eq(schoolInvitations.organizationId, organizationId),
        eq(schoolInvitations.status, 'PENDING'),
        gt(schoolInvitations.expiresAt, new Date()),
        isFromAdministrator,
        sql`lower(${schoolInvitations.email}) = ${email.toLowerCase()}`,
      ),
    )
    .for('update');
  return invitation;
}

const accept = (db: Db, invitationId: string, userId: number) =>
  db
    .update(schoolInvitations)
    .set({ status: 'ACCEPTED', acceptedBy: userId, acceptedAt: new Date() })
    .where(eq(schoolInvitations.id, invitationId));
