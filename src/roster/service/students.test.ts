/*
 * Drives the student operations through their client functions against a test service, while the
 * tests also fill and read its database directly. Versions tie the steps of a test together: a
 * built student starts at 1, an accepted change moves the version on, and a refused one leaves it.
 * Adding or reordering calls therefore shifts the numbers that later calls must expect. Most names
 * in the assertions come from the class lists, read through `namesIn`.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildExam, buildScore } from '#grades/service/testing.ts';
import { auditEvents } from '#service/tables.ts';
import { runTestService } from '#service/testing.ts';
import {
  confirmProfileAccess,
  createProfileAccessRequest,
  getStudentPrivateDetail,
} from '../client/private-profile.ts';
import {
  archiveStudent,
  getStudentRecord,
  listClassStudents,
  permanentlyDeleteStudent,
  restoreStudent,
  transferStudent,
  updateStudentBasicInfo,
  updateStudentClassPositions,
} from '../client/students.ts';
import { classMemberships } from './tables.ts';
import { buildClass, buildStudent } from './testing.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
// Every test starts with a new teacher and a new class, so the lists of that class hold just the
// students the test puts there.
beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  signInAs(service, teacher);
});

async function namesIn(id: string, status?: 'ACTIVE' | 'ARCHIVED') {
  const students = await listClassStudents(id, undefined, status);
  return students.map(({ fullName }) => fullName);
}

test('an editor that knows only some fields leaves the others alone', async () => {
  const studentId = await buildStudent(service.db, teacher.accountId, classId, {
    birthDate: '2012-03-18',
    gender: 'MALE',
    guardianPhone: '13800000000',
    clubTags: ['篮球'],
    extendedInfo: { ethnicity: '汉族', notes: '会弹琴' },
  });
  // Three cases at once: a field left out stays, null clears it, a value replaces it. The keys
  // inside `extendedInfo` follow the same rule one by one.
  const { version } = await updateStudentBasicInfo(studentId, 1, {
    dormitory: '3号楼 412',
    guardianPhone: null,
    extendedInfo: { notes: null, boarding: '是' },
  });
  expect(await getStudentRecord(studentId)).toMatchObject({
    version,
    dormitory: '3号楼 412',
    guardianPhone: null,
    birthDate: '2012-03-18',
    gender: 'MALE',
    clubTags: ['篮球'],
    extendedInfo: { boarding: '是' },
  });
  // `ethnicity` was not sent with the update. It is looked up in the private detail, which is read
  // with a token that has been requested and confirmed.
  const { token } = await createProfileAccessRequest(studentId);
  await confirmProfileAccess(token);
  expect(await getStudentPrivateDetail(studentId, token)).toMatchObject({
    extendedInfo: { ethnicity: '汉族', boarding: '是' },
  });
});

test('a misspelt name is corrected by whoever may change the file, and the audit notes it', async () => {
  const studentId = await buildStudent(service.db, teacher.accountId, classId, { fullName: '李子轩' });
  const { version } = await updateStudentBasicInfo(studentId, 1, { fullName: ' 李梓轩 ' });
  expect(await namesIn(classId)).toEqual(['李梓轩']);
  // The refusal changes nothing, so the same `version` is still good for the next update.
  await expect(updateStudentBasicInfo(studentId, version, { fullName: '男' })).rejects.toMatchObject({
    status: 400,
  });
  // Sends the current name again beside a new dormitory, which must not count as a second
  // renaming.
  await updateStudentBasicInfo(studentId, version, { fullName: '李梓轩', dormitory: '301' });
  const notes = await service.db.select().from(auditEvents).where(eq(auditEvents.action, 'STUDENT_RENAMED'));
  // An array must match in length too, so this proves a single note. The query filters by action
  // alone.
  expect(notes).toMatchObject([{ target: studentId, userId: teacher.userId }]);
});

test('the record tells how many exams the student took, as far as they are published', async () => {
  const { db } = service;
  const studentId = await buildStudent(db, teacher.accountId, classId);
  expect((await getStudentRecord(studentId)).gradeSummary).toEqual({ examCount: 0, latestExamOn: null });
  // The exam that is merely READY has the latest date. Were it taken in, the summary would show 3
  // exams and 2026-12-30 instead of 2 and 2026-11-10.
  for (const exam of [
    { status: 'PUBLISHED', occurredOn: '2026-09-30' },
    { status: 'PUBLISHED', occurredOn: '2026-11-10' },
    { status: 'READY', occurredOn: '2026-12-30' },
  ] as const) {
    await buildScore(db, await buildExam(db, teacher.accountId, teacher, exam), classId, studentId, 90);
  }
  expect((await getStudentRecord(studentId)).gradeSummary).toEqual({ examCount: 2, latestExamOn: '2026-11-10' });
});

test('nobody is born after today, and whoever was stored so can still be changed', async () => {
  // The builder writes to the database, which gets a future date in that the update would refuse.
  const studentId = await buildStudent(service.db, teacher.accountId, classId, { birthDate: '2318-05-02' });
  // Sending the stored date back unchanged is accepted, or an editor that submits the whole form
  // could not save the dormitory. Another date is refused if it still lies ahead, as 2317 does.
  const { version } = await updateStudentBasicInfo(studentId, 1, { birthDate: '2318-05-02', dormitory: '301' });
  await expect(updateStudentBasicInfo(studentId, version, { birthDate: '2317-05-02' })).rejects.toThrow(
    '出生日期不能晚于今天',
  );
  await updateStudentBasicInfo(studentId, version, { birthDate: '2013-05-02' });
});

test('of two teachers who change the same student the second is told', async () => {
  const studentId = await buildStudent(service.db, teacher.accountId, classId);
  const { version, class: home } = await getStudentRecord(studentId);
  await updateStudentBasicInfo(studentId, version, { dormitory: '301' });
  // Uses the version read before the first update, as a second teacher with an old page would.
  await expect(updateStudentBasicInfo(studentId, version, { dormitory: '302' })).rejects.toMatchObject({
    status: 409,
  });
  // The membership counts its own versions: the number read at the start still holds although the
  // student has changed since.
  const membershipVersion = home?.membershipVersion ?? 0;
  await updateStudentClassPositions(classId, studentId, membershipVersion, ['班长']);
  await expect(updateStudentClassPositions(classId, studentId, membershipVersion, ['副班长'])).rejects.toThrow(
    '已在别处更新',
  );
  expect(await getStudentRecord(studentId)).toMatchObject({ dormitory: '301', classPositions: ['班长'] });
});

test('a student is in one standard class at a time and keeps the clubs when changing it', async () => {
  const { db } = service;
  const otherId = await buildClass(db, teacher.accountId, teacher, { name: '初二5班' });
  const clubId = await buildClass(db, teacher.accountId, teacher, { name: '合唱团', type: 'CLUB' });
  const studentId = await buildStudent(db, teacher.accountId, classId);
  await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });

  const move = (targetClassId: string) => ({
    targetClassId,
    expectedStudentVersion: 1,
    expectedMembershipVersion: 1,
    reason: '分班调整',
  });
  // Both requests carry the same versions and run at once. Which one wins isn't fixed, so the
  // outcomes are sorted before they are compared.
  const moves = await Promise.allSettled([
    transferStudent(studentId, move(otherId)),
    transferStudent(studentId, move(otherId)),
  ]);
  expect(moves.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  expect([await namesIn(classId), await namesIn(otherId), await namesIn(clubId)]).toEqual([[], ['陈思远'], ['陈思远']]);
  expect(await getStudentRecord(studentId)).toMatchObject({ class: { id: otherId }, clubMembershipTags: ['合唱团'] });

  // A club as target is refused before any version is looked at.
  const again = { ...move(clubId), expectedStudentVersion: 2 };
  await expect(transferStudent(studentId, again)).rejects.toMatchObject({ status: 409 });
  // This student has no standard class to leave, so the transfer only adds one, and the club goes
  // on listing the student.
  const clubOnlyId = await buildStudent(db, teacher.accountId, clubId, { fullName: '王越', type: 'CLUB' });
  await transferStudent(clubOnlyId, move(classId));
  expect([await namesIn(classId), await namesIn(clubId)]).toEqual([['王越'], ['陈思远', '王越']]);
});

test('an archived student waits in the last class, comes back, or goes for good when the name is typed', async () => {
  const studentId = await buildStudent(service.db, teacher.accountId, classId);
  const clubId = await buildClass(service.db, teacher.accountId, teacher, { name: '合唱团', type: 'CLUB' });
  const formerId = await buildClass(service.db, teacher.accountId, teacher, { name: '篮球社', type: 'CLUB' });
  const inClub = { classType: 'CLUB', studentId } as const;
  // Two clubs to tell apart: the first is active when the student is archived, the second was left
  // earlier, at a time that can't equal the archiving.
  await service.db.insert(classMemberships).values([
    { ...inClub, classId: clubId },
    { ...inClub, classId: formerId, status: 'LEFT', leftAt: new Date('2026-11-01') },
  ]);
  const reason = '转学';
  // Reads the current version for each attempt, so a refusal is due to the student's status or the
  // typed name and not to an outdated number.
  const remove = async (confirmationName: string) =>
    permanentlyDeleteStudent(studentId, {
      expectedStudentVersion: (await getStudentRecord(studentId)).version,
      confirmationName,
    });
  await expect(remove('陈思远')).rejects.toMatchObject({ status: 409 });

  await archiveStudent(studentId, { expectedStudentVersion: 1, reason });
  expect([await namesIn(classId), await namesIn(classId, 'ARCHIVED')]).toEqual([[], ['陈思远']]);
  await restoreStudent(studentId, { targetClassId: classId, expectedStudentVersion: 2, reason });
  expect([await namesIn(classId), await namesIn(classId, 'ARCHIVED')]).toEqual([['陈思远'], []]);
  // The choir ended with the archiving and comes back; the basketball club had been left before
  // and doesn't.
  expect([await namesIn(clubId), await namesIn(formerId)]).toEqual([['陈思远'], []]);

  // Archiving took the version from 1 to 2 and restoring to 3.
  await archiveStudent(studentId, { expectedStudentVersion: 3, reason });
  await expect(remove('陈思')).rejects.toMatchObject({ status: 400 });
  // The blanks around the name are trimmed before the comparison, while the shortened name above
  // was refused.
  await remove(' 陈思远 ');
  expect(await namesIn(classId, 'ARCHIVED')).toEqual([]);
});

test("a club's teacher sees the student without the family, and only the home class changes the file", async () => {
  const { db } = service;
  const coach = await buildTeacher(db);
  // Both teachers need a common account here, so the classes are built in the school's and the one
  // from `beforeEach` goes unused.
  const { accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [teacher, coach] });
  const homeId = await buildClass(db, accountId, teacher);
  const clubId = await buildClass(db, accountId, coach, { name: '篮球社', type: 'CLUB' });
  const guardianPhone = '13800138000';
  const studentId = await buildStudent(db, accountId, homeId, { guardianPhone });
  await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });

  // The account is named so that the teacher acts within the school.
  signInAs(service, coach, accountId);
  expect(await getStudentRecord(studentId)).toMatchObject({ fullName: '陈思远', guardianPhone: null });
  // Version 1 is the right one, so the refusal comes from the missing right: the standard class
  // keeps the file, and the coach only leads the club.
  await expect(updateStudentBasicInfo(studentId, 1, { dormitory: '1' })).rejects.toMatchObject({ status: 403 });
  signInAs(service, teacher, accountId);
  expect(await getStudentRecord(studentId)).toMatchObject({ guardianPhone });
  // The same change with the same version now succeeds, because the refused attempt left the
  // student as it was.
  await updateStudentBasicInfo(studentId, 1, { dormitory: '1' });
});
