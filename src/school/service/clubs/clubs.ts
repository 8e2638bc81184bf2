/*
 * Keeps clubs, which are rows of `classes` with type CLUB: lists those a teacher reaches, makes
 * them, archives and restores them. `memberships` holds the conditions for current and former
 * members; the counts here and the member list share them, so the two agree, and a query that uses
 * them must join `students`. Changes to an existing club start with `openClub`, which checks the
 * right, locks the row and compares the state. What follows it has to run in the same transaction.
 */
import { and, asc, eq, type SQL, sql } from 'drizzle-orm';
import { termOf, todayIn } from '#core/service/catalogue.ts';
import { accounts } from '#core/service/tables.ts';
import { createClass } from '#roster/service/classes.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { type ClassAction, demand, isHeldBy, reachedClasses } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { ClubState } from '../../contract/clubs.ts';

/** Who has left a club can come back, unless archived as a student. Of several stays the last one counts. */
export const memberships: Record<ClubState, SQL> = {
  ACTIVE: sql`${classMemberships.status} = 'ACTIVE'`,
  ARCHIVED: sql`${classMemberships.status} = 'LEFT' and ${students.status} <> 'ARCHIVED' and not exists (
    select from class_memberships later
    where later.class_id = ${classMemberships.classId} and later.student_id = ${classMemberships.studentId}
      and (later.status = 'ACTIVE' or (later.joined_at, later.id) > (${classMemberships.joinedAt}, ${classMemberships.id})))`,
};

export async function listClubs(
  db: Db,
  ctx: AccountContext,
  { status, limit, offset }: { status: ClubState; limit: number; offset: number },
) {
  // Joined below, this limits the list to classes the caller reaches and brings her roles in each,
  // so no separate check of rights is needed.
  const reached = reachedClasses(db, ctx);
  // A subquery that runs for the club of the outer row. A student who joined and left twice has
  // two LEFT rows, but the earlier one has a later stay beside it, so she counts once as a former
  // member. `mapWith` makes a number of the count, which Postgres returns as a bigint.
  const count = (state: ClubState) =>
    sql<number>`(${db
      .select({ count: sql`count(*)` })
      .from(classMemberships)
      .innerJoin(students, eq(students.id, classMemberships.studentId))
      .where(and(eq(classMemberships.classId, classes.id), memberships[state]))})`.mapWith(Number);
  const rows = await db
    .select({
      id: classes.id,
      name: classes.name,
      status: classes.status,
      version: classes.version,
      activeMemberCount: count('ACTIVE'),
      archivedMemberCount: count('ARCHIVED'),
      roles: reached.roles,
      organizationId: accounts.organizationId,
    })
    .from(classes)
    .innerJoin(reached, eq(reached.classId, classes.id))
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .where(and(eq(classes.type, 'CLUB'), eq(classes.status, status)))
    .orderBy(asc(classes.name), asc(classes.id))
    .limit(limit)
    .offset(offset);
  return rows.map(({ roles, organizationId, ...club }) => {
    // One role that holds the right is enough.
    const may = (action: ClassAction) => roles.some((role) => isHeldBy(action, role));
    // These states match the ones `openClub` asks for. A leader sees just RESTORE on an archived
    // club, since members and staff can't be changed until it is active again.
    const actions = {
      ARCHIVE: club.status === 'ACTIVE' && may('SPACE_ARCHIVE'),
      RESTORE: club.status === 'ARCHIVED' && may('SPACE_ARCHIVE'),
      MANAGE_MEMBERS: club.status === 'ACTIVE' && may('MEMBER_MANAGE'),
      // In a personal account colleagues come by a link.
      MANAGE_STAFF: club.status === 'ACTIVE' && organizationId !== null && may('STAFF_MANAGE'),
    };
    const allowedActions = Object.entries(actions).flatMap(([action, isAllowed]) => (isAllowed ? [action] : []));
    return { detail: { ...club, allowedActions } };
  });
}

/** Who makes a club leads it. */
export async function createClub(db: Db, ctx: AccountContext, name: string) {
  const { id: accountId, timeZone } = ctx.account;
  // The school year that today falls in, by the account's time zone, gives its first four
  // characters to the code: 2026 and 合唱团 make 2026-合唱团.
  const year = (await termOf(db, accountId, todayIn(timeZone)))?.year.name.slice(0, 4);
  const club = { name, code: `${year}-${name}`, groupType: 'CLUB' } as const;
  return createClass(db, { accountId, userId: ctx.user.id }, club);
}

/** The club, held until the transaction ends; for who may do this in it. */
export async function openClub(db: Db, ctx: AccountContext, clubId: string, action: ClassAction, status: ClubState) {
  // Comes before the row is read, so that a caller without the right is turned away before she
  // learns the club's state.
  await demand(db, ctx, action, { classId: clubId });
  // This lock makes a second change to the same club wait, yet lets through inserts that merely
  // refer to the row by a foreign key. The id of an ordinary class finds nothing here.
  const [club] = await db
    .select({ accountId: classes.accountId, status: classes.status })
    .from(classes)
    .where(and(eq(classes.id, clubId), eq(classes.type, 'CLUB')))
    .for('no key update');
  if (!club) return notFound('社团');
  // `status` is the state the club must be in now, not the one it is to get.
  if (club.status !== status) {
    conflict(status === 'ACTIVE' ? '社团已归档，请刷新后重试' : '社团没有归档，请刷新后重试');
  }
  return club;
}

/** An archived club keeps its members and all that was recorded in it. */
export async function changeClubState(
  db: Db,
  ctx: AccountContext,
  clubId: string,
  to: ClubState,
  { expectedVersion, reason }: { expectedVersion: number; reason: string },
) {
  await openClub(db, ctx, clubId, 'SPACE_ARCHIVE', to === 'ACTIVE' ? 'ARCHIVED' : 'ACTIVE');
  // A club archived and restored in the meantime has the right state again; the version still
  // tells that it changed.
  await updateVersioned(db, classes, clubId, expectedVersion, { status: to });
  await audit(db, ctx, { action: to === 'ACTIVE' ? 'CLUB_RESTORED' : 'CLUB_ARCHIVED', target: clubId, reason });
}
