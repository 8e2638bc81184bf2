import { and, eq, inArray, type SQLWrapper } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict } from '#service/fail.ts';
import { classMemberships } from './tables.ts';

/** Of a membership: whose student is in the class now, or in one of these. */
export const isInClass = (classId: string | string[] | SQLWrapper) =>
  and(
    Array.isArray(classId) ? inArray(classMemberships.classId, classId) : eq(classMemberships.classId, classId),
    eq(classMemberships.status, 'ACTIVE'),
  );

/** Refuses a student who is not in the class now, or a list with such a one. */
export async function demandInClass(db: Db, classId: string, chosen: string | string[]) {
  const ids = [chosen].flat();
  if (ids.length === 0) return;
  const present = await db.$count(classMemberships, and(isInClass(classId), inArray(classMemberships.studentId, ids)));
  const who = Array.isArray(chosen) ? '有学生' : '学生';
  if (present < ids.length) conflict(`${who}已不在这个班级，请刷新名单后重新选择`);
}

/**
 * Refuses a student who is not in the class now. Whoever does something for the same student waits here until the
 * transaction ends, and then reads what is left. Nothing else locks who is in a class: two writes could wait for each
 * other.
 */
export async function holdInClass(db: Db, { classId, studentId }: { classId: string; studentId: string }) {
  const [member] = await db
    .select({ id: classMemberships.id })
    .from(classMemberships)
    .where(and(isInClass(classId), eq(classMemberships.studentId, studentId)))
    .for('update');
  if (!member) conflict('学生已不在这个班级');
}
