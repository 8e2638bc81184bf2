import { and, eq, inArray, ne, notExists, or, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can } from '#service/rights.ts';
import { isSchoolNumber } from '../../model/import/cell-values.ts';
import { classes, classMemberships, students } from '../tables.ts';
import type { KnownStudent } from './decide-rows.ts';

const withNumber = (ctx: AccountContext, studentNumbers: string[]) =>
  and(eq(students.accountId, ctx.account.id), sql`${students.studentNo} = any(${sql.param(studentNumbers)})`);

/** Until the transaction ends, nobody else moves, archives or changes these students. */
export async function holdStudents(db: Db, ctx: AccountContext, studentNumbers: string[]) {
  const held = withNumber(ctx, studentNumbers);
  await db.select({ id: students.id }).from(students).where(held).orderBy(students.id).for('update');
}

/**
 * The students of the class, and those of the account with one of these numbers. Those of a class in the recycle bin are
 * not known.
 */
export async function findKnownStudents(
  db: Db,
  ctx: AccountContext,
  classId: string,
  studentNumbers: string[],
): Promise<KnownStudent[]> {
  const inClass = db
    .select({ id: classMemberships.studentId })
    .from(classMemberships)
    .where(and(eq(classMemberships.classId, classId), eq(classMemberships.status, 'ACTIVE')));
  const rows = await db
    .select({ student: students, membership: classMemberships })
    .from(students)
    .innerJoin(classMemberships, eq(classMemberships.studentId, students.id))
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(
      and(
        or(withNumber(ctx, studentNumbers), inArray(students.id, inClass)),
        ne(classMemberships.status, 'LEFT'),
        eq(classes.status, 'ACTIVE'),
      ),
    );
  const changeable = await changeableClasses(db, ctx, new Set(rows.map(({ membership }) => membership.classId)));

  const byStudent = new Map<string, typeof rows>();
  for (const row of rows) byStudent.set(row.student.id, [...(byStudent.get(row.student.id) ?? []), row]);
  const inClasses = [...byStudent.values()].flatMap((ofStudent) => {
    const [first] = ofStudent;
    if (!first) return [];
    const memberships = ofStudent.map(({ membership }) => membership);
    const here = memberships.find((membership) => membership.classId === classId && membership.status === 'ACTIVE');
    const home = memberships.find(({ classType }) => classType === 'CLASS');
    const keepers = home ? [home] : memberships;
    return {
      ...first.student,
      isArchived: first.student.status === 'ARCHIVED',
      isProvisional: first.student.status === 'PROVISIONAL',
      isLeftOver: false,
      membership: here ?? null,
      otherClassMembershipId: home && home.classId !== classId ? home.id : null,
      mayChange: keepers.some((keeper) => changeable.has(keeper.classId)),
    };
  });
  return [...inClasses, ...(await findLeftOver(db, ctx, studentNumbers.filter(isSchoolNumber)))];
}

/**
 * A school keeps the files of children whose class was deleted for good, or who were in a club alone and have left it.
 * Whoever imports them again takes these up, by a number that only one of them can have had.
 */
async function findLeftOver(db: Db, ctx: AccountContext, studentNumbers: string[]): Promise<KnownStudent[]> {
  const present = db
    .select({ id: classMemberships.id })
    .from(classMemberships)
    .where(and(eq(classMemberships.studentId, students.id), ne(classMemberships.status, 'LEFT')));
  const rows = await db
    .select({
      student: students,
      lastLeftAt: sql`(select max(left_at) from class_memberships where student_id = students.id)`.mapWith(
        classMemberships.leftAt,
      ),
    })
    .from(students)
    .where(and(withNumber(ctx, studentNumbers), notExists(present)));
  return rows.map(({ student, lastLeftAt }) => ({
    ...student,
    archivedAt: student.archivedAt ?? lastLeftAt,
    isArchived: false,
    isProvisional: true,
    isLeftOver: true,
    membership: null,
    otherClassMembershipId: null,
    mayChange: true,
  }));
}

/** The classes whose students the teacher may change. */
async function changeableClasses(db: Db, ctx: AccountContext, classIds: Set<string>): Promise<Set<string>> {
  const changeable = new Set<string>();
  for (const classId of classIds) if (await can(db, ctx, 'MEMBER_MANAGE', { classId })) changeable.add(classId);
  return changeable;
}
