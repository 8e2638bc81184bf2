import { and, asc, eq } from 'drizzle-orm';
import { classes, classMemberships, classStaff, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { sampleBadges } from './badges/sample.ts';
import { sampleBehavior } from './behavior-stats/sample.ts';
import { sampleEvaluations } from './ledger/sample.ts';
import { sampleScheme, sampleShop } from './shop/sample.ts';

/** A class with the teacher who leads it, and its students by number. */
export interface SampleClass {
  accountId: string;
  classId: string;
  teacherId: number;
  studentIds: string[];
}

/** A term in every class: praise by the hour, a shop, pets, and what was noticed beside. */
export async function sampleGrowth(db: Db) {
  const led = await db
    .select({ accountId: classes.accountId, classId: classes.id, teacherId: classStaff.userId })
    .from(classes)
    .innerJoin(classStaff, and(eq(classStaff.classId, classes.id), eq(classStaff.role, 'OWNER')))
    .orderBy(asc(classes.code));
  const withScheme = new Set<string>();
  for (const [seed, found] of led.entries()) {
    const members = await db
      .select({ id: students.id })
      .from(classMemberships)
      .innerJoin(students, eq(students.id, classMemberships.studentId))
      .where(and(eq(classMemberships.classId, found.classId), eq(classMemberships.status, 'ACTIVE')))
      .orderBy(asc(students.studentNo));
    const sampleClass = { ...found, studentIds: members.map(({ id }) => id) };
    await sampleEvaluations(db, sampleClass, seed);
    await sampleShop(db, sampleClass, seed);
    await sampleBehavior(db, sampleClass, seed);
    await sampleBadges(db, sampleClass);
    const teacher = `${found.accountId} ${found.teacherId}`;
    if (!withScheme.has(teacher)) await sampleScheme(db, sampleClass);
    withScheme.add(teacher);
  }
}
