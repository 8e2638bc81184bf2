/*
 * Drives the club client against a test service, from making a club to removing its advisor. The
 * tests share one database and depend on their order: the first makes the club with a student and
 * an advisor, the second lets the student leave and return, the third removes the advisor. The
 * last one works on clubs it makes itself, signed in without the school's account.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { getStudent } from '#roster/service/students.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  addClubStaff,
  addClubStudent,
  archiveClubStaff,
  archiveClubStudent,
  changeClubState,
  createClub,
  listClubStaff,
  listClubStudents,
  listClubs,
  restoreClubStudent,
} from '../../client/clubs.ts';
import type { Club } from '../../contract/clubs.ts';

const service = runTestService();
let coach: BuiltTeacher;
let colleague: BuiltTeacher;
let accountId: string;
let studentId: string;

beforeAll(async () => {
  coach = await buildTeacher(service.db, { displayName: '林晓雨' });
  colleague = await buildTeacher(service.db, { displayName: '周明远' });
  ({ accountId } = await buildSchool(service.db, {
    admin: await buildTeacher(service.db),
    teachers: [coach, colleague],
  }));
  const classId = await buildClass(service.db, accountId, coach);
  studentId = await buildStudent(service.db, accountId, classId, { fullName: '孙逸', studentNo: '12' });
  // The sign-in stays in force from test to test, so a test that switches teachers has to switch
  // back if the coach is needed again.
  signInAs(service, coach, accountId);
});

/**
 * Takes the first club listed in that state for whoever is signed in, and fails the test if there
 * is none.
 */
async function onlyClub(status: Club['status'] = 'ACTIVE') {
  const [club] = await listClubs(status);
  return club ?? expect.fail('has a club');
}

test('a club gathers students and advisors, and keeps them while it is archived', async () => {
  await createClub('合唱团');
  const { id } = await onlyClub();
  await addClubStudent(id, studentId);
  await expect(addClubStudent(id, studentId)).rejects.toMatchObject({ code: 'DUPLICATE' });
  await addClubStaff(id, colleague.userId);
  expect((await listClubStaff(id)).map(({ displayName, role }) => `${displayName} ${role}`)).toEqual([
    '林晓雨 负责人',
    '周明远 指导教师',
  ]);
  // She exists as a teacher but doesn't belong to the school, which must be refused like a number
  // that nobody has.
  const stranger = await buildTeacher(service.db);
  await expect(addClubStaff(id, stranger.userId)).rejects.toThrow('本校教师');
  await expect(addClubStaff(id, 13_800_000_002)).rejects.toThrow('本校教师'); // her phone number
  await expect(addClubStudent(id, '20240108')).rejects.toThrow('不是学号');

  // Read afresh each time: archiving the club has to hide the tag while the membership itself
  // stays, as the count of 1 below shows.
  const tags = async () => (await getStudent(service.db, studentId)).clubMembershipTags;
  expect(await tags()).toEqual(['合唱团']);
  await changeClubState(await onlyClub(), 'archive');
  expect(await tags()).toEqual([]);
  const archived = await onlyClub('ARCHIVED');
  expect(archived).toMatchObject({ activeMemberCount: 1, allowedActions: ['RESTORE'] });
  await expect(addClubStudent(id, studentId)).rejects.toThrow('已归档');
  await changeClubState(archived, 'restore');
  // `archived` was read before the restore. The club is active again, so the check of its state
  // passes and only the outdated version stops the request.
  await expect(changeClubState(archived, 'archive')).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
});

test('who leaves a club can come back, and stays a student', async () => {
  const { id } = await onlyClub();
  const [member] = await listClubStudents(id, 'ACTIVE');
  if (!member) return expect.fail('has a member');
  await archiveClubStudent(id, member);
  // No ACTIVE membership is left to find, so this fails before the version is compared.
  await expect(archiveClubStudent(id, member)).rejects.toMatchObject({ status: 409 });
  expect(await onlyClub()).toMatchObject({ activeMemberCount: 0, archivedMemberCount: 1 });
  const [left] = await listClubStudents(id, 'ARCHIVED');
  // The same membership comes back with its version raised from 1 to 2, and the restore has to
  // name that 2.
  expect(left).toEqual({ ...member, membershipVersion: 2 });
  await restoreClubStudent(id, { id: studentId, membershipVersion: 2 });
  expect(await listClubStudents(id, 'ACTIVE')).toHaveLength(1);
});

test('an advisor sees the club, changes nothing, and is out once removed', async () => {
  const { id } = await onlyClub();
  signInAs(service, colleague, accountId);
  expect((await onlyClub()).allowedActions).toEqual([]);
  await expect(addClubStudent(id, studentId)).rejects.toMatchObject({ status: 403 });
  signInAs(service, coach, accountId);
  const [leader, advisor] = await listClubStaff(id);
  if (!leader || !advisor) return expect.fail('has staff');
  // The leader's place can't be archived, even by herself.
  await expect(archiveClubStaff(id, leader)).rejects.toMatchObject({ status: 409 });
  await archiveClubStaff(id, advisor);
  signInAs(service, colleague, accountId);
  expect(await listClubs('ACTIVE')).toEqual([]);
});

test('a list of more than a page is read to its end', async () => {
  signInAs(service, colleague);
  // The list route is set up with 100 as its page size limit, so 101 clubs make the client ask a
  // second time. They are made one after another, hence the longer timeout.
  for (let made = 0; made < 101; made += 1) await createClub(`社团${made}`);
  expect(await listClubs('ACTIVE')).toHaveLength(101);
  // The colleague leads these clubs, but outside an organization staff can't be added directly.
  expect((await listClubs('ACTIVE'))[0]?.allowedActions).not.toContain('MANAGE_STAFF');
}, 20_000);
