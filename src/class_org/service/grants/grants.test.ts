/*
 * Exercises cadre grants through the client, with one teacher and one student shared by the first
 * two tests. They show that equal grants exclude each other while they are in force, that a change
 * needs the current version, and that ended grants leave the list and make room for new ones. The
 * second test ends the student's membership, so the order matters: the cases after it each build a
 * student of their own.
 */
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { subjects } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { classMemberships } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { createCadreGrant, listCadreGrants, revokeCadreGrant, updateCadreGrant } from '../../client/cadre-grants.ts';
import type { NewCadreGrant } from '../../contract/cadre-grants.ts';
import { cadreGrants } from '../tables.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let classId: string;
let studentId: string;
let subjectIds: string[];

beforeAll(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  classId = await buildClass(db, homeroom.accountId, homeroom);
  // The subjects belong to the teacher's account, and the tests need at least two of them.
  const found = await db.select({ id: subjects.id }).from(subjects).where(eq(subjects.accountId, homeroom.accountId));
  subjectIds = found.map(({ id }) => id);
  studentId = await buildStudent(db, homeroom.accountId, classId, { fullName: '孙逸', studentNo: '07' });
  signInAs(service, homeroom);
});

const grant = (draft: Partial<NewCadreGrant> = {}) =>
  createCadreGrant({
    classId,
    studentId,
    role: 'MONITOR',
    subjectId: null,
    abilities: ['points.record'],
    expiresAt: null,
    ...draft,
  });
/**
 * Takes a position in subjectIds, not an id.
 */
const courseRep = (subject: number) => grant({ role: 'COURSE_REP', subjectId: subjectIds[subject] });
const listed = async () => (await listCadreGrants(classId)).map(({ id }) => id);

test('a grant is given once; a 科代表 may have one for each subject', async () => {
  // Sent together, so this also tests that the two requests can't both find the place free.
  const answers = await Promise.allSettled([grant(), grant()]);
  expect(answers.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  expect(answers.find(({ status }) => status === 'rejected')).toMatchObject({ reason: { code: 'DUPLICATE' } });

  // Same student and role, but two subjects, so both are accepted. They are made one after the
  // other, which puts the second last in the list.
  const [first, second] = [await courseRep(0), await courseRep(1)];
  await expect(courseRep(0)).rejects.toMatchObject({ code: 'DUPLICATE' });
  const change = { ...second, abilities: ['homework.edit' as const], reason: '换学科' };
  // Moving the second grant to the first one's subject would make two equal grants. The refusal
  // leaves its version at 1, which is why the next update can still name 1.
  await expect(
    updateCadreGrant(second.id, { ...change, expectedVersion: 1, subjectId: first.subjectId }),
  ).rejects.toMatchObject({ code: 'DUPLICATE' });

  await updateCadreGrant(second.id, { ...change, expectedVersion: 1 });
  // The same request again fails, since the version is now 2.
  await expect(updateCadreGrant(second.id, { ...change, expectedVersion: 1 })).rejects.toMatchObject({
    status: 409,
    code: 'VERSION_CONFLICT',
  });
  expect((await listCadreGrants(classId)).at(-1)).toMatchObject({
    studentName: '孙逸',
    studentNo: '07',
    abilities: ['homework.edit'],
    version: 2,
  });
});

test('what has ended is not listed and can be given anew', async () => {
  const revoked = await grant({ role: 'GROUP_LEADER' });
  await revokeCadreGrant(revoked.id, revoked.version, '轮换');
  const expired = await grant({ role: 'GROUP_LEADER' });
  // Written straight to the table, because the service refuses an end that has already passed.
  await service.db
    .update(cadreGrants)
    .set({ expiresAt: new Date(0) })
    .where(eq(cadreGrants.id, expired.id));
  const current = await grant({ role: 'GROUP_LEADER' });

  expect(await listed()).toContain(current.id);
  expect(await listed()).not.toContain(revoked.id);
  expect(await listed()).not.toContain(expired.id);
  // With the flag set the list holds expired grants as well as revoked ones.
  expect((await listCadreGrants(classId, true)).map(({ id }) => id)).toEqual(
    expect.arrayContaining([revoked.id, expired.id, current.id]),
  );

  // No grant is touched here; they drop out of the list because the membership is no longer
  // active.
  await service.db.update(classMemberships).set({ status: 'LEFT' }).where(eq(classMemberships.studentId, studentId));
  expect(await listed()).toEqual([]);
  await expect(grant({ role: 'MONITOR' })).rejects.toThrow('学生已不在这个班级');
});

// The subject id in the second case is well formed, so it passes the schema and is refused by the
// lookup of the subject.
test.each([
  [{ role: 'COURSE_REP' }, '科代表需要选择学科。'],
  [{ role: 'COURSE_REP', subjectId: '00000000-0000-4000-8000-000000000000' }, '没有找到这个学科，请重新选择'],
  [{ expiresAt: '2020-01-01T00:00:00.000Z' }, '有效期需要晚于现在'],
] as const)('%o is refused in words', async (draft, message) => {
  // A new student has no grants and is still in the class, so neither a duplicate nor a lost
  // membership can be the reason for the refusal.
  const other = await buildStudent(service.db, homeroom.accountId, classId, { studentNo: '8' });
  await expect(grant({ ...draft, studentId: other })).rejects.toThrow(message);
});
