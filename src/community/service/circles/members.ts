/*
 * Brings teachers into a circle and out of it, by application, by invitation and by a manager's
 * decision. An invitation is a grant that holds an email address and a role; it is spent when its
 * addressee applies, when her application is decided and when she is removed. Managers' actions
 * check the caller's standing first, then change the membership row under a condition on its
 * status, so that a decision on an outdated view finds no row. Several steps write one after the
 * other and belong into one transaction.
 */
import { and, eq, gt, inArray, isNull, ne, sql } from 'drizzle-orm';
import { emailAddress } from '#core/service/identifiers.ts';
import { holdAdministrators } from '#core/service/leave-schools.ts';
import { loginIdentities, organizationMembers, organizations } from '#core/service/tables.ts';
import { giveBack, take } from '#service/allowances.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import { dropGrant, issueGrant } from '#service/grants.ts';
import { answerOnceMailed } from '#service/messages/deliver.ts';
import { nameInMail } from '#service/messages/name-in-mail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { readSettings } from '#service/settings.ts';
import { grants } from '#service/tables.ts';
import type { CircleRoleCode } from '../../contract/circles.ts';
import { demandTeacher } from './circles.ts';
import { demandManager, isCircle, isManager, standingIn, userOf } from './standing.ts';

const INVITATION = 'CIRCLE_INVITATION';
const INVITATION_DAYS = 14;

const rowOf = (circleId: string, userId: number) =>
  and(eq(organizationMembers.organizationId, circleId), eq(organizationMembers.userId, userId));

const addressesOf = (db: Db, userId: number) =>
  db
    .select({ address: loginIdentities.subject })
    .from(loginIdentities)
    .where(and(eq(loginIdentities.userId, userId), eq(loginIdentities.kind, 'EMAIL')));

/** Uses up what was sent to the addresses that she has confirmed, and answers the latest from who manages the circle now. */
async function takeInvitation(db: Db, circleId: string, userId: number): Promise<CircleRoleCode | undefined> {
  // Finding and spending are one statement, so two calls at once cannot both get the same
  // invitation. All open ones for this circle and her addresses are spent, not just the one whose
  // role is used.
  const taken = await db
    .update(grants)
    .set({ usedAt: new Date() })
    .where(
      and(
        eq(grants.kind, INVITATION),
        eq(grants.target, circleId),
        isNull(grants.usedAt),
        gt(grants.expiresAt, new Date()),
        inArray(sql`${grants.data} ->> 'email'`, addressesOf(db, userId)),
      ),
    )
    .returning();
  // The newest comes first, and one whose maker no longer manages the circle is passed over. If
  // the newest came from a manager who has since been demoted, the role of the one before it
  // counts; if none is left the result is undefined.
  for (const { userId: makerId, data } of taken.sort((a, b) => b.createdAt.getTime() - a.createdAt.getTime())) {
    const isValid = makerId !== null && isManager(await standingIn(db, circleId, makerId));
    if (isValid) return (data as { roleCode: CircleRoleCode }).roleCode;
  }
}

/** Who was invited is in at once, in the role that the invitation names. */
export async function applyToCircle(db: Db, userId: number, circleId: string) {
  await demandTeacher(db, userId);
  // Called for its 404 alone: a closed or unknown circle must stop her before an invitation is
  // spent.
  await standingIn(db, circleId, userId);
  const roleCode = await takeInvitation(db, circleId, userId);
  // An invitation makes her an active member with its role. Without one she waits as an applicant,
  // and `joinedAt` is cleared in case she had been a member before.
  const wish = roleCode
    ? { status: 'ACTIVE' as const, roleCodes: [roleCode as string], joinedAt: new Date() }
    : { status: 'APPLIED' as const, roleCodes: ['organization_teacher'], joinedAt: null };
  // There is one row per circle and person, so somebody who left or was rejected applies again in
  // her old row, with a new `createdAt`. An active member's row is not touched: applying again can
  // neither demote her nor put her back in the queue.
  await db
    .insert(organizationMembers)
    .values({ organizationId: circleId, userId, ...wish })
    .onConflictDoUpdate({
      target: [organizationMembers.organizationId, organizationMembers.userId],
      set: { ...wish, createdAt: new Date() },
      setWhere: ne(organizationMembers.status, 'ACTIVE'),
    });
}

/** Of two managers who decide at once the second is told. */
export async function decideApplication(
  db: Db,
  ctx: SessionContext,
  circleId: string,
  { userId: publicId, approve }: { userId: string; approve: boolean },
) {
  await demandManager(db, circleId, ctx.user.id);
  const userId = await userOf(db, publicId);
  // The status in the condition lets one decision through: the first moves the row away from
  // APPLIED, and the second matches nothing and gets the conflict below.
  const [decided] = await db
    .update(organizationMembers)
    .set(
      approve
        ? { status: 'ACTIVE', roleCodes: ['organization_teacher'], joinedAt: new Date() }
        : { status: 'REJECTED' },
    )
    .where(and(rowOf(circleId, userId), eq(organizationMembers.status, 'APPLIED')))
    .returning({ id: organizationMembers.id });
  if (!decided) conflict('这份申请已经处理过，请刷新后查看');
  // The role is ignored here. The call uses up open invitations, else a rejected teacher could
  // apply again and be let in by one of them.
  await takeInvitation(db, circleId, userId);
}

const address = (circleId: string) => `${readSettings().siteAddress}/workbench/community/circle/${circleId}`;

