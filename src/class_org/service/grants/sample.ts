/*
 * Inserts three cadre grants for one sample class: a monitor, a course representative for 数学 and a
 * group leader whose grant runs out.
 */
import { and, eq } from 'drizzle-orm';
import { subjects } from '#core/service/tables.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { CadreGrantDefaultAbilities } from '../../contract/cadre-grants.ts';
import { cadreGrants } from '../tables.ts';

const MONTH_MS = 30 * 86_400_000;

/** What 班长, a 科代表 and the leader of a group may do. */
export async function sampleGrants(db: Db, { accountId, classId, teacherId, studentIds }: SampleClass) {
  const [mathematics] = await db
    .select({ id: subjects.id })
    .from(subjects)
    .where(and(eq(subjects.accountId, accountId), eq(subjects.name, '数学')));
  // The cast hides that a missing place gives undefined: index 33 needs a class of at least 34
  // students.
  const [monitor, courseRep, leader] = [studentIds[0], studentIds[33], studentIds[5]] as [string, string, string];
  // Spreading the defaults gives each row its own array, so changing a row's abilities cannot
  // alter the shared list.
  const grant = (studentId: string, role: keyof typeof CadreGrantDefaultAbilities) => ({
    classId,
    studentId,
    role,
    abilities: [...CadreGrantDefaultAbilities[role]],
    grantedBy: teacherId,
  });
  // Only the group leader's grant ends, 2,592,000,000 ms after the insert.
  await db
    .insert(cadreGrants)
    .values([
      grant(monitor, 'MONITOR'),
      { ...grant(courseRep, 'COURSE_REP'), subjectId: mathematics?.id },
      { ...grant(leader, 'GROUP_LEADER'), expiresAt: new Date(Date.now() + MONTH_MS) },
    ]);
}
