/*
 * Lists a club's students, adds one, and moves one between current and former member. Both writes
 * go the same way: `openClub` checks the right and the club's state and locks its row, the
 * membership changes inside `keepChartInStep`, and an audit entry follows. They count on running
 * in one transaction, since the lock ends with it.
 */
import { and, asc, eq } from 'drizzle-orm';
import { keepChartInStep } from '#class_org/service/cadre/cadre-chart.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { ClubState } from '../../contract/clubs.ts';
import { holdSeenStudent } from '../hold-seen-student.ts';
import { memberships, openClub } from './clubs.ts';

/**
 * Checks no right of its own, so the caller has to demand MEMBER_VIEW first.
 */
export async function listClubMembers(
  db: Db,
  clubId: string,
  { status, limit, offset }: { status: ClubState; limit: number; offset: number },
) {
  // The join also serves the ARCHIVED condition, which reads the student's own status. The
  // membership id ends the sort order, so that two students with equal number and name keep their
  // places from page to page.
  const rows = await db
    .select({
      id: students.id,
      fullName: students.fullName,
      studentNo: students.studentNo,
      membershipId: classMemberships.id,
      membershipVersion: classMemberships.version,
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(and(eq(classMemberships.classId, clubId), eq(classMemberships.classType, 'CLUB'), memberships[status]))
    .orderBy(asc(students.studentNo), asc(students.fullName), asc(classMemberships.id))
    .limit(limit)
    .offset(offset);
  return rows.map((detail) => ({ detail }));
}

export async function addClubMember(
  db: Db,
  ctx: AccountContext,
  clubId: string,
  { studentId, reason }: { studentId: string; reason: string },
) {
  // The account is the one on the club's row, so the student is held in the account that owns the
  // club.
  const { accountId } = await openClub(db, ctx, clubId, 'MEMBER_MANAGE', 'ACTIVE');
  await holdSeenStudent(db, ctx, { accountId, studentId });
  // A row that breaks a unique rule is skipped and nothing is returned, so `joined` is undefined
  // for a student who is already in. A plain insert would raise a database error instead.
  const [joined] = await keepChartInStep(db, ctx, clubId, () =>
    db
      .insert(classMemberships)
      .values({ classId: clubId, classType: 'CLUB', studentId })
      .onConflictDoNothing()
      .returning({ id: classMemberships.id }),
  );
  if (!joined) fail(409, 'DUPLICATE', '学生已经在这个社团');
  await audit(db, ctx, { action: 'CLUB_MEMBER_ADDED', target: studentId, reason, details: { clubId } });
}

export async function changeClubMember(
  db: Db,
  ctx: AccountContext,
  { clubId, studentId }: { clubId: string; studentId: string },
  to: ClubState,
  { expectedMembershipVersion, reason }: { expectedMembershipVersion: number; reason: string },
) {
  await openClub(db, ctx, clubId, 'MEMBER_MANAGE', 'ACTIVE');
  // Looks for the state opposite to the wanted one: to archive, an ACTIVE row; to restore, the
  // last stay that was left. Archiving twice therefore ends in a conflict the second time.
  const [membership] = await db
    .select({ id: classMemberships.id })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(
      and(
        eq(classMemberships.classId, clubId),
        eq(classMemberships.studentId, studentId),
        memberships[to === 'ACTIVE' ? 'ARCHIVED' : 'ACTIVE'],
      ),
    );
  if (!membership) return conflict('成员状态已变化，请刷新后重试');
  // Not ARCHIVED: the roster would offer to delete the student for good.
  const change =
    to === 'ACTIVE' ? { status: 'ACTIVE' as const, leftAt: null } : { status: 'LEFT' as const, leftAt: new Date() };
  // The state was checked above; the version still catches a member who left and came back since
  // the caller read the list.
  await keepChartInStep(db, ctx, clubId, () =>
    updateVersioned(db, classMemberships, membership.id, expectedMembershipVersion, change),
  );
  const action = to === 'ACTIVE' ? 'CLUB_MEMBER_RESTORED' : 'CLUB_MEMBER_ARCHIVED';
  await audit(db, ctx, { action, target: studentId, reason, details: { clubId } });
}
