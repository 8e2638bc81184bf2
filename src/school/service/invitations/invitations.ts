/*
 * Lets administrators list, make, resend and revoke invitations to teach. Making and resending go
 * the same way: newLink draws a token, the row is written with its hash, and send counts the mail
 * and returns a function that AnswerAfterCommit runs once the row is committed. Until the outcome
 * of a mail is known a row may hold the hashes of several links; the outcome drops the older ones
 * or the new one. The stored status stays PENDING after expiry, so readers must go by
 * presentStatus.
 */
import { and, arrayContains, desc, eq, getTableColumns, sql } from 'drizzle-orm';
import type { PgUpdateSetSource } from 'drizzle-orm/pg-core';
import { emailAddress } from '#core/service/identifiers.ts';
import { loginIdentities, organizationMembers, organizations } from '#core/service/tables.ts';
import { giveBack, take } from '#service/allowances.ts';
import { AnswerAfterCommit } from '#service/answer-after-commit.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { hashOf, newToken } from '#service/grants.ts';
import { deliver } from '#service/messages/deliver.ts';
import { nameInMail } from '#service/messages/name-in-mail.ts';
import { sendMail } from '#service/messages/send.ts';
import type { AccountContext } from '#service/request-context.ts';
import { administersSchool } from '#service/rights.ts';
import { readSettings } from '#service/settings.ts';
import type { InvitationContext, InvitationStatus, TeacherInvitation } from '../../contract/invitations.ts';
import { schoolInvitations } from '../tables.ts';

type Invitation = typeof schoolInvitations.$inferSelect;
type School = { id: string; name: string };

const DAY_MS = 86_400_000;

/** Whoever made an invitation must still administer the school: who was removed can't come back by one of her own. */
export const isFromAdministrator = sql<boolean>`exists (
  select from organization_members maker
  where maker.organization_id = school_invitations.organization_id and maker.user_id = school_invitations.created_by
    and maker.status = 'ACTIVE' and 'organization_admin' = any (maker.role_codes))`;

/** What the invitation is now. */
export const presentStatus = sql<InvitationStatus>`case
  when ${schoolInvitations.status} = 'PENDING' and not (${schoolInvitations.expiresAt} > now() and ${isFromAdministrator})
  then 'EXPIRED' else ${schoolInvitations.status} end`;

/** Without a school that she may invite to there are none. */
export async function listInvitations(
  db: Db,
  ctx: AccountContext,
): Promise<{ contexts: InvitationContext[]; invitations: TeacherInvitation[] }> {
  const { organization } = ctx.account;
  if (!organization || !administersSchool(ctx)) return { contexts: [], invitations: [] };
  const [school] = await db
    .select({ creatorUserId: organizations.creatorUserId })
    .from(organizations)
    .where(eq(organizations.id, organization.id));
  // Whoever created the school is its owner; other administrators are collaborators.
  const relationship = school?.creatorUserId === ctx.user.id ? 'OWNER' : 'COLLABORATOR';
  // The computed status replaces the stored column of the same name, so an expired invitation
  // isn't listed as PENDING.
  const rows = await db
    .select({ ...getTableColumns(schoolInvitations), status: presentStatus })
    .from(schoolInvitations)
    .where(eq(schoolInvitations.organizationId, organization.id))
    .orderBy(desc(schoolInvitations.createdAt), desc(schoolInvitations.id));
  return {
    contexts: [{ organizationName: organization.name, relationship }],
    invitations: rows.map((row) => ({
      id: row.id,
      organizationName: organization.name,
      email: row.email,
      roleCode: 'organization_teacher',
      status: row.status,
      expiresAt: row.expiresAt.toISOString(),
      createdAt: row.createdAt.toISOString(),
      emailSent: row.emailSent,
    })),
  };
}

