/*
 * Makes, lists, revokes and answers the links by which a teacher joins a class's staff. A link
 * carries an id and a random token; the row keeps the token's hash to recognise it and a sealed
 * copy to show the address again. The stored status isn't the whole answer, so readers go through
 * `statusOf`. Revoking and answering hold the class's staff before they decide, which needs one
 * transaction around them. The sealed copy goes once a link is answered or revoked, and a job
 * clears it from expired ones.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { and, desc, eq, isNotNull, lte } from 'drizzle-orm';
import { accounts, organizations } from '#core/service/tables.ts';
import { classes, classStaff } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import { hashOf } from '#service/grants.ts';
import { type AccountContext, demandOwnSignIn } from '#service/request-context.ts';
import { isHeldBy } from '#service/rights.ts';
import { seal, unseal } from '#service/sealed.ts';
import { readSettings } from '#service/settings.ts';
import { classAccess } from '#service/tables.ts';
import type { InvitationLink } from '../../contract/collaboration.ts';
import { classInvitations } from '../tables.ts';
import { holdClassStaff, placeOf } from './staff.ts';

/**
 * A link made at nine is EXPIRED from nine the next day on, that moment included.
 */
const LIFE_MS = 24 * 3_600_000;
/**
 * Older invitations drop out of the list, but can still be reached by their id.
 */
const MOST_LISTED = 100;

type Invitation = typeof classInvitations.$inferSelect;

/**
 * `seal` and `unseal` are both given this text, so a token is opened under the same one it was
 * sealed with.
 */
const sealedIn = (id: string) => `class_invitations ${id}`;

/** Whoever made a link must still lead the class: who was removed can't come back by one of her own. */
async function leadersOf(db: Db, classId: string): Promise<Set<number>> {
  const rows = await db
    .select({ userId: classAccess.userId, role: classAccess.role })
    .from(classAccess)
    .where(eq(classAccess.classId, classId));
  // A user may come up in several rows; one role that may manage staff makes her a leader.
  return new Set(rows.flatMap(({ userId, role }) => (isHeldBy('STAFF_MANAGE', role) ? [userId] : [])));
}

/**
 * Works out the status without storing it. A final answer in the row comes first, then the time,
 * then whether the maker still leads: an expired link of a removed teacher is EXPIRED, not
 * REVOKED. If she leads the class again before it expires, the link is PENDING again.
 */
function statusOf({ status, expiresAt, createdBy }: Invitation, leaders: Set<number>) {
  if (status !== 'PENDING') return status;
  if (expiresAt.getTime() <= Date.now()) return 'EXPIRED';
  return leaders.has(createdBy) ? 'PENDING' : 'REVOKED';
}

/** The address that the invited teacher opens, as long as somebody may. */
async function addressOf({ id, sealedToken }: Invitation, status: string): Promise<string | null> {
  // Nothing is unsealed for a link that is closed, and none is left to unseal once it was
  // answered.
  const token = status === 'PENDING' && sealedToken ? await unseal(sealedToken, sealedIn(id)) : null;
  if (!token) return null;
  const query = new URLSearchParams({ invitation: id, token });
  return `${readSettings().siteAddress}/workbench/class/collaboration?${query}`;
}

/** Newest first. Only who manages the class's members gets the addresses. */
export async function listInvitations(db: Db, classId: string, withAddress: boolean) {
  const rows = await db
    .select()
    .from(classInvitations)
    .where(eq(classInvitations.classId, classId))
    .orderBy(desc(classInvitations.createdAt), desc(classInvitations.id))
    .limit(MOST_LISTED);
  // Read once for the whole list, as all its rows belong to the same class.
  const leaders = await leadersOf(db, classId);
  return Promise.all(
    rows.map(async (invitation) => {
      const status = statusOf(invitation, leaders);
      return {
        id: invitation.id,
        inviteMode: 'OPEN_LINK',
        duty: invitation.duty,
        status,
        expiresAt: invitation.expiresAt,
        createdAt: invitation.createdAt,
        createdByUserId: invitation.createdBy,
        webUrl: withAddress ? await addressOf(invitation, status) : null,
      };
    }),
  );
}

