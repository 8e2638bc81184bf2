/*
 * Reads and changes the records of students and what their classes hold about them. Reads join
 * students with classMemberships, since the class, the positions and the status there stand on the
 * membership and not on the student. Both exported changes go through updateVersioned with the
 * version that the caller expects: one for the row of the student, one for the row of the
 * membership. A change of basic info runs its checks on birth date and name first, then writes the
 * row, then hands the identity card number to changePrivateDetail.
 */
import { and, asc, eq, ne, sql } from 'drizzle-orm';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { examSummary } from '#grades/service/published-scores.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import { renameLogin } from '#student_profile/service/student-logins/student-logins.ts';
import type { BasicInfoChange, ClassPositionsChange, RosterStudent, StudentRecord } from '../contract.ts';
import { isName } from '../model/import/cell-values.ts';
import { namesById } from '../model/student-names.ts';
import { sortStudents } from '../model/student-order.ts';
import { clubNames } from './club-names.ts';
import { isInClass } from './in-class.ts';
import { changePrivateDetail } from './profile-access.ts';
import { classes, classMemberships, students } from './tables.ts';

/** The students of a class by number. Archived ones are listed by the class that they were in last. */
export async function listStudents(db: Db, classId: string, status: 'ACTIVE' | 'ARCHIVED'): Promise<RosterStudent[]> {
  // The status asked for is that of the membership, while provisional is read from the student, so
  // an ACTIVE list can hold provisional students.
  const rows = await db
    .select({
      id: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      gender: students.gender,
      academicGroup: students.academicGroup,
      enrollmentStatus: students.enrollmentStatus,
      status: students.status,
      provisional: sql<boolean>`${students.status} = 'PROVISIONAL'`,
      // Where children live is nothing for a club.
      dormitory: sql<string | null>`case ${classMemberships.classType} when 'CLASS' then ${students.dormitory} end`,
      residencyType: students.residencyType,
      version: students.version,
      classPositions: classMemberships.classPositions,
      membershipVersion: classMemberships.version,
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(and(eq(classMemberships.classId, classId), eq(classMemberships.status, status)));
  // studentNo is text, which a database would commonly put in the order 1, 10, 2, so the query has
  // no order and sortStudents gives it.
  return sortStudents(rows, 'STUDENT_NO', 'ASC');
}

/** What the students of classes are called where only the name stands, by id. */
export async function namesInClasses(db: Db, classIds: string[], numbers?: 'LAST_DIGITS') {
  const { classId } = classMemberships;
  const rows = await db
    .select({ classId, id: students.id, fullName: students.fullName, studentNo: students.studentNo })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(isInClass(classIds));
  // One call of namesById for each class, so that it sees only the students of that class
  // together.
  const ofClasses = classIds.map((id) =>
    namesById(
      rows.filter((row) => row.classId === id),
      numbers,
    ),
  );
  // A student in two of the classes comes up twice under one id; the Map keeps the entry of the
  // class that stands later in classIds.
  return new Map(ofClasses.flatMap((names) => [...names]));
}

/** Of `extendedInfo`: they wait for a confirmation on the teacher's phone. */
const CONFIRMED_FIELDS = new Set([
  'ethnicity',
  'nativePlace',
  'homeAddress',
  'familyStatus',
  'educationStage',
  'admissionType',
  'notes',
]);

export async function getStudent(db: Db, studentId: string): Promise<StudentRecord> {
  const [found] = await db.select({ student: students, clubNames }).from(students).where(eq(students.id, studentId));
  if (!found) return fail(404, 'STUDENT_NOT_FOUND', '没有找到这名学生，可能已被删除');
  const { student } = found;
  // ARCHIVED memberships count as well, so an archived student still shows a class; only those
  // with LEFT are passed over.
  const memberships = await db
    .select({
      type: classMemberships.classType,
      positions: classMemberships.classPositions,
      class: {
        id: classes.id,
        name: classes.name,
        membershipId: classMemberships.id,
        membershipVersion: classMemberships.version,
      },
    })
    .from(classMemberships)
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(and(eq(classMemberships.studentId, studentId), ne(classMemberships.status, 'LEFT')))
    .orderBy(asc(classMemberships.classType), asc(classes.name));
  // The standard class wins. A student who is only in clubs gets the first club by name, and one
  // without memberships gets class null and no positions.
  const home = memberships.find(({ type }) => type === 'CLASS') ?? memberships[0];
  // Taken out by name so that the spread below does not hand them on; a new column of students
  // goes into the record unless it is added here.
  const { accountId: _, academicGroup: _group, createdAt: _createdAt, archivedAt: _archivedAt, ...record } = student;
  // Fields that are not in CONFIRMED_FIELDS pass, so a new one that needs the confirmation has to
  // be listed there.
  const openInfo = Object.entries(student.extendedInfo).filter(([field]) => !CONFIRMED_FIELDS.has(field));
  return {
    ...record,
    extendedInfo: Object.fromEntries(openInfo),
    provisional: student.status === 'PROVISIONAL',
    classPositions: home?.positions ?? [],
    clubMembershipTags: found.clubNames,
    class: home?.class ?? null,
    identifiers: [],
    gradeSummary: await examSummary(db, studentId),
  };
}

/** For the teacher of a club. Any colleague can list a student there, which must not open where the child lives. */
export const withoutFamily = (student: StudentRecord): StudentRecord => ({
  ...student,
  dormitory: null,
  birthDate: null,
  nationalStudentId: null,
  guardianName: null,
  guardianRelation: null,
  guardianPhone: null,
  extendedInfo: {},
  gradeSummary: null,
});

/** A missing field stays as it is: the editors of several pages know different parts of a student. */
export async function changeBasicInfo(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  { expectedVersion, extendedInfo, enrollmentType, ...fields }: BasicInfoChange,
) {
  // The comparison is one of text, which follows the calendar only while both sides are written
  // year first, then month and day. A birth date that is missing or null skips it.
  if (fields.birthDate && fields.birthDate > shanghaiToday()) await refuseNewBirthDate(db, studentId, fields.birthDate);
  // Has to come before the update: rename compares with the stored name, and after the update it
  // would find them equal and leave the login and the audit out.
  if (fields.fullName !== undefined) await rename(db, ctx, studentId, fields.fullName);
  // The number of the identity card is not for everybody who may read the record.
  const { idCardNumber, ...openInfo } = extendedInfo ?? {};
  // The merge keeps stored keys that the change does not name, and a null removes its key: {a: 1,
  // b: 2} changed by {b: null, c: 3} becomes {a: 1, c: 3}. The column enrollmentType cannot be
  // null, so null is stored as NORMAL, while undefined is passed on as it is.
  const { version } = await updateVersioned(db, students, studentId, expectedVersion, {
    ...fields,
    enrollmentType: enrollmentType === null ? 'NORMAL' : enrollmentType,
    extendedInfo: sql`jsonb_strip_nulls(${students.extendedInfo} || ${JSON.stringify(openInfo)}::jsonb)`,
  });
  // Only a missing number is skipped; null is passed on as a change too.
  if (idCardNumber !== undefined) await changePrivateDetail(db, ctx, studentId, { idCardNumber });
  return { version };
}

/** A name that was misspelt: everywhere it is read from here, but for the student's own login. */
async function rename(db: Db, ctx: AccountContext, studentId: string, fullName: string) {
  const [stored] = await db.select({ fullName: students.fullName }).from(students).where(eq(students.id, studentId));
  // An unchanged name ends here, before isName, so a stored name that would not pass today does
  // not block other changes. The new name itself is written by changeBasicInfo.
  if (!stored || stored.fullName === fullName) return;
  if (!isName(fullName)) fail(400, 'FULL_NAME_INVALID', '请填写学生的姓名');
  await renameLogin(db, studentId, fullName);
  await audit(db, ctx, { action: 'STUDENT_RENAMED', target: studentId });
}

/** One that is stored already goes along with every other change. */
async function refuseNewBirthDate(db: Db, studentId: string, birthDate: string) {
  const [stored] = await db.select({ birthDate: students.birthDate }).from(students).where(eq(students.id, studentId));
  // A date in the future passes only if it equals the stored one. For an unknown student there is
  // nothing to equal, so it is refused too.
  if (stored?.birthDate !== birthDate) fail(400, 'BIRTH_DATE_IN_FUTURE', '出生日期不能晚于今天');
}

/**
 * Positions belong to one membership, so the same student can hold others in a club. The version
 * that is checked and returned is that of the membership, not that of the student.
 */
export async function changeClassPositions(
  db: Db,
  classId: string,
  studentId: string,
  { expectedMembershipVersion, classPositions }: ClassPositionsChange,
) {
  const [membership] = await db
    .select({ id: classMemberships.id })
    .from(classMemberships)
    .where(and(isInClass(classId), eq(classMemberships.studentId, studentId)));
  if (!membership) return fail(404, 'STUDENT_NOT_FOUND', '学生已不在这个班级，请刷新后重试');
  const { version } = await updateVersioned(db, classMemberships, membership.id, expectedMembershipVersion, {
    classPositions,
  });
  return { classPositions, membershipVersion: version };
}
