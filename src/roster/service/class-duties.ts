import { and, eq } from 'drizzle-orm';
import { subjects } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { compareNames } from '../model/name-order.ts';
import { classAccess, classes } from './tables.ts';

/** What a teacher is charged with in each class, apart from what a whole school or a department gives them. */
export async function classDuties(db: Db, userId: number) {
  const rows = await db
    .select({
      id: classAccess.sourceId,
      accountId: classAccess.accountId,
      classId: classAccess.classId,
      duty: classAccess.role,
      className: classes.name,
      subjectName: subjects.name,
    })
    .from(classAccess)
    .innerJoin(classes, eq(classes.id, classAccess.classId))
    .leftJoin(subjects, eq(subjects.id, classAccess.subjectId))
    .where(and(eq(classAccess.userId, userId), eq(classAccess.source, 'CLASS_STAFF')));
  return rows.sort((a, b) => compareNames(a.className, b.className) || a.id.localeCompare(b.id));
}
