/*
 * Fills a sample school with units, links its classes to their grades and grants a few teachers
 * access to the first grade. It reads classes and teachers that must already be in the database,
 * and it builds on the ids returned by its first insert.
 */
import { and, eq, inArray } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { teacherProfiles, users } from '#core/service/tables.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { UnitKind } from '../../contract/units.ts';
import { organizationUnits, unitAuthorizations, unitClassLinks } from '../tables.ts';

/**
 * The order matters: it becomes the sort order, from 100 for G7 to 107 for MEDIA, and the first
 * entry is the unit that the teachers are granted.
 */
const UNITS: [kind: UnitKind, code: string, name: string][] = [
  ['GRADE_GROUP', 'G7', '初一年级组'],
  ['GRADE_GROUP', 'G8', '初二年级组'],
  ['GRADE_GROUP', 'G9', '初三年级组'],
  ['GRADE_GROUP', 'G10', '高一年级组'],
  ['SUBJECT_GROUP', 'CHN', '语文科组'],
  ['SUBJECT_GROUP', 'MATH', '数学科组'],
  ['SUBJECT_GROUP', 'ENG', '英语科组'],
  ['TEAM', 'MEDIA', '校园媒体组'],
];

/** Who looks after the first grade. */
const GRANTED = ['沈若琳', '许志恒', '何悦'];

/** Behind the departments of the outside directory. */
const FIRST_PLACE = 100;

/** Grades with their classes, subjects and a team. */
export async function sampleUnits(db: Db, { school: { accountId } }: SamplePeople) {
  const made = await db
    .insert(organizationUnits)
    .values(UNITS.map(([kind, code, name], place) => ({ accountId, kind, code, name, sortOrder: FIRST_PLACE + place })))
    .returning({ id: organizationUnits.id, name: organizationUnits.name });
  const ofSchool = await db
    .select({ id: classes.id, name: classes.name })
    .from(classes)
    .where(eq(classes.accountId, accountId));
  // Drizzle refuses an empty list of values, so at least one class has to match a grade, and
  // likewise one teacher below.
  await db.insert(unitClassLinks).values(
    ofSchool.flatMap(({ id: classId, name }) => {
      // The first two characters of a class name are its grade: 初二1班 gives 初二年级组, which is G8. A
      // class of a grade without a unit, such as 高二, gets no link.
      const grade = made.find((unit) => unit.name === `${name.slice(0, 2)}年级组`);
      return grade ? [{ unitId: grade.id, classId }] : [];
    }),
  );
  const teachers = await db
    .select({ id: teacherProfiles.id })
    .from(teacherProfiles)
    .innerJoin(users, eq(users.id, teacherProfiles.principalId))
    .where(and(eq(teacherProfiles.accountId, accountId), inArray(users.displayName, GRANTED)));
  await db.insert(unitAuthorizations).values(
    teachers.map(({ id: teacherProfileId }, place) => ({
      unitId: made[0]?.id as string,
      teacherProfileId,
      access: place === 0 ? ('MANAGE' as const) : ('READ' as const),
    })),
  );
}
