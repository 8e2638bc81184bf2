/*
 * Drives the client functions for classes against a running test service, and checks what comes
 * back as well as what is left in the database. Every test builds its own teacher and signs in
 * through `signInAs`; the client calls after it act as that user until the next sign-in, so the
 * order of these calls decides whose rights are tried. Versions are passed on by hand: a built
 * class starts at 1 and each successful change raises it by one. The later tests follow a class
 * through the bin, from recycling to restoring or purging, and the last ones call the purge job
 * directly on the database.
 */
import { randomUUID } from 'node:crypto';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { attendanceRecords } from '#attendance/service/tables.ts';
import { fetchCadreArchitecture, saveCadreArchitecture } from '#class_org/client/cadre-architecture.ts';
import { createDutyRoster, getDutyRosterContext } from '#class_org/client/duty-rosters.ts';
import { type CadreStore, createDefaultCadreStore, INITIAL_NODE_ID } from '#class_org/model/cadre/cadre-store.ts';
import { clearClassListCache, listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import type { ContextScope } from '#core/request/transport.ts';
import { buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { getSchoolFoundationContext } from '#core/session/school-context.ts';
import { growthLedger } from '#growth/service/tables.ts';
import { runTestService } from '#service/testing.ts';
import type { TeachingPreferences } from '#shell/preferences/model/teaching-preferences.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { termComments } from '#student_profile/service/tables.ts';
import { getClassSpaceContext } from '../client/class-context.ts';
import {
  archiveClass,
  createClass,
  deletePersonalClass,
  listClassRecycleBin,
  purgeClass,
  restoreClass,
  updateClass,
} from '../client/classes.ts';
import { listClassStudents, transferStudent } from '../client/students.ts';
import { purgeExpiredClasses } from './class-recycle-bin.ts';
import { classes, classMemberships, students } from './tables.ts';
import { buildClass, buildStaff, buildStudent } from './testing.ts';

/**
 * Shared by all tests below, together with whoever is signed in at the moment.
 */
const service = runTestService();

/**
 * Gives the names in the order of the picker. A result that isn't ready is returned whole, so that
 * a failed comparison shows what came instead of a list.
 */
const namesOf = async (scope?: ContextScope) => {
  const result = await listWorkspaceClasses(undefined, scope);
  return result.kind === 'ready' ? result.classes.map(({ name }) => name) : result;
};

test('a new class stands in the list at once, for its teacher alone', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  signInAs(service, teacher);
  expect(await namesOf()).toEqual([]);
  // Created out of order on purpose: grade comes before number, and 3 before 10, which a plain
  // comparison of text would turn round. The club comes last whatever its name.
  await createClass('初二10班', '2026-初二10班');
  await createClass('初一2班', '2026-初一2班');
  await createClass('合唱团', '2026-合唱团', 'CLUB');
  // The blanks around the name are gone in the list below.
  const classId = await createClass(' 初二3班 ', '2026-初二3班', 'CLASS');
  expect(await namesOf()).toEqual(['初一2班', '初二3班', '初二10班', '合唱团']);

  await updateClass(classId, { name: '初三3班', expectedVersion: 1 });
  // The new name has moved the class to another grade, so it now follows 初二10班 although 3 is less
  // than 10.
  expect(await namesOf()).toEqual(['初一2班', '初二10班', '初三3班', '合唱团']);

  // The other teaching preferences are kept; only the usual class is set.
  const usual = (stored: TeachingPreferences) => ({ ...stored, defaultClassId: classId });
  await changePreference(teacher.userId, 'personal.teachingPreferences', usual);
  // The order now depends on a preference that is stored apart from the classes, so the list is
  // fetched afresh instead of being taken from the cache.
  clearClassListCache();
  expect(await namesOf()).toEqual(['初三3班', '初一2班', '初二10班', '合唱团']);

  const { workspace, space } = await getClassSpaceContext(classId);
  expect(workspace.kind).toBe('PERSONAL');
  expect(space.authorization.allowedActions).toContain('SPACE_ARCHIVE');

  // Another teacher with an account of her own has no right in this class, even when she knows its
  // id.
  signInAs(service, await buildTeacher(db));
  await expect(getClassSpaceContext(classId)).rejects.toMatchObject({ status: 403 });
});

test('classes run by grade, whichever way their names tell it', async () => {
  signInAs(service, await buildTeacher(service.db));
  // Full-width brackets, plain brackets and none at all are mixed here. 一 is the lowest numeral
  // and yet stands last, so the order can't come from comparing the numerals alone.
  for (const name of ['一（1）班', '九3班', '八(2)班', '七（1）班']) await createClass(name, `2026-${name}`);
  expect(await namesOf()).toEqual(['七（1）班', '八(2)班', '九3班', '一（1）班']);
});

test('who works as teacher of one class reaches that class alone', async () => {
  const { db } = service;
  // She holds two kinds of role: administrator of the school, and homeroom teacher of 初二1班 and
  // 初二9班. The second class is led by somebody else, so only the administrator's role reaches it.
  const admin = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin });
  const classId = await buildClass(db, accountId, admin, { name: '初二1班' });
  await buildClass(db, accountId, await buildTeacher(db), { name: '初二2班' });
  const recycledId = await buildClass(db, accountId, admin, { name: '初二9班' });
  signInAs(service, admin, accountId);
  await archiveClass(recycledId, { expectedVersion: 1, reason: '误建的班级' });
  // With all her roles she sees the recycled class. This makes the empty bin at the end
  // meaningful.
  expect(await listClassRecycleBin()).toHaveLength(1);
  // Signed in without an account this time, as the scopes below name it themselves.
  signInAs(service, admin);
  // Null as role context stands for every role that she holds in the account.
  const everyRole = { accountId, roleContextId: null };
  expect(await namesOf(everyRole)).toEqual(['初二1班', '初二2班']);

  const school = await getSchoolFoundationContext(everyRole);
  expect(school?.capabilities).toContain('school.manage');
  const homeroom = school?.roleContexts.find(({ scopeId }) => scopeId === classId);
  // Were the homeroom role not found, this would fall back to null and thus to every role, and the
  // next line would fail with two classes instead of one.
  const oneClass = { accountId, roleContextId: homeroom?.id ?? null };
  expect(await namesOf(oneClass)).toEqual(['初二1班']);
  expect((await getSchoolFoundationContext(oneClass))?.capabilities).toEqual([]);
  signInAs(service, admin, accountId);
  // Asked for by a plain request, so that the role can be named in the header. She leads the
  // recycled class too, but in the role of one class the bin is empty.
  const bin = await fetch('/api/kelvo/v1/roster/classes-recycle-bin', {
    headers: { 'X-Kelvo-Role-Context': homeroom?.id ?? '' },
  });
  expect((await bin.json()).data).toEqual({ items: [] });
});

