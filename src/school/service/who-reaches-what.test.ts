/*
 * Checks, against a running test service, who can reach a class and by what right: unit grants,
 * teaching relations, invitations and membership of a school. The client functions act as whoever
 * signInAs named last, normally the administrator, while askAs sends requests as another teacher
 * with that teacher's cookie. School, administrator and class are built once and shared, but each
 * test gets a new teacher, so rights given in one test don't show in the next. Access is mostly
 * read back through rightsOf, where null means none.
 */
import { randomUUID } from 'node:crypto';
import { and, eq, sql } from 'drizzle-orm';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { heldAccounts } from '#core/service/accounts.ts';
import { termOf } from '#core/service/catalogue.ts';
import { joinSchool } from '#core/service/schools.ts';
import { subjects, teacherProfiles, terms, users } from '#core/service/tables.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { classMemberships, classStaff } from '#roster/service/tables.ts';
import { buildClass, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { runTestService } from '#service/testing.ts';
import {
  listOrganizationMembers,
  removeOrganizationMember,
  setOrganizationMemberRole,
} from '../client/organization-api.ts';
import {
  archiveOrganizationUnit,
  createOrganizationUnit,
  detachUnitClassLink,
  fetchSchoolFoundationBundle,
  grantUnitAuthorization,
  linkClassToUnit,
  listUnitAuthorizations,
  listUnitClassLinks,
  revokeUnitAuthorization,
  updateOrganizationUnit,
  updateUnitAuthorization,
} from '../client/school-foundation.ts';
import { teachingAssignments } from './tables.ts';

const service = runTestService();
const reason = '测试安排';
let admin: BuiltTeacher;
let teacher: BuiltTeacher;
let school: Awaited<ReturnType<typeof buildSchool>>;
let classId: string;

// The class belongs to the administrator, so the teacher of a test starts without any right in it.
beforeAll(async () => {
  admin = await buildTeacher(service.db, { displayName: '方砚秋' });
  school = await buildSchool(service.db, { admin });
  classId = await buildClass(service.db, school.accountId, admin, { name: '初二1班' });
});

// Signing in again is needed because a test may leave the clients signed in as somebody else, as
// the last one does.
beforeEach(async () => {
  teacher = await buildTeacher(service.db, { displayName: '许承志' });
  await joinSchool(service.db, school, teacher.userId);
  signInAs(service, admin, school.accountId);
});

/**
 * Taken when the module loads, so a later replacement of the global fetch doesn't affect askAs.
 */
const realFetch = globalThis.fetch;

/** Asks as somebody else than who is signed in to the clients. */
async function askAs({ cookie }: BuiltTeacher, path: string, accountId: string, init: RequestInit = {}) {
  // The headers of the call come last, so they can add to these or replace them, as rightsOf does
  // to name a role.
  const headers = { cookie, 'content-type': 'application/json', 'x-kelvo-account-context': accountId, ...init.headers };
  const answer = await realFetch(new URL(path, service.origin), { ...init, headers });
  return { status: answer.status, data: (await answer.json()).data };
}

const classesOf = (who: BuiltTeacher, accountId = school.accountId) =>
  askAs(who, '/api/kelvo/v1/roster/classes', accountId);

/** What a teacher may do in the class, working in an account and perhaps in one role. */
async function rightsOf(who: BuiltTeacher, accountId = school.accountId, roleId = '') {
  const headers = { 'x-kelvo-role-context': roleId };
  const { data } = await askAs(who, `/api/kelvo/v1/roster/classes/${classId}/context`, accountId, { headers });
  // A refused request carries no class context, and that becomes null, distinct from an empty list
  // of actions.
  return (data?.space.authorization.allowedActions as string[]) ?? null;
}

const profileOf = async ({ userId }: BuiltTeacher) => {
  // A user can have a profile in several accounts, so the school is part of the condition.
  const isMeant = and(eq(teacherProfiles.principalId, userId), eq(teacherProfiles.accountId, school.accountId));
  const [profile] = await service.db.select().from(teacherProfiles).where(isMeant);
  return profile?.id as string;
};

async function makeUnit() {
  // The school is shared by the tests and two of its active units can't have the same code, hence
  // a random one. It also finds the unit in the list, where the name is the same for each unit
  // made here.
  const code = randomUUID();
  const draft = { kind: 'GRADE_GROUP' as const, code, name: '初二年级组', managerTeacherProfileId: null, reason };
  await createOrganizationUnit(draft);
  const unit = (await fetchSchoolFoundationBundle()).organizationUnits.find((found) => found.code === code);
  if (!unit) throw new Error('the unit is not listed');
  return { unit, draft };
}

test('a grant for a unit opens its classes while grant, class and unit are in force', async () => {
  const { unit, draft } = await makeUnit();
  // This raises the unit to version 2, while the unit object still holds the version from before.
  // Archiving further down therefore states version 2 itself.
  await updateOrganizationUnit(unit, { ...draft, managerTeacherProfileId: await profileOf(teacher) });
  await linkClassToUnit(unit.id, { classId, reason });
  expect(await rightsOf(teacher)).toBeNull(); // being in charge of the unit gives nothing

  await grantUnitAuthorization(unit.id, { teacherProfileId: await profileOf(teacher), access: 'READ', reason });
  // Compared exactly, so a READ grant that allowed one action more would fail here.
  expect(await rightsOf(teacher)).toEqual(['SPACE_VIEW', 'MEMBER_VIEW', 'ATTENDANCE_VIEW']);
  // The role that comes from the grant is expected last in the list. Its id is then sent as the
  // role context, to show that the class is also open when working in that role alone.
  const roles = (await heldAccounts(service.db, { user: { id: teacher.userId }, confinedTo: null })).flatMap(
    (account) => account.roles,
  );
  expect(roles.at(-1)).toMatchObject({ role: 'DEPARTMENT_VIEWER', organizationUnitName: '初二年级组' });
  expect(await rightsOf(teacher, school.accountId, roles.at(-1)?.id)).toContain('MEMBER_VIEW');

  const [grant] = await listUnitAuthorizations(unit.id);
  const [link] = await listUnitClassLinks(unit.id);
  if (!grant || !link) throw new Error('not listed');
  await updateUnitAuthorization(grant, { access: 'MANAGE', reason });
  // The grant object still has the version from before the first update, so using it a second time
  // must be refused as stale.
  await expect(updateUnitAuthorization(grant, { access: 'READ', reason })).rejects.toMatchObject({
    code: 'VERSION_CONFLICT',
  });
  // The access of the grant reaches other parts of the service too: MANAGE on the unit shows up as
  // MANAGE on its class, but without the right to delegate.
  const tasks = await askAs(teacher, '/api/checkin/context', school.accountId);
  expect(tasks.data.classes).toMatchObject([{ id: classId, access: 'MANAGE', canDelegate: false }]);

  // The grant itself is still in force here; losing the link is enough to close the class.
  await detachUnitClassLink(link, reason);
  expect(await rightsOf(teacher)).toBeNull();
  // A detached link doesn't stand in the way of a new one, and the old grant opens the class again
  // without being renewed. A second link while this one is active is a duplicate.
  await linkClassToUnit(unit.id, { classId, reason });
  expect(await rightsOf(teacher)).toContain('MEMBER_VIEW');
  await expect(linkClassToUnit(unit.id, { classId, reason })).rejects.toMatchObject({ code: 'DUPLICATE' });
  await archiveOrganizationUnit({ ...unit, version: 2 }, reason);
  expect(await rightsOf(teacher)).toBeNull();
  // holdUnit refuses the archived unit before the class is looked at, so this is not the duplicate
  // error from above.
  await expect(linkClassToUnit(unit.id, { classId, reason })).rejects.toMatchObject({ status: 409 });
  await expect(createOrganizationUnit({ ...draft, code: ' ' })).rejects.toMatchObject({ status: 400 });
});

test('a revoked grant is over at once and can be given anew', async () => {
  const { unit } = await makeUnit();
  await linkClassToUnit(unit.id, { classId, reason });
  const grant = { teacherProfileId: await profileOf(teacher), access: 'READ', reason } as const;
  // Both requests are sent without waiting for each other. Either may win, so the outcomes are
  // sorted before they are compared: one is granted and the other refused.
  const both = await Promise.allSettled([1, 2].map(() => grantUnitAuthorization(unit.id, grant)));
  expect(both.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const [given] = await listUnitAuthorizations(unit.id);
  if (given) await revokeUnitAuthorization(given, reason);
  expect(await rightsOf(teacher)).toBeNull();
  // The revoked grant is gone from the client's list, and it must not count as a duplicate when
  // the same one is given again.
  expect(await listUnitAuthorizations(unit.id)).toEqual([]);
  await grantUnitAuthorization(unit.id, grant);
  expect(await rightsOf(teacher)).not.toBeNull();
});

test('a teaching relation counts from its first day to its last, without one to the end of its term', async () => {
  const { db } = service;
  const today = shanghaiToday();
  const day = (offset: number) => addCalendarDays(today, offset);
  const now = await termOf(db, school.accountId, today);
  const [subject] = await db.select().from(subjects).where(eq(subjects.accountId, school.accountId));
  // A term that ended yesterday, for relations that have no last day of their own.
  const pastId = await insertRow(db, terms, {
    accountId: school.accountId,
    academicYearId: now?.year.id as string,
    code: 'past',
    name: '上学期',
    sequence: 0,
    startsOn: day(-200),
    endsOn: day(-1),
  });
  // Valid in everything but its dates, which each case adds, so that only the dates decide the
  // outcome.
  const relation = {
    accountId: school.accountId,
    classId,
    teacherProfileId: await profileOf(teacher),
    academicYearId: now?.year.id as string,
    termId: now?.term.id as string,
    subjectId: subject?.id,
    duty: 'SUBJECT' as const,
  };
  // Pairs of dates and whether they give rights. The first and last day both count: from nine days
  // ago to today is in force, to yesterday is not. Without endsOn the term decides, so the past
  // term ends it; an endsOn of tomorrow outweighs that same term. An endedAt ends the relation at
  // once, even in the current term.
  const cases: [Partial<typeof teachingAssignments.$inferInsert> & { startsOn: string }, boolean][] = [
    [{ startsOn: today }, true],
    [{ startsOn: day(1) }, false],
    [{ startsOn: day(-9), endsOn: today }, true],
    [{ startsOn: day(-9), endsOn: day(-1) }, false],
    [{ startsOn: day(-9), termId: pastId }, false],
    [{ startsOn: day(-9), termId: pastId, endsOn: day(1) }, true],
    [{ startsOn: day(-9), endedAt: new Date() }, false],
  ];
  for (const [dates, counts] of cases) {
    // The relation of the case before must go first, or its rights would hide a case that should
    // give none.
    await db.delete(teachingAssignments);
    await db.insert(teachingAssignments).values({ ...relation, ...dates });
    // The dates are the message of the assertion, so a failure names its case.
    expect(await rightsOf(teacher), JSON.stringify(dates)).toEqual(
      counts ? expect.arrayContaining(['ATTENDANCE_MANAGE']) : null,
    );
  }
});

test('an invited colleague reaches the one class, and nothing else of its account', async () => {
  const { db } = service;
  // The two have separate accounts, and the guest is only brought into one class of the owner's.
  const [owner, guest] = [await buildTeacher(db), await buildTeacher(db)];
  const shared = await buildClass(db, owner.accountId, owner, { name: '初三1班' });
  const other = await buildClass(db, owner.accountId, owner, { name: '初三2班' });
  await buildStaff(db, shared, guest, 'SUBJECT', guest.accountId);
  const studentId = await buildStudent(db, owner.accountId, shared);
  const hiddenId = await buildStudent(db, owner.accountId, other);
  // Matching an array also compares its length, so the owner's second class would make this fail
  // if it were listed.
  expect((await classesOf(guest, guest.accountId)).data).toMatchObject([{ id: shared, assigned_role: '任课教师' }]);
  // The shared class is reached from the guest's own account; working in the owner's account is
  // refused.
  expect((await classesOf(guest, owner.accountId)).status).toBe(403);
  const student = (id: string) => askAs(guest, `/api/kelvo/v1/roster/students/${id}`, guest.accountId);
  expect((await student(studentId)).status).toBe(200);
  // Either answer will do, since both withhold the student.
  expect([403, 404]).toContain((await student(hiddenId)).status);
});

test('no student moves between two accounts, whichever is asked about first', async () => {
  const { db } = service;
  const [owner, guest] = [await buildTeacher(db), await buildTeacher(db)];
  const shared = await buildClass(db, owner.accountId, owner, { name: '初三1班' });
  // Puts the guest on the staff of the shared class, so that she has a place in both classes and
  // the moves fail although she works in each.
  await db.insert(classStaff).values({
    ...{ classId: shared, userId: guest.userId, role: 'MEMBER', duty: 'HOMEROOM' },
    joinedAccountId: guest.accountId,
  });
  const own = await buildClass(db, guest.accountId, guest, { name: '自己的班' });
  // Pairs of student and target class: first out of the guest's account into the shared class,
  // then from there into her own.
  const moves: [string, string][] = [
    [await buildStudent(db, guest.accountId, own), shared],
    [await buildStudent(db, owner.accountId, shared), own],
  ];
  for (const [studentId, targetClassId] of moves) {
    // The versions sent are the current ones, so that the refusal can't be put down to a stale
    // request.
    const [membership] = await db.select().from(classMemberships).where(eq(classMemberships.studentId, studentId));
    const move = { targetClassId, expectedStudentVersion: 1, expectedMembershipVersion: membership?.version, reason };
    const path = `/api/kelvo/v1/roster/students/${studentId}/transfer`;
    const answer = await askAs(guest, path, guest.accountId, { method: 'POST', body: JSON.stringify(move) });
    expect(answer.status).toBe(403);
  }
});

test('who is removed is out with her next request, and comes back without the old classes', async () => {
  const { db } = service;
  // A class of her own in the school, so that there is something to lose on removal.
  const ownClass = await buildClass(db, school.accountId, teacher, { name: '初一9班' });
  expect((await classesOf(teacher)).data).toMatchObject([{ id: ownClass }]);
  const { unit, draft } = await makeUnit();
  // Fetches the list anew on each call, which shows the manager before and after the removal.
  const managerOfUnit = async () =>
    (await fetchSchoolFoundationBundle()).organizationUnits.find(({ id }) => id === unit.id)?.managerName;
  await updateOrganizationUnit(unit, { ...draft, managerTeacherProfileId: await profileOf(teacher) });
  expect(await managerOfUnit()).toBe('许承志');
  // The member API identifies people by publicId, not by the internal id that the builders return.
  const [user] = await db.select().from(users).where(eq(users.id, teacher.userId));
  await removeOrganizationMember(school.organizationId, user?.publicId as string);
  // The cookie is the same as before: the removal takes effect without a new sign-in. The unit
  // loses her as its manager too.
  expect((await classesOf(teacher)).status).toBe(403);
  expect(await managerOfUnit()).toBeNull();
  await joinSchool(db, school, teacher.userId);
  // Joining again makes her a member, but the class she had before is not given back.
  expect((await classesOf(teacher)).data).toEqual([]);
});

test('a school keeps an administrator, also when two demote each other at once', async () => {
  const [lin, zhou] = [await buildTeacher(service.db), await buildTeacher(service.db)];
  // A school apart from the shared one, since this test takes administrators away.
  const ours = await buildSchool(service.db, { admin: lin, teachers: [zhou] });
  const idOf = async ({ userId }: BuiltTeacher) =>
    (await service.db.select().from(users).where(eq(users.id, userId)))[0]?.publicId as string;
  const [linId, zhouId] = [await idOf(lin), await idOf(zhou)];
  const demote = (who: BuiltTeacher, userId: string) =>
    askAs(who, `/api/kelvo/v2/org/organizations/${ours.organizationId}/members/${userId}/role`, ours.accountId, {
      method: 'PATCH',
      body: JSON.stringify({ roleCode: 'organization_teacher' }),
    });
  // Whether the two requests really overlap depends on timing, so the race is run 20 times.
  for (let time = 0; time < 20; time += 1) {
    // Makes both administrators again, written straight to the table because after a round one of
    // them no longer is.
    await service.db.execute(sql`
      update organization_members set role_codes = '{organization_admin,organization_teacher}'
      where organization_id = ${ours.organizationId}`);
    // askAs resolves for a refusal as well, so the demotion that loses doesn't end the test.
    await Promise.all([demote(lin, zhouId), demote(zhou, linId)]);
    signInAs(service, lin, ours.accountId);
    const { members } = await listOrganizationMembers(ours.organizationId);
    // None would mean that both demotions went through, two that neither did.
    expect(members.filter(({ roleCodes }) => roleCodes.includes('organization_admin'))).toHaveLength(1);
  }
  // The clients are still signed in as a member of the new school, who has no say in the shared
  // one.
  await expect(setOrganizationMemberRole(school.organizationId, zhouId, 'organization_admin')).rejects.toMatchObject({
    status: 403,
  });
});
