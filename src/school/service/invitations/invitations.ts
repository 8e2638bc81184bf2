import { and, desc, eq, getTableColumns, sql } from 'drizzle-orm';
import { emailAddress } from '#core/service/identifiers.ts';
import { loginIdentities, organizationMembers, organizations } from '#core/service/tables.ts';
import { take } from '#service/allowances.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { hashOf, newToken } from '#service/grants.ts';
import { nameInMail, putInOutbox } from '#service/outbox.ts';
import type { AccountContext } from '#service/request-context.ts';
import { administersSchool } from '#service/rights.ts';
import { readSettings } from '#service/settings.ts';
import type { InvitationStatus } from '../../contract/invitations.ts';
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
export async function listInvitations(db: Db, ctx: AccountContext) {
  const { organization } = ctx.account;
  if (!organization || !administersSchool(ctx)) return { contexts: [], invitations: [] };
  const [school] = await db
    .select({ creatorUserId: organizations.creatorUserId })
    .from(organizations)
    .where(eq(organizations.id, organization.id));
  const relationship = school?.creatorUserId === ctx.user.id ? 'OWNER' : 'COLLABORATOR';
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
      expiresAt: row.expiresAt,
      createdAt: row.createdAt,
    })),
  };
}

/** What makes a link: the token goes into the mail alone. */
function newLink(validDays: number) {
  const token = newToken();
  return {
    token,
    validity: { tokenHash: hashOf(token), validDays, expiresAt: new Date(Date.now() + validDays * DAY_MS) },
  };
}

const DAY_MINUTES = 24 * 60;

/** Anybody can found a school: its mails must not pester others. A large one invites all its staff on one day. */
async function countMail(db: Db, userId: number, email: string) {
  const ofUser = { name: `school invitations of user ${userId}`, most: 500, minutes: DAY_MINUTES };
  const toAddress = { name: `school invitations of user ${userId} to ${email}`, most: 5, minutes: DAY_MINUTES };
  for (const allowance of [ofUser, toAddress]) {
    if (await take(db, allowance)) fail(429, 'TOO_MANY_INVITATIONS', '今天发出的邀请已达上限，请明天再试');
  }
}

/** Behind the # the token reaches no server and no log. */
async function send(
  db: Db,
  { user }: AccountContext,
  school: School,
  { email, validDays, token }: Pick<Invitation, 'email' | 'validDays'> & { token: string },
) {
  await countMail(db, user.id, email);
  await putInOutbox(db, {
    channel: 'MAIL',
    recipient: email,
    text:
      `课岚网教师邀请：${nameInMail(school.name)}邀请你以教师身份加入，${validDays} 天内有效：` +
      `${readSettings().siteAddress}/join-school.html#${token}\n如果你不在这所学校工作，请忽略这封邮件。`,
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
  const { token, validity } = newLink(expiresInDays);
  const renewed = { ...validity, createdBy: ctx.user.id, createdAt: new Date() };
  const [invitation] = await db
    .insert(schoolInvitations)
    .values({ organizationId: school.id, email, ...renewed })
    .onConflictDoUpdate({
      target: [schoolInvitations.organizationId, schoolInvitations.email],
      targetWhere: sql`status = 'PENDING'`,
      set: renewed,
    })
    .returning();
  if (!invitation) throw new Error('no invitation was made');
  await send(db, ctx, school, { ...invitation, token });
  await audit(db, ctx, { action: 'TEACHER_INVITED', target: invitation.id });
  return { id: invitation.id, emailSent: true };
}

async function changePending(
  db: Db,
  school: School,
  id: string,
  change: Partial<typeof schoolInvitations.$inferInsert>,
) {
  const isMeant = and(eq(schoolInvitations.id, id), eq(schoolInvitations.organizationId, school.id));
  const [changed] = await db
    .update(schoolInvitations)
    .set(change)
    .where(and(isMeant, eq(schoolInvitations.status, 'PENDING')))
    .returning();
  if (changed) return changed;
  if ((await db.$count(schoolInvitations, isMeant)) === 0) return notFound('邀请');
  return conflict('邀请已被接受或撤销，请刷新后查看');
}

/** As long again as at first, and from who sends it; the link mailed before no longer opens. */
export async function resendInvitation(db: Db, ctx: AccountContext, school: School, id: string) {
  const [present] = await db
    .select({ validDays: schoolInvitations.validDays })
    .from(schoolInvitations)
    .where(eq(schoolInvitations.id, id));
  const { token, validity } = newLink(present?.validDays ?? 1);
  const invitation = await changePending(db, school, id, { ...validity, createdBy: ctx.user.id });
  await send(db, ctx, school, { ...invitation, token });
  await audit(db, ctx, { action: 'TEACHER_INVITED_AGAIN', target: id });
  return { emailSent: true };
}

export async function revokeInvitation(db: Db, ctx: AccountContext, school: School, id: string) {
  await changePending(db, school, id, { status: 'REVOKED' });
  await audit(db, ctx, { action: 'TEACHER_INVITATION_REVOKED', target: id });
}
