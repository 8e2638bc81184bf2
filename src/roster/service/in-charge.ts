import { eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { type ClassRole, isHeldBy } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';

const rolesIn = (db: Db, classId: string) =>
  db
    .selectDistinct({ userId: classAccess.userId, role: classAccess.role })
    .from(classAccess)
    .where(eq(classAccess.classId, classId));

function inCharge(people: { userId: number; role: ClassRole }[]): number[] {
  const holding = (wanted: ClassRole) => people.flatMap(({ userId, role }) => (role === wanted ? [userId] : []));
  const homeroom = holding('HOMEROOM');
  return homeroom.length > 0 ? homeroom : holding('ORG_ADMIN');
}

/** The homeroom teachers of a class; the school's administrators only while it has none. */
export const inChargeOf = async (db: Db, classId: string) => inCharge(await rolesIn(db, classId));

/**
 * Who is told about something that a teacher has begun in a class: the teacher, or those in charge once she has left
 * it.
 */
export async function concernedBy(db: Db, classId: string, teacherId: number): Promise<number[]> {
  const people = await rolesIn(db, classId);
  const stillTeaches = people.some(({ userId, role }) => userId === teacherId && isHeldBy('STUDENT_REMIND', role));
  return stillTeaches ? [teacherId] : inCharge(people);
}