/** What makes a link: the token goes into the mail alone. */
function newLink(validDays: number) {
  // The table gets just the hash, so a link can't be mailed a second time: each resend needs a new
  // token.
  const token = newToken();
  // 14 days are 14 × 86,400,000 = 1,209,600,000 ms from now.
  const [linkHash, expiresAt] = [hashOf(token), new Date(Date.now() + validDays * DAY_MS)];
  // renewed is for a row that exists already. If its link still opens, hashes [a] become [a, b];
  // if it has expired they become [b], or the later expiry would bring the old link back to life.
  // The later of both dates holds meanwhile: with 10 days left, a new link for 1 day doesn't
  // shorten the old one.
  return {
    token,
    linkHash,
    expiresAt,
    /** How a link that was mailed before goes on: the next mail may be refused. */
    renewed: {
      linkHashes: sql`case when ${presentStatus} = 'PENDING' then ${schoolInvitations.linkHashes} else '{}' end || ${linkHash}::text`,
      expiresAt: sql`greatest(${schoolInvitations.expiresAt}, ${expiresAt})`,
      emailSent: false,
      validDays,
    },
  };
}

const DAY_MINUTES = 24 * 60;

/** Anybody can found a school: its mails must not pester others. A large one invites all its staff on one day. */
async function countMail(db: Db, userId: number, email: string) {
  // Counted by user, not by school, so founding another school gives no further mails.
  const ofUser = { name: `school invitations of user ${userId}`, most: 500, minutes: DAY_MINUTES };
  const toAddress = { name: `school invitations of user ${userId} to ${email}`, most: 5, minutes: DAY_MINUTES };
  const allowances = [ofUser, toAddress];
  for (const allowance of allowances) {
    if (await take(db, allowance)) fail(429, 'TOO_MANY_INVITATIONS', '今天发出的邀请已达上限，请明天再试');
  }
  // Handed back so that a refused mail can return both by name.
  return allowances;
}

/** The invitation stays, whatever becomes of its mail. Behind the # the token reaches no server and no log. */
async function send(
  db: Db,
  { user }: AccountContext,
  school: School,
  { id, email, validDays }: Invitation,
  { token, linkHash, expiresAt }: ReturnType<typeof newLink>,
) {
  // Comes first: over the limit it throws, and no mail is made.
  const counted = await countMail(db, user.id, email);
  const name = nameInMail(school.name);
  const mail = {
    to: email,
    subject: `课岚网教师邀请：${name}`,
    text:
      `课岚网教师邀请：${name}邀请你以教师身份加入，${validDays} 天内有效：` +
      `${readSettings().siteAddress}/join-school.html#${token}\n如果你不在这所学校工作，请忽略这封邮件。`,
  };
  const { linkHashes } = schoolInvitations;
  // Finds the row just as long as it holds the hash of this link. Once a later mail was taken the
  // hash is gone, and a late outcome of this one changes nothing in the row.
  const isMeant = and(eq(schoolInvitations.id, id), arrayContains(linkHashes, [linkHash]));
  // Not sent yet: the caller runs this after the commit, with the database it is given then.
  return (database: Db) =>
    deliver(sendMail(database, mail), database, {
      // Cuts the list so that it starts at this link: of [a, b, c] with b taken, [b, c] remains.
      // The older a closes, while c, whose mail is still under way, stays. The expiry becomes
      // exactly that of this link.
      taken: (tx) =>
        tx
          .update(schoolInvitations)
          .set({
            linkHashes: sql`${linkHashes}[array_position(${linkHashes}, ${linkHash}):]`,
            expiresAt,
            emailSent: true,
          })
          .where(isMeant),
      // Takes out this hash alone: [a, b] with b refused becomes [a], and the link mailed before
      // goes on. The mail no longer counts against the limits.
      async refused(tx) {
        const others = sql`array_remove(${linkHashes}, ${linkHash})`;
        await tx.update(schoolInvitations).set({ linkHashes: others }).where(isMeant);
        for (const { name } of counted) await giveBack(tx, name);
      },
    });
}

