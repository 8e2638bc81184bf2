import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { escapeHtml } from '#service/html-page.ts';
import { classes, classMemberships, students } from './tables.ts';

// For the pages that stand in for the students' programs on this machine.

export const option = (value: string, label: string, chosen: string) =>
  `<option value="${value}"${value === chosen ? ' selected' : ''}>${escapeHtml(label)}</option>`;

/** Every student of every class, to choose whom one wants to be. */
export async function childOptions(db: Db, chosen: string) {
  const children = await db
    .select({ id: students.id, name: students.fullName, className: classes.name })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(and(eq(classMemberships.status, 'ACTIVE'), eq(classes.status, 'ACTIVE')))
    .orderBy(asc(classes.name), asc(classes.id), asc(students.studentNo), asc(students.id));
  const options = children.map(({ id, name, className }) => option(id, `${className} ${name}`, chosen));
  return option('', '请选择学生', chosen) + options.join('');
}