test('of two renames at the same time one is told to read again', async () => {
  signInAs(service, await buildTeacher(service.db));
  const classId = await createClass('初一1班', '2026-初一1班');
  // Both name version 1. Whichever is written first makes it 2, so the other no longer matches and
  // gets a 409. Which of them wins is left open, hence the sorted outcomes.
  const renames = await Promise.allSettled(
    ['初一2班', '初一3班'].map((name) => updateClass(classId, { name, expectedVersion: 1 })),
  );
  expect(renames.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  expect(renames.find(({ status }) => status === 'rejected')).toMatchObject({ reason: { status: 409 } });
});

test('the officers’ chart and the duty roster follow the name of their class until they are called otherwise', async () => {
  signInAs(service, await buildTeacher(service.db));
  const classId = await createClass('初一3班', '2026-初一3班');
  await updateClass(classId, { name: '初二3', expectedVersion: 1 }); // with neither of them yet
  await saveCadreArchitecture({ classId, expectedVersion: 0, store: createDefaultCadreStore('初二3') });
  // The roster already says 初二3班 while the class is still called 初二3. The first rename in the loop
  // must leave it alone, or it would read 初二3班班卫生值日表.
  await createDutyRoster({ classId, name: '初二3班卫生值日表', startDate: '2026-09-01', cycleDays: 5 });
  const headings = async () => {
    const { store } = await fetchCadreArchitecture(classId, '');
    return [store?.initialNode?.label, (await getDutyRosterContext(classId)).roster?.name];
  };
  // The class is at version 2 after the rename above, so the three rounds expect 2, 3 and 4 and
  // leave it at 5.
  for (const [index, name] of ['初二3班', '初三3班', '初三（3）班'].entries()) {
    await updateClass(classId, { name, expectedVersion: index + 2 });
    expect(await headings()).toEqual([name, `${name}卫生值日表`]);
  }

  const { version, store } = await fetchCadreArchitecture(classId, '');
  // A label that doesn't begin with the name of the class is her own, and the next rename must not
  // touch it. The roster still begins with that name and goes on following.
  const called = {
    ...(store as CadreStore),
    initialNode: { id: INITIAL_NODE_ID, label: '小星星班委', annotation: '' },
  };
  await saveCadreArchitecture({ classId, expectedVersion: version, store: called });
  await updateClass(classId, { name: '初三3班', expectedVersion: 5 });
  expect(await headings()).toEqual(['小星星班委', '初三3班卫生值日表']);
});

test("a teacher's own class goes to the bin with its students and comes back with them", async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const classId = await buildClass(db, teacher.accountId, teacher);
  await buildStudent(db, teacher.accountId, classId);
  signInAs(service, teacher);

  const { version, purgeAfter } = await deletePersonalClass(classId, { expectedVersion: 1 });
  // One decimal place allows about 72 minutes either way, ample for the time between the request
  // and this line.
  expect((new Date(purgeAfter).getTime() - Date.now()) / 86_400_000).toBeCloseTo(7, 1);
  expect(await namesOf()).toEqual([]);
  // The students are still in the class, but nobody reaches them through it while it is in the
  // bin.
  await expect(listClassStudents(classId)).rejects.toMatchObject({ status: 403 });

  const [item] = await listClassRecycleBin();
  expect(item).toMatchObject({ classId, version, workspaceKind: 'PERSONAL', reason: null });
  // Needs the version that the deletion returned, as going into the bin has raised it. Recycling
  // left the memberships as they were, so the student is there again without further steps.
  await restoreClass(classId, version);
  expect(await listClassStudents(classId)).toMatchObject([{ fullName: '陈思远' }]);
});

