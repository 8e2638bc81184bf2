/*
 * Tests teaching relations through the client functions, from the dates that open and close access
 * to the names that outlive a teacher. One school with an administrator, a teacher and a class is
 * built beforehand and shared by most tests, which add relations to it. Requests run as whoever
 * signed in last, so helpers and tests that switch to the teacher switch back to the
 * administrator. A few tests build a school or class of their own, to keep their changes apart.
 */
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test, vi } from 'vitest';
import { updateAccountProfile } from '#core/account/account-profile.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import {
  listCheckinCollaborators,
  listCheckinContextClasses,
  setCheckinCollaboratorAccess,
} from '#grades/client/checkin-tasks.ts';
import { buildClass, buildStaff } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { deleteOrgSubject, listSubjects } from '#shell/subjects/school-subjects.ts';
import { listOrganizationMembers, removeOrganizationMember } from '../../client/organization-api.ts';
import {
  createTeachingAssignment,
  fetchSchoolFoundationBundle,
  transitionTeachingAssignment,
} from '../../client/school-foundation.ts';
import { getClassCollaborationContext, removeCollaborationMember } from '../../client/teacher-collaboration.ts';
import type { NewTeachingAssignment, TeachingAssignment } from '../../contract/teaching.ts';
import { readCatalogue } from '../foundation.ts';
import { teachingAssignments } from '../tables.ts';
import { buildUnit } from '../testing.ts';

const service = runTestService();
let admin: BuiltTeacher;
let teacher: BuiltTeacher;
let accountId: string;
let classId: string;
let draft: NewTeachingAssignment;

/**
 * The arguments that follow the id when a relation is ended: the version of a row not changed
 * since it was made, the transition and the reason.
 */
const END = [1, 'end', '教学安排调整'] as const;

beforeAll(async () => {
  admin = await buildTeacher(service.db, { displayName: '陈校长' });
  teacher = await buildTeacher(service.db, { displayName: '周明远' });
  ({ accountId } = await buildSchool(service.db, { admin, teachers: [teacher] }));
  classId = await buildClass(service.db, accountId, admin, { name: '高一2班' });
  signInAs(service, admin, accountId);
  // The draft needs the id of the teacher's profile, which differs from her user id, so it is
  // looked up in what the administrator can read.
  const { catalog, profiles } = await fetchSchoolFoundationBundle();
  const term = catalog.terms.find(({ status }) => status === 'ACTIVE');
  // A start long past and no end make the relation active at once and let it last until the end of
  // the current term.
  draft = {
    teacherProfileId: profiles.find(({ principalId }) => principalId === teacher.userId)?.id ?? '',
    classId,
    academicYearId: term?.academicYearId ?? '',
    termId: term?.id ?? '',
    subjectId: catalog.subjects[0]?.id ?? '',
    duty: 'SUBJECT',
    startsOn: '2020-09-01',
    reason: '组织教学安排',
  };
});

const relations = async () => (await fetchSchoolFoundationBundle()).assignments;
/**
 * Counts in UTC, whose date can be a day behind Shanghai's. Two days of distance keep the result
 * on the intended side: at 20:00 UTC on the 10th it is the 11th in Shanghai, and the 12th is still
 * ahead.
 */
const dayFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);

/**
 * Tries to open the class as the teacher and takes any failure as no access.
 */
async function reaches() {
  signInAs(service, teacher, accountId);
  const context = await getClassCollaborationContext(classId).catch(() => null);
  signInAs(service, admin, accountId);
  return context !== null;
}

test('a relation gives access from its first day to its last, and by hand it ends at once', async () => {
  const cases: [Partial<NewTeachingAssignment>, status: string, isOpen: boolean][] = [
    [{ startsOn: dayFromNow(2), endsOn: dayFromNow(3) }, 'PLANNED', false],
    [{ endsOn: dayFromNow(-2) }, 'ENDED', false],
    [{ duty: 'ASSISTANT' }, 'ACTIVE', true],
  ];
  // The reason is not among the fields of a listed relation, so it is left out of the comparison.
  const { reason: _, ...kept } = draft;
  for (const [change, status, isOpen] of cases) {
    // Relations ended in earlier rounds stay in the list, so the new one is found as the id that
    // was not there before.
    const before = (await relations()).map(({ id }) => id);
    await createTeachingAssignment({ ...draft, ...change });
    const made = (await relations()).find(({ id }) => !before.includes(id));
    expect(made).toMatchObject({ ...kept, ...change, status });
    expect(await reaches()).toBe(isOpen);
    // Besides closing access, this clears the way for the next round: the planned relation would
    // otherwise make an equal one a duplicate.
    await transitionTeachingAssignment(made?.id ?? '', ...END);
    expect(await reaches()).toBe(false);
  }
});