/** Just the id: the address is read by `invitationLink`, so that it is kept nowhere in the clear. */
export async function createInvitation(db: Db, ctx: AccountContext, classId: string): Promise<{ id: string }> {
  await holdClassStaff(db, classId);
  // Made here and not by the database, because the token is sealed under this id before the row
  // exists.
  const id = randomUUID();
  // 16 random bytes become 22 characters, and base64url needs no escaping in an address.
  const token = randomBytes(16).toString('base64url'); // short, for its QR code is read from across a desk
  // `findReceived` compares the hash, `addressOf` opens the sealed copy. The plain token goes into
  // neither the row, the result nor the audit entry.
  await db.insert(classInvitations).values({
    id,
    classId,
    tokenHash: hashOf(token),
    sealedToken: await seal(token, sealedIn(id)),
    expiresAt: new Date(Date.now() + LIFE_MS),
    createdBy: ctx.user.id,
  });
  await audit(db, ctx, { action: 'CLASS_INVITATION_CREATED', target: id, details: { classId } });
  return { id };
}

/**
 * Null for an unknown id. An invitation that is closed still comes back, with its status but
 * without an address.
 */
export async function invitationLink(db: Db, { id }: { id: string }): Promise<InvitationLink | null> {
  const [invitation] = await db.select().from(classInvitations).where(eq(classInvitations.id, id));
  if (!invitation) return null;
  const status = statusOf(invitation, await leadersOf(db, invitation.classId));
  const webUrl = await addressOf(invitation, status);
  return { id, inviteMode: 'OPEN_LINK', status, expiresAt: invitation.expiresAt.toISOString(), webUrl };
}

export async function revokeInvitation(
  db: Db,
  ctx: AccountContext,
  { classId, classInvitationId: id }: { classId: string; classInvitationId: string },
  reason: string,
) {
  await holdClassStaff(db, classId);
  // The conditions sit in the update itself, so an id from another class or an invitation already
  // answered changes no row and ends in the conflict below. One that merely expired is still
  // PENDING in the table and can be revoked.
  const [revoked] = await db
    .update(classInvitations)
    .set({ status: 'REVOKED', sealedToken: null })
    .where(
      and(eq(classInvitations.id, id), eq(classInvitations.classId, classId), eq(classInvitations.status, 'PENDING')),
    )
    .returning({ id: classInvitations.id });
  if (!revoked) conflict('邀请已被接受、拒绝或撤回，请刷新后查看');
  await audit(db, ctx, { action: 'CLASS_INVITATION_REVOKED', target: id, reason, details: { classId } });
}

/**
 * The two values from the query of an invitation's address.
 */
interface Received {
  id: string;
  /** What came with the address. */
  token: string;
}

/**
 * Finds an invitation whatever its status, so that callers can show or explain a closed one. An
 * unknown id, a wrong token and an archived class all give the same 404.
 */
async function findReceived(db: Db, { id, token }: Received) {
  // The organization is a left join because a personal account has none; an inner join would lose
  // the links of such classes.
  const [found] = await db
    .select({ invitation: classInvitations, className: classes.name, organizationName: organizations.name })
    .from(classInvitations)
    .innerJoin(classes, and(eq(classes.id, classInvitations.classId), eq(classes.status, 'ACTIVE')))
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .leftJoin(organizations, eq(organizations.id, accounts.organizationId))
    .where(and(eq(classInvitations.id, id), eq(classInvitations.tokenHash, hashOf(token))));
  if (!found) return fail(404, 'INVITATION_EXPIRED', '邀请链接无效或已失效，请联系邀请你的教师重新生成');
  return { ...found, status: statusOf(found.invitation, await leadersOf(db, found.invitation.classId)) };
}

/** What an invited teacher sees before she decides: nothing of the students. */
export async function receivedInvitation(db: Db, ctx: AccountContext, received: Received) {
  const { invitation, status, className, organizationName } = await findReceived(db, received);
  const { id, classId, duty, expiresAt } = invitation;
  // A teacher who already has a place sees the invitation as PENDING, but isn't offered to accept
  // it.
  const isOpen = status === 'PENDING' && !(await placeOf(db, classId, ctx.user.id));
  return {
    contractVersion: '1.0.0',
    id,
    classId,
    className,
    organizationName,
    inviteMode: 'OPEN_LINK',
    duty,
    status,
    expiresAt,
    allowedActions: isOpen ? ['ACCEPT'] : [],
  };
}

