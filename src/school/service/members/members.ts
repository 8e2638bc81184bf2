/*
 * Lists a school's active members, changes their roles and takes them out. Both changes go through
 * holdMember, which locks the membership row and refuses to let the last administrator go, and
 * both end with an audit entry. Removal keeps the membership row as LEFT and then winds up what
 * hangs on it: profile, duties and sessions, in that order. The locks last only as long as the
 * transaction around the call.
 */
import { and, eq } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { heldAccounts } from '#core/service/accounts.ts';
import { hasOwnSignIn } from '#core/service/identities.ts';
import { holdAdministrators } from '#core/service/leave-schools.ts';
import { openPersonalAccount } from '#core/service/registration.ts';
import { endSessions } from '#core/service/sessions.ts';
import { organizationMembers, teacherProfiles, users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import type { MemberRole, OrganizationMembers } from '../../contract/members.ts';
import { endDuties } from '../end-duties.ts';

/**
 * Who has left keeps her row with another status, so a lookup without this condition would find
 * former members as well.
 */
const isActive = (organizationId: string) =>
  and(eq(organizationMembers.organizationId, organizationId), eq(organizationMembers.status, 'ACTIVE'));

export async function listMembers(db: Db, organizationId: string): Promise<OrganizationMembers> {
  const rows = await db
    .select({
      userId: users.publicId,
      fullName: users.displayName,
      roleCodes: organizationMembers.roleCodes,
      status: organizationMembers.status,
      joinedAt: organizationMembers.joinedAt,
    })
    .from(organizationMembers)
    .innerJoin(users, eq(users.id, organizationMembers.userId))
    .where(isActive(organizationId));
  // Sorted here and not in SQL, since the order of names is that of compareNames. Equal names fall
  // back to the public id, so that namesakes don't change places between two requests.
  const members = rows
    .sort((a, b) => compareNames(a.fullName, b.fullName) || a.userId.localeCompare(b.userId))
    .map((row) => ({ ...row, joinedAt: row.joinedAt?.toISOString() ?? null }));
  // The count takes in every active member, administrators too.
  return { members, activeTeacherCount: members.length };
}

/** A member of the school; its administrators are held with her, so that one always stays. */
async function holdMember(db: Db, organizationId: string, publicId: string, losesRole: boolean) {
  // Only a change that can cost an administrator her role needs the others held. Otherwise the
  // list stays empty, and the check for the last one below can't strike.
  const admins = losesRole ? await holdAdministrators(db, eq(organizationMembers.organizationId, organizationId)) : [];
  const [member] = await db
    .select({ id: organizationMembers.id, userId: users.id })
    .from(organizationMembers)
    .innerJoin(users, eq(users.id, organizationMembers.userId))
    .where(and(isActive(organizationId), eq(users.publicId, publicId)))
    .for('update', { of: organizationMembers });
  // An unknown id, a member of another school and one who has left all end here, as the query
  // finds only active rows of this school.
  if (!member) return fail(404, 'NOT_FOUND', '成员不存在，可能已离开学校');
  // If user 7 is the only administrator, taking her role or removing her gives 409, while removing
  // user 9 goes through. With 7 and 9 both administrators, either may go.
  if (admins.length === 1 && admins[0]?.userId === member.userId) {
    return fail(409, 'LAST_ADMIN', '学校至少需要一位管理员，请先把其他成员设为管理员');
  }
  return member;
}

export async function changeRole(
  db: Db,
  ctx: AccountContext,
  organizationId: string,
  publicId: string,
  roleCode: MemberRole,
) {
  // Making somebody an administrator takes the role from nobody, so only the way down to teacher
  // asks for the check of the last one.
  const isAdmin = roleCode === 'organization_admin';
  const member = await holdMember(db, organizationId, publicId, !isAdmin);
  // The whole list is replaced: an administrator is a teacher as well, and going back to teacher
  // leaves that one role.
  const roleCodes = isAdmin ? ['organization_admin', 'organization_teacher'] : ['organization_teacher'];
  await db.update(organizationMembers).set({ roleCodes }).where(eq(organizationMembers.id, member.id));
  const details = { organizationId, roleCode };
  await audit(db, ctx, { action: 'MEMBER_ROLE_CHANGED', target: String(member.userId), details });
}

/** She is out with her next request. */
export async function removeMember(db: Db, ctx: AccountContext, organizationId: string, publicId: string) {
  // Passes true whatever her role is: for a plain teacher the check compares ids and lets her
  // pass.
  const { id, userId } = await holdMember(db, organizationId, publicId, true);
  const accountId = ctx.account.id;
  await db
    .update(organizationMembers)
    .set({ status: 'LEFT', leftAt: new Date() })
    .where(eq(organizationMembers.id, id));
  // Before her duties are ended: a colleague who is giving her one at this moment holds the row of her profile, so this
  // waits, and the new duty ends with the others.
  await db
    .update(teacherProfiles)
    .set({ status: 'INACTIVE' })
    .where(and(eq(teacherProfiles.principalId, userId), eq(teacherProfiles.accountId, accountId)));
  await endDuties(db, { userId, accountId });
  // Only the sessions confined to this school's account are named here, since she may work
  // elsewhere too.
  await endSessions(db, userId, { confinedTo: accountId });
  // Who has worked at this school alone goes on by herself, if she can sign in without it.
  const held = await heldAccounts(db, { user: { id: userId }, confinedTo: null });
  // Asked after the membership has ended, so this school should no longer count among the accounts
  // she holds. One account left elsewhere is enough, and no personal one is opened.
  if (held.length === 0 && (await hasOwnSignIn(db, userId))) await openPersonalAccount(db, userId);
  await audit(db, ctx, { action: 'MEMBER_REMOVED', target: String(userId), details: { organizationId } });
}
