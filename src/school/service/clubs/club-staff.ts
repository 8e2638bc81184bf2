/*
 * Lists the teachers of a club, adds an advisor from the school's own teachers and removes one.
 * Their places are rows of `classStaff`, which classes use as well, so the helpers from the
 * collaboration folder read, hold and remove them. Both changes pass `openClub` first and so need
 * STAFF_MANAGE and an active club.
 */
import { and, eq, sql } from 'drizzle-orm';
import { organizationMembers } from '#core/service/tables.ts';
import { classStaff } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can } from '#service/rights.ts';
import { holdClassStaff, placeOf, removeMember, staffOf } from '../collaboration/staff.ts';
import { openClub } from './clubs.ts';

/** Who leads the club, and who advises it. */
export async function listClubStaff(db: Db, ctx: AccountContext, clubId: string) {
  // In a personal account no row offers ARCHIVE, whatever rights the caller has.
  const mayManage = (await can(db, ctx, 'STAFF_MANAGE', { classId: clubId })) && ctx.account.organization !== null;
  const rows = await staffOf(db, clubId);
  return rows
    .filter(({ isOver }) => !isOver)
    .map(({ staff: { id, role, version }, displayName }) => ({
      id,
      displayName,
      role: role === 'OWNER' ? '负责人' : '指导教师',
      version,
      allowedActions: mayManage && role !== 'OWNER' ? ['ARCHIVE'] : [],
    }));
}

export async function addAdvisor(db: Db, ctx: AccountContext, clubId: string, userId: number) {
  await openClub(db, ctx, clubId, 'STAFF_MANAGE', 'ACTIVE');
  const { organization } = ctx.account;
  if (!organization) return conflict('个人账号请在“教师协作”中用链接邀请指导教师');
  // The most a 32-bit integer holds is 2147483647, so an eleven-digit number can't be compared as
  // one. As text it matches no row and gets the same answer as an unknown teacher.
  const [member] = await db
    .select({ id: organizationMembers.id })
    .from(organizationMembers)
    .where(
      and(
        eq(organizationMembers.organizationId, organization.id),
        eq(sql`${organizationMembers.userId}::text`, String(userId)), // it is typed: a phone number is too large for one
        eq(organizationMembers.status, 'ACTIVE'),
      ),
    );
  if (!member) fail(400, 'INVALID_INPUT', '没有找到这位教师，只能添加本校教师');
  // The club's row is locked by now: of two requests for the same teacher the second waits in
  // `openClub` and then finds her place here.
  if (await placeOf(db, clubId, userId)) fail(409, 'DUPLICATE', '这位教师已经在这个社团');
  const { today } = await holdClassStaff(db, clubId);
  const advising = { role: 'MEMBER', duty: 'ASSISTANT', sourceType: 'CLUB_ADVISOR', validFrom: today } as const;
  await db.insert(classStaff).values({ classId: clubId, userId, ...advising });
  await audit(db, ctx, { action: 'CLUB_ADVISOR_ADDED', target: clubId, details: { userId } });
}

export async function removeAdvisor(
  db: Db,
  ctx: AccountContext,
  { clubId, advisorId }: { clubId: string; advisorId: string },
  { expectedVersion, reason }: { expectedVersion: number; reason: string },
) {
  await openClub(db, ctx, clubId, 'STAFF_MANAGE', 'ACTIVE');
  // A club's id serves as the class id. The leader's place is refused with a 409.
  await removeMember(db, ctx, { classId: clubId, staffId: advisorId }, expectedVersion, reason);
}