export async function inviteToCircle(
  db: Db,
  ctx: SessionContext,
  circleId: string,
  { email: typed, roleCode }: { email: string; roleCode: CircleRoleCode },
) {
  // The checks run from the manager's right over the address to the membership, and the allowance
  // is taken last, so that a refused request costs none of it.
  await demandManager(db, circleId, ctx.user.id);
  const email = emailAddress(typed) ?? fail(400, 'EMAIL_INVALID', '请填写有效的教师邮箱');
  // Only active members count. Somebody who has applied, left or been rejected can still be
  // invited, and may be found by any of her email identities.
  const [member] = await db
    .select({ id: organizationMembers.id })
    .from(organizationMembers)
    .innerJoin(loginIdentities, eq(loginIdentities.userId, organizationMembers.userId))
    .where(
      and(
        eq(organizationMembers.organizationId, circleId),
        eq(organizationMembers.status, 'ACTIVE'),
        eq(loginIdentities.kind, 'EMAIL'),
        eq(loginIdentities.subject, email),
      ),
    );
  if (member) fail(409, 'ALREADY_MEMBER', '这位教师已经在圈子里，不需要邀请');
  // Counted per inviting user over all her circles: 20 invitations in 24 * 60 = 1440 minutes.
  const mails = { name: `circle invitations of user ${ctx.user.id}`, most: 20, minutes: 24 * 60 };
  if (await take(db, mails)) fail(429, 'TOO_MANY_INVITATIONS', '今天发出的邀请已达上限，请明天再试');
  const [circle] = await db.select({ name: organizations.name }).from(organizations).where(isCircle(circleId));
  // 14 days are 14 * 86,400 = 1,209,600 seconds; the mail names the same constant in days.
  const lifeSeconds = INVITATION_DAYS * 86_400;
  const { id } = await issueGrant(db, {
    kind: INVITATION,
    target: circleId,
    userId: ctx.user.id,
    data: { email, roleCode },
    lifeSeconds,
  });
  const name = nameInMail(circle?.name ?? '');
  const mail = {
    to: email,
    subject: `课岚网学校圈邀请：${name}`,
    text:
      `课岚网学校圈邀请：${nameInMail(ctx.user.displayName)}老师邀请你加入「${name}」，` +
      `${INVITATION_DAYS} 天内有效：${address(circleId)}\n` +
      '登录后在圈子页面选择“加入圈子”。账号已绑定这个邮箱时无需等待审批。如果你不认识对方，请忽略这封邮件。',
  };
  // A refused mail must leave nothing behind: the grant is dropped and the allowance given back
  // under the same name it was taken from, both in the transaction handed in.
  return answerOnceMailed(mail, {
    async refused(tx) {
      await dropGrant(tx, id);
      await giveBack(tx, mails.name);
    },
  });
}

/** Whom a manager may change: everybody but the creator, and the last manager there is once the creator has gone. */
async function memberOf(
  db: Db,
  ctx: SessionContext,
  { circleId, publicId, losesRole }: { circleId: string; publicId: string; losesRole: boolean },
): Promise<number> {
  // Locked first: when two managers remove each other at once, the second has lost the role by the time it is her turn.
  const isOfCircle = eq(organizationMembers.organizationId, circleId);
  // Stays empty when no role is lost, which also switches off the check for the last manager
  // below.
  const managers = losesRole ? await holdAdministrators(db, isOfCircle, 'CIRCLE') : [];
  await demandManager(db, circleId, ctx.user.id);
  const userId = await userOf(db, publicId);
  const isCreator = and(isCircle(circleId), eq(organizations.creatorUserId, userId));
  // The creator is refused whatever her row says, since `standingIn` derives her role from the
  // circle and not from the role codes.
  if ((await db.$count(organizations, isCreator)) > 0) {
    conflict('圈子的创建人不能被移除，角色也不能修改');
  }
  // With managers A and B, B may go; with B alone the request fails. A plain teacher passes even
  // if there is one manager, because the ids differ.
  if (managers.length === 1 && managers[0]?.userId === userId) {
    fail(409, 'LAST_ADMIN', '圈子至少需要一位管理员，请先把其他成员设为管理员');
  }
  return userId;
}

export async function removeMember(db: Db, ctx: SessionContext, circleId: string, publicId: string) {
  // Removal always costs the role, so the managers are locked and counted even when the member
  // turns out to be a plain teacher.
  const userId = await memberOf(db, ctx, { circleId, publicId, losesRole: true });
  const removed = await db
    .update(organizationMembers)
    .set({ status: 'LEFT', leftAt: new Date() })
    .where(and(rowOf(circleId, userId), eq(organizationMembers.status, 'ACTIVE')))
    .returning({ id: organizationMembers.id });
  // Somebody who is no active member is no error: a repeated removal ends here and leaves no
  // second audit entry.
  if (removed.length === 0) return;
  await takeInvitation(db, circleId, userId); // else an old one would let her in again
  await audit(db, ctx, { action: 'CIRCLE_MEMBER_REMOVED', target: circleId, details: { userId } });
}

export async function setMemberRole(
  db: Db,
  ctx: SessionContext,
  circleId: string,
  publicId: string,
  roleCode: CircleRoleCode,
) {
  // Making somebody a manager cannot leave the circle without one, so only the other roles need
  // the lock and the count.
  const losesRole = roleCode !== 'organization_admin';
  const userId = await memberOf(db, ctx, { circleId, publicId, losesRole });
  // The new role replaces the whole list of codes; it is not added to it.
  const [changed] = await db
    .update(organizationMembers)
    .set({ roleCodes: [roleCode] })
    .where(and(rowOf(circleId, userId), eq(organizationMembers.status, 'ACTIVE')))
    .returning({ id: organizationMembers.id });
  if (!changed) conflict('这位教师已不在圈子里，请刷新后查看');
  await audit(db, ctx, { action: 'CIRCLE_ROLE_CHANGED', target: circleId, details: { userId, roleCode } });
}