test('a school has each class once: who makes it again hears who leads it, or gets the one she has just made', async () => {
  const { db } = service;
  const [homeroom, colleague] = [await buildTeacher(db, { displayName: '林岚' }), await buildTeacher(db)];
  const { accountId } = await buildSchool(db, { admin: homeroom, teachers: [colleague] });
  signInAs(service, homeroom, accountId);
  const classId = await createClass('初二3班', '2026-初二3班');
  expect(await createClass('初二3班', '2026-初二3班')).toBe(classId); // the first answer was lost
  // The year at the head of the code belongs to the identity of a class: the same name in another
  // year is another class.
  expect(await createClass('初二3班', '2025-初二3班')).not.toBe(classId);
  signInAs(service, colleague, accountId);
  // The colleague didn't make it, so the ten minutes of grace don't apply to her. She hears whom
  // to ask.
  await expect(createClass('初二3班', '2026-初二3班')).rejects.toThrow(
    '学校已有“初二3班”，负责人是林岚。需要加入请联系负责人或学校管理员',
  );
  // Clubs aren't compared with anything, so the same name and code pass.
  await createClass('初二3班', '2026-初二3班', 'CLUB');
});

test("a school's class must be empty, and only its leaders open the bin", async () => {
  const { db } = service;
  // Three positions are told apart: the administrator has no post in the class, the homeroom
  // teacher leads it, and the colleague teaches a subject there.
  const [administrator, homeroom, colleague] = [await buildTeacher(db), await buildTeacher(db), await buildTeacher(db)];
  const { accountId } = await buildSchool(db, { admin: administrator, teachers: [homeroom, colleague] });
  const classId = await buildClass(db, accountId, homeroom);
  await buildStaff(db, classId, colleague, 'SUBJECT');
  const studentId = await buildStudent(db, accountId, classId);
  const body = { expectedVersion: 1, reason: '误建的重复班级' };

  signInAs(service, colleague, accountId);
  await expect(archiveClass(classId, body)).rejects.toMatchObject({ status: 403 });
  signInAs(service, homeroom, accountId);
  // The service counts the students after it has marked the class as recycled. That the class is
  // still listed, and that version 1 is accepted again below, shows that the refusal undid the
  // mark.
  await expect(archiveClass(classId, body)).rejects.toThrow('班级仍有在班学生');
  expect(await namesOf()).toEqual(['初二3班']);

  // The membership has to go with the student, or the next attempt would be refused like the last.
  await db.delete(students).where(eq(students.id, studentId));
  await archiveClass(classId, body);
  expect(await listClassRecycleBin()).toMatchObject([{ reason: body.reason }]);
  signInAs(service, colleague, accountId);
  expect(await listClassRecycleBin()).toEqual([]);
  // Version 2 is the right one after archiving, so it is the missing right that stops her. The
  // administrator succeeds with the same number.
  await expect(purgeClass(classId, 2)).rejects.toMatchObject({ status: 403 });
  signInAs(service, administrator, accountId);
  await purgeClass(classId, 2);
  expect(await listClassRecycleBin()).toEqual([]);
});