/**
 * Statuses not named here, such as REVOKED and DECLINED, get the general text in `demandOpen`.
 */
const CLOSED: Record<string, string> = {
  ACCEPTED: '这个邀请已被其他教师使用，请联系邀请你的教师重新生成链接',
  EXPIRED: '邀请已过期，请联系邀请你的教师重新生成链接',
};

function demandOpen(status: string) {
  if (status === 'PENDING') return;
  conflict(CLOSED[status] ?? '邀请已失效，请联系邀请你的教师重新生成链接');
}

/** Of several who press at once one gets in. Who works in the class already uses no link up. */
export async function acceptInvitation(db: Db, ctx: AccountContext, received: Received) {
  // This first read just tells which class to hold. If two teachers press at once, both may find
  // the link PENDING here; the second then waits for the hold, reads ACCEPTED below and gets the
  // conflict.
  const { classId } = (await findReceived(db, received)).invitation;
  const { accountId, today } = await holdClassStaff(db, classId);
  // Joining from an account other than the class's own asks for more than the usual context.
  if (accountId !== ctx.account.id) demandOwnSignIn(ctx);
  const userId = ctx.user.id;
  const place = await placeOf(db, classId, userId);
  // Comes before the status is checked, so a teacher who presses twice gets the same place again
  // and not a conflict over the link she has just used.
  if (place) return { classId, memberId: place.id };

  const { invitation, status } = await findReceived(db, received); // as it is now that the class is held
  demandOpen(status);
  // `placeOf` found no present place, yet a row whose time has run out may still be ACTIVE. It has
  // to be closed before the insert, or this update would remove the new place too.
  await db
    .update(classStaff)
    .set({ status: 'REMOVED' }) // her former time in the class, which is over
    .where(and(eq(classStaff.classId, classId), eq(classStaff.userId, userId), eq(classStaff.status, 'ACTIVE')));
  // `joinedAccountId` is filled only for a teacher who comes from another account; null means the
  // class's own.
  const memberId = await insertRow(db, classStaff, {
    classId,
    userId,
    role: 'MEMBER',
    duty: invitation.duty,
    validFrom: today,
    sourceType: 'INVITATION',
    joinedAccountId: ctx.account.id === accountId ? null : ctx.account.id,
  });
  await answer(db, ctx, invitation, { status: 'ACCEPTED', staffId: memberId });
  return { classId, memberId };
}

export async function declineInvitation(db: Db, ctx: AccountContext, received: Received, reason: string) {
  // As with accepting, the invitation is read again under the hold, so that an answer given
  // meanwhile is seen.
  await holdClassStaff(db, (await findReceived(db, received)).invitation.classId);
  const { invitation, status } = await findReceived(db, received);
  demandOpen(status);
  // Accepting leaves the link open for a teacher who is already in; declining would close it for
  // everyone, so she is refused.
  const isMember = await placeOf(db, invitation.classId, ctx.user.id);
  if (isMember) conflict('你已经在这个班级，这个链接留给其他教师使用');
  await answer(db, ctx, invitation, { status: 'DECLINED' }, reason);
}

/**
 * Writes the answer by id alone, without looking at the status again. Callers must hold the
 * class's staff and have called `demandOpen` before.
 */
async function answer(
  db: Db,
  ctx: AccountContext,
  { id, classId }: Invitation,
  change: { status: 'ACCEPTED' | 'DECLINED'; staffId?: string },
  reason?: string,
) {
  await db
    .update(classInvitations)
    .set({ ...change, answeredBy: ctx.user.id, sealedToken: null })
    .where(eq(classInvitations.id, id));
  // The status ends the action's name, as in CLASS_INVITATION_ACCEPTED. Only declining brings a
  // reason.
  await audit(db, ctx, { action: `CLASS_INVITATION_${change.status}`, target: id, reason, details: { classId } });
}

/** A job: what can't be used any more needs no secret. */
export async function forgetInvitationTokens(db: Db) {
  // The status stays PENDING in the table, which changes nothing for readers: `statusOf` calls the
  // same rows EXPIRED by the same comparison. Rows cleared earlier are not written again.
  await db
    .update(classInvitations)
    .set({ sealedToken: null })
    .where(and(isNotNull(classInvitations.sealedToken), lte(classInvitations.expiresAt, new Date())));
}
