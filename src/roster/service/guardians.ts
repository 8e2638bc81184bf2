/*
 * Issues, lists, accepts and revokes guardian invites and the links that they turn into. An invite
 * starts as PENDING and moves once, to ACCEPTED or REVOKED; expiry is not stored but worked out
 * from the clock. Accepting creates the link and closes the invite, so both writes belong in one
 * transaction. The functions that change an existing row lock it first, then judge its state, and
 * then update it against a version.
 */
import { and, desc, eq, gt } from 'drizzle-orm';
import { drawCode } from '#core/service/registration.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { hashOf } from '#service/grants.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { GuardianInvite, GuardianLink, NewGuardianInvite } from '../contract/guardians.ts';
import { demandForStudentFile } from './student-rights.ts';
import { guardianInvites, guardianLinks } from './tables.ts';

const HOUR_MS = 3_600_000;

/** As people type them: capitals or not, with blanks around. */
export const hashOfCode = (code: string) => hashOf(code.trim().toUpperCase());

type InviteRow = typeof guardianInvites.$inferSelect;

/**
 * Takes out the account and the code's hash, so that neither reaches an answer, and renames the
 * user columns for the contract. A row still PENDING whose `expiresAt` is now or earlier is shown
 * as EXPIRED, while the stored status stays as it is. The organisation comes from the caller's
 * context, not from the row.
 */
function toInvite(ctx: AccountContext, { accountId: _, codeHash: _hash, ...row }: InviteRow): GuardianInvite {
  const { invitedBy, acceptedBy, revokedBy, ...invite } = row;
  return {
    ...invite,
    organizationId: ctx.account.organization?.id ?? null,
    invitedByUserId: invitedBy,
    acceptedByUserId: acceptedBy,
    revokedByUserId: revokedBy,
    status: row.status === 'PENDING' && row.expiresAt <= new Date() ? 'EXPIRED' : row.status,
    expiresAt: row.expiresAt.toISOString(),
    acceptedAt: row.acceptedAt?.toISOString() ?? null,
    revokedAt: row.revokedAt?.toISOString() ?? null,
    createdAt: row.createdAt.toISOString(),
    updatedAt: row.updatedAt.toISOString(),
  };
}

const toLink = ({ createdAt, ...link }: typeof guardianLinks.$inferSelect): GuardianLink => ({
  ...link,
  createdAt: createdAt.toISOString(),
});

export async function listInvites(db: Db, ctx: AccountContext, studentId: string, includeClosed: boolean) {
  // Draws the same line as `toInvite`: an invite that ends at this very instant is no longer open.
  // When closed ones are wanted, `undefined` drops out of the `and` and only the student counts.
  const isOpen = and(eq(guardianInvites.status, 'PENDING'), gt(guardianInvites.expiresAt, new Date()));
  const rows = await db
    .select()
    .from(guardianInvites)
    .where(and(eq(guardianInvites.studentId, studentId), includeClosed ? undefined : isOpen))
    .orderBy(desc(guardianInvites.createdAt), guardianInvites.id);
  return rows.map((row) => toInvite(ctx, row));
}

/**
 * Newest first; the id settles the order of links created at the same instant.
 */
export async function listLinks(db: Db, studentId: string, includeRevoked: boolean): Promise<GuardianLink[]> {
  const rows = await db
    .select()
    .from(guardianLinks)
    .where(and(eq(guardianLinks.studentId, studentId), includeRevoked ? undefined : eq(guardianLinks.status, 'ACTIVE')))
    .orderBy(desc(guardianLinks.createdAt), guardianLinks.id);
  return rows.map(toLink);
}

/**
 * A code for one child's parent; `openCampaign` of the area attendance lets in the parents of a whole class. The answer is
 * the only place where the code stands in clear text.
 */
export async function issueInvite(
  db: Db,
  ctx: AccountContext,
  { expiresInHours, ...invite }: NewGuardianInvite,
): Promise<GuardianInvite> {
  // Lives only in this variable: the row gets the hash. It goes through `hashOfCode`, as the
  // entered code does later, so that the two can match.
  const inviteCode = drawCode();
  const [row] = await db
    .insert(guardianInvites)
    .values({
      ...invite,
      accountId: ctx.account.id,
      invitedBy: ctx.user.id,
      codeHash: hashOfCode(inviteCode),
      expiresAt: new Date(Date.now() + expiresInHours * HOUR_MS),
    })
    .returning();
  await audit(db, ctx, { action: 'GUARDIAN_INVITED', target: invite.studentId });
  // The code is added after `toInvite`, which has no way to recover it from the row. With
  // `expiresInHours` 24 the invite ends 86,400,000 ms after it was issued.
  return { ...toInvite(ctx, row as InviteRow), inviteCode };
}