/** A second invitation to the same address takes the place of the first. */
export async function inviteTeacher(
  db: Db,
  ctx: AccountContext,
  school: School,
  { email: typed, expiresInDays }: { email: string; expiresInDays: number },
) {
  const email = emailAddress(typed) ?? fail(400, 'EMAIL_INVALID', '请填写有效的教师邮箱。');
  // Finds members who have this address as a sign-in. One who signs in by phone alone isn't found
  // here; acceptInvitation then leaves her as she is.
  const [member] = await db
    .select({ id: organizationMembers.id })
    .from(organizationMembers)
    .innerJoin(loginIdentities, eq(loginIdentities.userId, organizationMembers.userId))
    .where(
      and(
        eq(organizationMembers.organizationId, school.id),
        eq(organizationMembers.status, 'ACTIVE'),
        eq(loginIdentities.kind, 'EMAIL'),
        eq(loginIdentities.subject, email),
      ),
    );
  if (member) fail(409, 'ALREADY_MEMBER', '这位教师已经是学校成员，不需要邀请');
  const link = newLink(expiresInDays);
  const { linkHash, expiresAt, renewed } = link;
  // Also set on renewal: the invitation then depends on the office of who sent it last, and moves
  // to the top of the list.
  const made = { createdBy: ctx.user.id, createdAt: new Date() };
  // The conflict covers pending rows alone: after an accepted or revoked invitation a new row is
  // added. An expired one is still stored as PENDING and is therefore renewed.
  const [invitation] = await db
    .insert(schoolInvitations)
    .values({
      organizationId: school.id,
      email,
      linkHashes: [linkHash],
      validDays: expiresInDays,
      expiresAt,
      ...made,
    })
    .onConflictDoUpdate({
      target: [schoolInvitations.organizationId, schoolInvitations.email],
      targetWhere: sql`status = 'PENDING'`,
      set: { ...renewed, ...made },
    })
    .returning();
  if (!invitation) throw new Error('no invitation was made');
  const mail = await send(db, ctx, school, invitation, link);
  await audit(db, ctx, { action: 'TEACHER_INVITED', target: invitation.id });
  // A refused mail is no error: the invitation stands, and emailSent is false.
  return new AnswerAfterCommit(async (database) => ({
    id: invitation.id,
    emailSent: (await mail(database)) === 'TAKEN',
  }));
}

/**
 * Test and write are one statement, so nobody can accept between them. An expired invitation
 * passes, as it is stored as PENDING, and one of another school counts as not found.
 */
async function changePending(db: Db, school: School, id: string, change: PgUpdateSetSource<typeof schoolInvitations>) {
  const isMeant = and(eq(schoolInvitations.id, id), eq(schoolInvitations.organizationId, school.id));
  const [changed] = await db
    .update(schoolInvitations)
    .set(change)
    .where(and(isMeant, eq(schoolInvitations.status, 'PENDING')))
    .returning();
  if (changed) return changed;
  // Nothing was changed: either the school has no such invitation, or it has one that is no longer
  // pending.
  if ((await db.$count(schoolInvitations, isMeant)) === 0) return notFound('邀请');
  return conflict('邀请已被接受或撤销，请刷新后查看');
}

/** As long again as at first, and from who sends it; the link mailed before no longer opens. */
export async function resendInvitation(db: Db, ctx: AccountContext, school: School, id: string) {
  const [present] = await db
    .select({ validDays: schoolInvitations.validDays })
    .from(schoolInvitations)
    .where(eq(schoolInvitations.id, id));
  // The fallback is for an unknown id, which changePending turns down next.
  const link = newLink(present?.validDays ?? 1);
  const invitation = await changePending(db, school, id, { ...link.renewed, createdBy: ctx.user.id });
  const mail = await send(db, ctx, school, invitation, link);
  await audit(db, ctx, { action: 'TEACHER_INVITED_AGAIN', target: id });
  return new AnswerAfterCommit(async (database) => ({ emailSent: (await mail(database)) === 'TAKEN' }));
}

export async function revokeInvitation(db: Db, ctx: AccountContext, school: School, id: string) {
  // The hashes may stay: findOpen accepts a link just while the present status is PENDING.
  await changePending(db, school, id, { status: 'REVOKED' });
  await audit(db, ctx, { action: 'TEACHER_INVITATION_REVOKED', target: id });
}
