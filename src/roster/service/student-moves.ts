/*
 * Moves a student between classes, archives, restores and deletes. Each operation first locks the
 * student's row and checks whether the student is archived, then passes the version the caller
 * expects to `updateVersioned`, and only then touches memberships or removes anything. Archiving
 * and restoring depend on each other through one timestamp: the clubs to return to are those whose
 * `leftAt` equals the student's `archivedAt`.
 */
import { and, eq, ne, sql } from 'drizzle-orm';
import { keepChartInStep } from '#class_org/service/cadre/cadre-chart.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { StudentDeletion, StudentRestoring, StudentTransfer } from '../contract.ts';
import { holdClass } from './classes.ts';
import { type Forgetting, removeStudents } from './remove-students.ts';
import { classes, classMemberships, students } from './tables.ts';

/** Only a student who was archived can come back or go for good, and only another can be archived. */
async function demandArchived(db: Db, studentId: string, isArchived: boolean) {
  // The lock makes a second move of the same student wait, so that it checks the status the first
  // one left behind.
  const [student] = await db
    .select({ status: students.status, fullName: students.fullName, archivedAt: students.archivedAt })
    .from(students)
    .where(eq(students.id, studentId))
    .for('update');
  // A student who isn't found counts as not archived: a conflict when an archived one is demanded,
  // otherwise `undefined` is returned.
  if ((student?.status === 'ARCHIVED') !== isArchived) {
    conflict(isArchived ? '学生不在已归档名单中，请刷新后重试' : '学生已归档，请刷新后重试');
  }
  return student;
}

async function joinClass(db: Db, studentId: string, classId: string) {
  const { type } = await holdClass(db, classId);
  await db.insert(classMemberships).values({ studentId, classId, classType: type });
}

/** From one standard class to another, or into a first one. Clubs stay as they are. */
export async function transferStudent(db: Db, studentId: string, move: StudentTransfer) {
  const { type } = await holdClass(db, move.targetClassId);
  if (type !== 'CLASS') conflict('转班只能转入行政班，流动班请在该班名册中添加学生');
  await demandArchived(db, studentId, false);
  const [present] = await db
    .select({ id: classMemberships.id, classId: classMemberships.classId })
    .from(classMemberships)
    .where(
      and(
        eq(classMemberships.studentId, studentId),
        eq(classMemberships.classType, 'CLASS'),
        eq(classMemberships.status, 'ACTIVE'),
      ),
    );
  if (present?.classId === move.targetClassId) conflict('学生已经在这个班级');
  // Sets no field of the student; the call is there for the expected version.
  await updateVersioned(db, students, studentId, move.expectedStudentVersion, {});
  // Without a standard class there is nothing to leave, and `expectedMembershipVersion` goes
  // unused.
  if (present) {
    const left = { status: 'LEFT' as const, leftAt: new Date() };
    await updateVersioned(db, classMemberships, present.id, move.expectedMembershipVersion, left);
  }
  await joinClass(db, studentId, move.targetClassId);
}

/** The student leaves every class. The class that kept the file goes on listing it. */
export async function archiveStudent(db: Db, studentId: string, expectedVersion: number) {
  await demandArchived(db, studentId, false);
  // One instant for the student and the memberships. Two separate readings of the clock would
  // differ, and `restoreStudent` would no longer find the clubs.
  const now = new Date();
  await updateVersioned(db, students, studentId, expectedVersion, { status: 'ARCHIVED', archivedAt: now });
  // For a student in a class and a club the minimum is CLASS, so the class becomes ARCHIVED and
  // the club LEFT. With clubs alone, they all become ARCHIVED. The subquery still sees the
  // memberships as they were before this update.
  const isHome = sql`${classMemberships.classType} = (
    select min(class_type) from class_memberships home where home.student_id = ${studentId} and home.status = 'ACTIVE')`;
  await db
    .update(classMemberships)
    .set({ status: sql`case when ${isHome} then 'ARCHIVED' else 'LEFT' end`, leftAt: now })
    .where(and(eq(classMemberships.studentId, studentId), eq(classMemberships.status, 'ACTIVE')));
}

/** Into a class, and back into the clubs that the archiving ended, with the offices that their charts have kept. */
export async function restoreStudent(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  { targetClassId, expectedStudentVersion }: StudentRestoring,
) {
  const comeBackTo = (classId: string) => keepChartInStep(db, ctx, classId, () => joinClass(db, studentId, classId));
  const { archivedAt } = (await demandArchived(db, studentId, true)) ?? {};
  await updateVersioned(db, students, studentId, expectedStudentVersion, { status: 'ACTIVE', archivedAt: null });
  // `leftAt` stays untouched, so a club that was ARCHIVED can still be found by its time below.
  await db
    .update(classMemberships)
    .set({ status: 'LEFT' })
    .where(and(eq(classMemberships.studentId, studentId), eq(classMemberships.status, 'ARCHIVED')));
  await comeBackTo(targetClassId);
  if (!archivedAt) return;
  // A club left earlier has another `leftAt` and isn't rejoined. The target class is excluded
  // because the student has just joined it. Locking in the order of ids keeps two restorings from
  // waiting on each other's clubs.
  const clubs = await db
    .select({ id: classes.id })
    .from(classes)
    .innerJoin(classMemberships, eq(classMemberships.classId, classes.id))
    .where(
      and(
        eq(classMemberships.studentId, studentId),
        eq(classMemberships.leftAt, archivedAt),
        eq(classes.type, 'CLUB'),
        eq(classes.status, 'ACTIVE'),
        ne(classes.id, targetClassId),
      ),
    )
    .orderBy(classes.id)
    .for('share');
  for (const { id } of clubs) await comeBackTo(id);
}

/** With everything that is kept of the student. The typed name protects from a slip of the hand. */
export async function deleteStudent(
  db: Db,
  studentId: string,
  { confirmationName, expectedStudentVersion }: StudentDeletion,
  forgettings: Forgetting[],
) {
  const student = await demandArchived(db, studentId, true);
  // Spaces around the typed name are forgiven, any other difference is not.
  if (student?.fullName !== confirmationName.trim()) fail(400, 'NAME_MISMATCH', '输入的姓名与学生姓名不一致');
  await updateVersioned(db, students, studentId, expectedStudentVersion, {});
  await removeStudents(db, [studentId], forgettings);
}