test('when its time is over, a class goes for good, and takes along only students who were nowhere else', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const classId = await buildClass(db, teacher.accountId, teacher);
  const otherId = await buildClass(db, teacher.accountId, teacher, { name: '合唱团', type: 'CLUB' });
  await buildStudent(db, teacher.accountId, classId, { fullName: '孙逸' });
  await buildStudent(db, teacher.accountId, otherId, { fullName: '胡静', type: 'CLUB' });
  signInAs(service, teacher);
  await deletePersonalClass(classId, { expectedVersion: 1 });

  // The week has only begun, so this run must leave the class in the bin.
  await purgeExpiredClasses([])(db);
  expect(await listClassRecycleBin()).toHaveLength(1);
  // From this moment the class has left the list, which wants a later time than now, although its
  // row stays until the job runs.
  await db.update(classes).set({ purgeAfter: new Date() }).where(eq(classes.id, classId));
  expect(await listClassRecycleBin()).toEqual([]);
  await purgeExpiredClasses([])(db);
  const left = await db.select().from(students).where(eq(students.accountId, teacher.accountId));
  // 孙逸 was in the purged class alone and went with it; 胡静 belongs to the club.
  expect(left.map(({ fullName }) => fullName)).toEqual(['胡静']);
});

test('of a merged class that is emptied from the bin, what belongs to children in another class stays under its name', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const { accountId } = await buildSchool(db, { admin: teacher });
  const [former, next] = [await buildClass(db, accountId, teacher), await buildClass(db, accountId, teacher)];
  const studentId = await buildStudent(db, accountId, former);
  const date = '2026-12-01';
  // Marked in both classes on the same morning. Only the former class is counted at the end, so
  // the mark in the next one can't stand in for a lost one.
  await db.insert(attendanceRecords).values(
    [former, next].map((classId) => ({
      ...{ classId, studentId, date, sessionKey: 'morning', recordedBy: teacher.userId },
      status: 'LATE' as const,
    })),
  );
  const batchId = randomUUID();
  const praise = { batchId, classId: former, studentId, ruleName: '诚实守信', growthValueDelta: 2, beanDelta: 2 };
  await db.insert(growthLedger).values(praise);
  const comment = { classId: former, studentId, academicYear: '2026-2027', body: '学习认真' };
  // The second comment isn't published and goes with the class, which is why one of the two is
  // expected below.
  await db.insert(termComments).values([
    { ...comment, termName: '第一学期', status: 'PUBLISHED' },
    { ...comment, termName: '第二学期' },
  ]);
  signInAs(service, teacher, accountId);
  // Has to come before archiving, as a school's class with students in it is refused.
  await transferStudent(studentId, {
    targetClassId: next,
    expectedStudentVersion: 1,
    expectedMembershipVersion: 1,
    reason: '两班合并',
  });
  const { version } = await archiveClass(former, { expectedVersion: 1, reason: '两班合并' });
  await purgeClass(former, version);

  const counts = await Promise.all(
    [attendanceRecords, growthLedger, termComments, classMemberships].map((table) =>
      db.$count(table, eq(table.classId, former)),
    ),
  );
  // One each of attendance, praise, published comment and the membership that the child has left.
  expect(counts).toEqual([1, 1, 1, 1]);
  expect(await db.select({ name: classes.name }).from(classes).where(eq(classes.id, former))).toHaveLength(1);
  // The row of the class was put back for these records to refer to, without a purge date. So it
  // shows neither in the bin nor, being still recycled, in the list, and the next run of the job
  // passes it over.
  expect(await listClassRecycleBin()).toEqual([]);
  expect(await namesOf()).toHaveLength(1);
  await purgeExpiredClasses([])(db);
  expect(await db.$count(growthLedger, eq(growthLedger.classId, former))).toBe(1);
});