test('her grant for the tasks of a class counts while she teaches there, and goes with what is ended by hand', async () => {
  const { db } = service;
  const own = await buildClass(db, accountId, admin, { name: '高一3班' });
  await buildUnit(db, { accountId, classId: own }, teacher); // she may look at the class all the time
  const begin = async () => {
    await createTeachingAssignment({ ...draft, classId: own });
    // The homeroom row of the class has no subject, and the relation of the past term is no longer
    // active; both are passed over.
    const isNew = (relation: TeachingAssignment) => relation.subjectId && relation.status === 'ACTIVE';
    return (await relations()).find((relation) => relation.classId === own && isNew(relation))?.id ?? '';
  };
  // Gives her access to the check-in tasks of this class, with NONE when the class is not offered
  // to her at all.
  const access = async () => {
    signInAs(service, teacher, accountId);
    const classes = await listCheckinContextClasses();
    signInAs(service, admin, accountId);
    return classes.find(({ id }) => id === own)?.access ?? 'NONE';
  };

  const relationId = await begin();
  const [colleague] = await listCheckinCollaborators(own);
  if (!colleague) return expect.fail('may be given access');
  await setCheckinCollaboratorAccess(own, colleague, 'MANAGE');
  // She now stands in the class twice, as a member of its staff and through the teaching relation.
  // Removing the member must leave the grant alone, since the relation still carries it.
  await buildStaff(db, own, teacher, 'SUBJECT');
  const member = (await getClassCollaborationContext(own)).members.find(({ userId }) => userId === teacher.userId);
  if (!member) return expect.fail('stands in the class');
  const { accessLeft } = await removeCollaborationMember(own, member);
  // The answer names what still lets her in: the subject she teaches and the unit made above.
  expect(accessLeft).toEqual({ subjects: ['语文'], units: ['保密年级组'], isAdministrator: false });
  expect(await access()).toBe('MANAGE');

  // The term is over; in the next one she teaches there again.
  const isFirst = eq(teachingAssignments.id, relationId);
  // Written straight to the table, because ending through the client would set the end by hand and
  // drop the grant. Here only the last day moves into the past.
  await db
    .update(teachingAssignments)
    .set({ endsOn: dayFromNow(-2) })
    .where(isFirst);
  expect(await access()).toBe('NONE');
  // The same draft is accepted again, as the earlier relation has run out. The grant was never
  // removed, so it counts once more without being given anew.
  const renewedId = await begin();
  expect(await access()).toBe('MANAGE');

  await transitionTeachingAssignment(renewedId, ...END);
  // An equal relation after an end by hand does not bring the grant back.
  await begin();
  expect(await access()).toBe('NONE');
});

test('a relation stands once, and names what belongs to the school', async () => {
  await createTeachingAssignment(draft);
  await expect(createTeachingAssignment(draft)).rejects.toMatchObject({ code: 'DUPLICATE' });
  const { catalog } = await fetchSchoolFoundationBundle();
  const subjectId = catalog.subjects[1]?.id ?? '';
  // Another subject keeps the draft apart from the relation just made, so the refusal can only
  // concern the dates.
  await expect(createTeachingAssignment({ ...draft, subjectId, endsOn: '2020-08-31' })).rejects.toThrow('不能早于');
  // The id of a class has the right form for a year but matches none, so the joined search finds
  // nothing.
  await expect(createTeachingAssignment({ ...draft, academicYearId: classId })).rejects.toThrow('不属于本校');
  // This class lies in the administrator's personal account, not in the school she is working in.
  const elsewhere = await buildClass(service.db, admin.accountId, admin);
  await expect(createTeachingAssignment({ ...draft, subjectId, classId: elsewhere })).rejects.toThrow('不属于本校');

  signInAs(service, teacher, accountId);
  // The draft itself is valid for an administrator, so the refusal comes from who is asking.
  await expect(createTeachingAssignment({ ...draft, subjectId })).rejects.toMatchObject({ status: 403 });
  signInAs(service, admin, accountId);
});

