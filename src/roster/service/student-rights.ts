import { and, asc, eq, inArray, ne, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { ofStudent } from '#service/endpoint-options.ts';
import { fail, NO_RIGHT } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { allowedActions, type ClassAction, can } from '#service/rights.ts';
import { classMemberships } from './tables.ts';

interface Home {
  classId: string;
  classType: 'CLASS' | 'CLUB';
}

/** The classes of a student, the standard one first; of an archived one those that still list them. */
async function homesOf(db: Db, studentId: string): Promise<Home[]> {
  const homes = await db
    .select({ classId: classMemberships.classId, classType: classMemberships.classType })
    .from(classMemberships)
    .where(and(eq(classMemberships.studentId, studentId), ne(classMemberships.status, 'LEFT')))
    .orderBy(asc(classMemberships.classType)); // CLASS before CLUB
  if (homes.length === 0) fail(404, 'STUDENT_NOT_FOUND', '没有找到这名学生，可能已被删除');
  return homes;
}

async function mayInOneOf(db: Db, ctx: AccountContext, action: ClassAction, homes: Home[]): Promise<boolean> {
  for (const { classId } of homes) if (await can(db, ctx, action, { classId })) return true;
  return false;
}

const refuse = () => fail(...NO_RIGHT);

/** Asks the right in any of the student's classes: whoever teaches the student may see what the action shows. */
export async function demandForStudent(db: Db, ctx: AccountContext, action: ClassAction, studentId: string) {
  if (!(await mayInOneOf(db, ctx, action, await homesOf(db, studentId)))) refuse();
}

/** Whether the right is held in the class that keeps the student's file: the standard class, or else the clubs. */
export async function mayInStudentFile(db: Db, ctx: AccountContext, action: ClassAction, studentId: string) {
  const homes = await homesOf(db, studentId);
  const keepers = homes.filter(({ classType }) => classType === homes[0]?.classType);
  return mayInOneOf(db, ctx, action, keepers);
}

/**
 * The class that keeps the student's file, with what the user may do in it: nothing for who only leads a club. Refuses
 * who does not teach the student at all.
 */
export async function openStudentFile(db: Db, ctx: AccountContext, studentId: string) {
  const homes = await homesOf(db, studentId);
  const rights = await Promise.all(homes.map(({ classId }) => allowedActions(db, ctx, classId)));
  if (!rights.some((actions) => actions.includes('MEMBER_VIEW'))) refuse();
  const keepers = homes.flatMap((home, place) =>
    home.classType === homes[0]?.classType ? { ...home, actions: rights[place] ?? [] } : [],
  );
  const file = keepers.find(({ actions }) => actions.includes('MEMBER_VIEW')) ?? keepers[0];
  return file as Home & { actions: ClassAction[] };
}

export async function demandForStudentFile(db: Db, ctx: AccountContext, action: ClassAction, studentId: string) {
  if (!(await mayInStudentFile(db, ctx, action, studentId))) refuse();
}

/** For an endpoint: whoever has this right in the file of the student whom the address names. */
export const inStudentFile = (action: ClassAction) => ({
  ...ofStudent,
  may: ({ db, ctx, params }: { db: Db; ctx: AccountContext; params: { studentId: string } }) =>
    demandForStudentFile(db, ctx, action, params.studentId),
});

/** Of a membership: whether its class keeps the student's file. */
export const keepsFile = sql<boolean>`(${classMemberships.classType} = (
  select min(home.class_type) from class_memberships home
  where home.student_id = ${classMemberships.studentId} and home.status <> 'LEFT'))`; // CLASS before CLUB

/** Those of many students in whose file the user holds the right. A club lists also the students of colleagues. */
export async function withStudentFile(db: Db, ctx: AccountContext, action: ClassAction, studentIds: string[]) {
  const kept = await db
    .select({ studentId: classMemberships.studentId, classId: classMemberships.classId })
    .from(classMemberships)
    .where(and(inArray(classMemberships.studentId, studentIds), ne(classMemberships.status, 'LEFT'), keepsFile));
  const students = new Set<string>();
  for (const classId of new Set(kept.map((file) => file.classId))) {
    if (!(await can(db, ctx, action, { classId }))) continue;
    for (const file of kept) if (file.classId === classId) students.add(file.studentId);
  }
  return students;
}
