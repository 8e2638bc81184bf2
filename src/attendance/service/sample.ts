/*
 * Runs the attendance samplers against a database in sequence: sampleRolls once, then
 * sampleFollowups and sampleGuardians for one class after another. listMembers reads the members
 * of a class once per round, and that same array feeds both samplers, so they work from one list
 * in one order.
 */
import { asc, eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { sampleFollowups } from './followups/sample.ts';
import { sampleGuardians } from './guardian-campaigns/sample.ts';
import { sampleRolls } from './sample-rolls.ts';

/** By student number. */
const listMembers = (db: Db, classId: string) =>
  db
    .select({ id: students.id, name: students.fullName, relation: students.guardianRelation })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(isInClass(classId))
    .orderBy(asc(students.studentNo));

export type SampleMember = Awaited<ReturnType<typeof listMembers>>[number];

export async function sampleAttendance(db: Db, people: SamplePeople, [schoolClassId = '']: string[]) {
  const { lin } = people;
  await sampleRolls(db, people);
  const own = await db.select({ id: classes.id }).from(classes).where(eq(classes.accountId, lin.accountId));
  // With two classes under lin's account this makes three rounds; schoolClassId comes last and is
  // not looked up by account.
  for (const classId of [...own.map(({ id }) => id), schoolClassId]) {
    const members = await listMembers(db, classId);
    await sampleFollowups(db, classId, lin.userId, members);
    await sampleGuardians(db, classId, lin.userId, members);
  }
}