test('a relation keeps the names of its subject and of a teacher who has left', async () => {
  const { db } = service;
  const leaving = await buildTeacher(db, { displayName: '老师6050' });
  // A separate school, because the test deletes a subject and removes a teacher, which would
  // disturb the others.
  const school = await buildSchool(db, { admin, teachers: [leaving] });
  const own = await buildClass(db, school.accountId, admin);
  signInAs(service, leaving);
  // The new name is set before the relation is made, and both the profile and the relation must
  // show it.
  await updateAccountProfile({ displayName: '苏婉', avatarUrl: null, defaultSubject: null, profileVersion: 1 });
  signInAs(service, admin, school.accountId);

  const { catalog, profiles } = await fetchSchoolFoundationBundle();
  const profile = profiles.find(({ principalId }) => principalId === leaving.userId);
  expect(profile?.displayName).toBe('苏婉');
  const [subject] = await listSubjects();
  const subjectId = subject?.id ?? '';
  const term = catalog.terms.find(({ status }) => status === 'ACTIVE');
  const place = { classId: own, subjectId, academicYearId: term?.academicYearId ?? '', termId: term?.id ?? '' };
  await createTeachingAssignment({ ...draft, ...place, teacherProfileId: profile?.id ?? '' });

  // A subject in use is kept unless the last argument confirms the deletion.
  await expect(deleteOrgSubject(subjectId, 1, '测试')).rejects.toMatchObject({ code: 'SUBJECT_IN_USE' });
  await deleteOrgSubject(subjectId, 1, '测试', true);
  const { members } = await listOrganizationMembers(school.organizationId);
  const member = members.find(({ fullName }) => fullName === '苏婉');
  await removeOrganizationMember(school.organizationId, member?.userId ?? '');
  // The duty tells the relation apart from the homeroom row of the class.
  const relation = (await relations()).find(({ duty }) => duty === 'SUBJECT');
  expect(relation).toMatchObject({ teacherName: '苏婉', subjectName: subject?.name });
  // The teacher is gone from the profiles although her relation is still listed.
  expect((await fetchSchoolFoundationBundle()).profiles).toHaveLength(1);
  signInAs(service, admin, accountId);
});

// The first two days lie on either side of the boundary: on 30 June the list ends with the current
// school year, from 1 July it includes the next.
test.each([
  ['2031-06-30', '2030-2031'],
  ['2031-07-01', '2031-2032'],
  ['2031-09-01', '2031-2032'],
])('on %s the last school year to choose is %s', async (day, last) => {
  const { accountId: id } = await buildTeacher(service.db);
  // Only the date is replaced; timers stay real, so waiting for the database still works. Eight in
  // the morning in Shanghai is midnight UTC, which gives the same day in both.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T08:00:00+08:00`) });
  const { terms } = await readCatalogue(service.db, { id, timeZone: 'Asia/Shanghai' });
  vi.useRealTimers();
  expect(terms.at(-1)?.name).toBe(`${last} 第二学期`);
});

test('homeroom teachers stand in the list; the one in charge is replaced among the members', async () => {
  // The homeroom row comes first, since its class sorts ahead of 高一3班 and rows without a subject
  // lead their class.
  const [homeroom] = await relations();
  expect(homeroom).toMatchObject({ duty: 'HOMEROOM', classId, status: 'ACTIVE', subjectId: null });
  // She owns the class, so ending is refused with a hint to hand it over among the members.
  await expect(transitionTeachingAssignment(homeroom?.id ?? '', ...END)).rejects.toThrow('协作成员');
});

test('a personal account has its catalogue and classes, and no teachers', async () => {
  signInAs(service, teacher);
  expect(await fetchSchoolFoundationBundle()).toMatchObject({ profiles: [], assignments: [], organizationUnits: [] });
});
