import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict } from '#service/fail.ts';
import { classMemberships } from './tables.ts';

/**
 * Refuses a student who is not in the class now. Whoever does something for the same student waits here until the
 * transaction ends, and then reads what is left.
 */
export async function holdMember(db: Db, { classId, studentId }: { classId: string; studentId: string }) {
  const [member] = await db
    .select({ id: classMemberships.id })
    .from(classMemberships)
    .where(
      and(
        eq(classMemberships.classId, classId),
        eq(classMemberships.studentId, studentId),
        eq(classMemberships.status, 'ACTIVE'),
      ),
    )
    .for('update');
  if (!member) conflict('学生已不在这个班级');
}