interface Revocation {
  expectedVersion: number;
  reason: string;
}

export async function revokeInvite(
  db: Db,
  ctx: AccountContext,
  inviteId: string,
  { expectedVersion, reason }: Revocation,
): Promise<GuardianInvite> {
  // The lock makes an acceptance or a second revocation of the same invite wait until this
  // transaction ends, so the status judged below cannot change before the update.
  const [present] = await db.select().from(guardianInvites).where(eq(guardianInvites.id, inviteId)).for('update');
  if (!present) return notFound('邀请码');
  await demandForStudentFile(db, ctx, 'GUARDIAN_MANAGE', present.studentId);
  // Looks at the stored status, so an invite that has merely run out can still be revoked.
  if (present.status !== 'PENDING') return conflict('邀请码已使用或已撤销，请刷新');
  const now = new Date();
  const change = { status: 'REVOKED' as const, revokedAt: now, revokedBy: ctx.user.id, updatedAt: now };
  // A caller who saw an older state fails here, even though the invite is still pending.
  const row = await updateVersioned(db, guardianInvites, inviteId, expectedVersion, change);
  await audit(db, ctx, { action: 'GUARDIAN_INVITE_REVOKED', target: present.studentId, reason });
  return toInvite(ctx, row);
}

export async function revokeLink(
  db: Db,
  ctx: AccountContext,
  linkId: string,
  { expectedVersion, reason }: Revocation,
): Promise<GuardianLink> {
  // The same order as for an invite: lock, find the student, check the right, then judge the
  // status.
  const [present] = await db.select().from(guardianLinks).where(eq(guardianLinks.id, linkId)).for('update');
  if (!present) return notFound('家长绑定');
  await demandForStudentFile(db, ctx, 'GUARDIAN_MANAGE', present.studentId);
  if (present.status !== 'ACTIVE') return conflict('绑定已经撤销，请刷新');
  // The link has no columns for who revoked it or why; the reason goes into the audit entry alone.
  const row = await updateVersioned(db, guardianLinks, linkId, expectedVersion, { status: 'REVOKED' });
  await audit(db, ctx, { action: 'GUARDIAN_LINK_REVOKED', target: present.studentId, reason });
  return toLink(row);
}

/** A guardian enters the code: it works once, and gives what the teacher chose. */
export async function acceptInvite(db: Db, guardianUserId: number, code: string): Promise<GuardianLink> {
  const now = new Date();
  // Two entries of one code meet at this lock. Under PostgreSQL's default isolation the second
  // waits, tests the conditions again on the changed row, finds it ACCEPTED and gets nothing.
  const [invite] = await db
    .select()
    .from(guardianInvites)
    .where(
      and(
        eq(guardianInvites.codeHash, hashOfCode(code)),
        eq(guardianInvites.status, 'PENDING'),
        gt(guardianInvites.expiresAt, now),
      ),
    )
    .for('update');
  // Unknown, used, revoked and expired codes share one answer, so it does not tell which it was.
  if (!invite) return fail(404, 'INVITE_INVALID', '邀请码无效、已使用或已过期');
  const { studentId, relation, visibleScopes } = invite;
  // On a conflict nothing is inserted and nothing returned, so a missing `link` means that this
  // guardian is already bound. The invite has not been touched by then and stays open for someone
  // else.
  const [link] = await db
    .insert(guardianLinks)
    .values({ studentId, guardianUserId, relation, visibleScopes })
    .onConflictDoNothing()
    .returning();
  if (!link) return fail(409, 'DUPLICATE', '你已经绑定了这名学生');
  // Comes after the insert because it needs the link's id. The version was read under the lock, so
  // it is still the current one.
  await updateVersioned(db, guardianInvites, invite.id, invite.version, {
    status: 'ACCEPTED',
    acceptedAt: now,
    acceptedBy: guardianUserId,
    acceptedLinkId: link.id,
    updatedAt: now,
  });
  return toLink(link);
}
