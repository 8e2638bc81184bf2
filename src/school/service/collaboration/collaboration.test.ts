import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { listCheckinCollaborators, setCheckinCollaboratorAccess } from '#grades/client/checkin-tasks.ts';
import { leaveClasses } from '#roster/service/leave-classes.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  acceptCollaborationInvitation,
  createCollaborationInvitation,
  declineCollaborationInvitation,
  getClassCollaborationContext,
  getCollaborationInvitation,
  removeCollaborationMember,
  resendCollaborationInvitation,
  revokeCollaborationInvitation,
  transferClassOwner,
  updateCollaborationMember,
} from '../../client/teacher-collaboration.ts';
import type { MemberPatch } from '../../contract/collaboration.ts';
import { classInvitations } from '../tables.ts';

const service = runTestService();
let owner: BuiltTeacher;
let colleague: BuiltTeacher;
let classId: string;

beforeEach(async () => {
  owner = await buildTeacher(service.db, { displayName: '林晓雨' });
  colleague = await buildTeacher(service.db, { displayName: '周明远' });
  classId = await buildClass(service.db, owner.accountId, owner, { name: '高一2班' });
  await buildStudent(service.db, owner.accountId, classId, { fullName: '孙逸' });
  signInAs(service, owner);
});

/** What stands in the address of a new link. */
async function newLink() {
  const { webUrl } = await createCollaborationInvitation(classId);
  const query = new URL(webUrl ?? '').searchParams;
  return [query.get('invitation') ?? '', query.get('token') ?? ''] as const;
}

const context = () => getClassCollaborationContext(classId);

async function joined(teacher: BuiltTeacher, accountId?: string) {
  signInAs(service, owner, accountId);
  const link = await newLink();
  signInAs(service, teacher);
  const { memberId } = await acceptCollaborationInvitation(...link);
  signInAs(service, owner, accountId);
  const member = (await context()).members.find(({ id }) => id === memberId);
  return member ?? expect.fail('stands in the class');
}

const patch: MemberPatch = {
  duty: 'ASSISTANT',
  subjectId: null,
  academicYearId: null,
  termId: null,
  validFrom: '2026-09-01',
  validUntil: null,
};

test('a colleague reads who invites her, accepts, and stands in the class', async () => {
  const link = await newLink();
  signInAs(service, colleague);
  await expect(context()).rejects.toThrow('需要班主任或学校管理员授权');
  const invitation = await getCollaborationInvitation(...link);
  expect(invitation).toMatchObject({ className: '高一2班', status: 'PENDING', allowedActions: ['ACCEPT'] });
  await expect(getCollaborationInvitation(link[0], 'guessed')).rejects.toThrow('无效');

  const answer = await acceptCollaborationInvitation(...link);
  expect(answer.classId).toBe(classId);
  expect(await acceptCollaborationInvitation(...link)).toEqual(answer);
  const { members, owner: leader, allowedActions, invitations } = await context();
  expect(members.map(({ displayName, duty, role }) => [displayName, duty, role])).toEqual([
    ['林晓雨', 'HOMEROOM', 'OWNER'],
    ['周明远', 'ASSISTANT', 'MEMBER'],
  ]);
  expect(leader?.displayName).toBe('林晓雨');
  expect(allowedActions).toEqual([]);
  expect(invitations).toMatchObject([{ status: 'ACCEPTED', webUrl: null }]);

  // She has no use for a second link, and leaves it to somebody else.
  signInAs(service, owner);
  const second = await newLink();
  signInAs(service, colleague);
  expect((await getCollaborationInvitation(...second)).allowedActions).toEqual([]);
  await acceptCollaborationInvitation(...second);
  await expect(declineCollaborationInvitation(...second)).rejects.toThrow('已经在这个班级');
  signInAs(service, owner);
  expect((await context()).invitations[0]).toMatchObject({
    status: 'PENDING',
    webUrl: expect.stringContaining(second[1]),
  });
});

test('of those who press at the same moment one gets in', async () => {
  const link = await newLink();
  const teachers = await Promise.all(Array.from({ length: 6 }, () => buildTeacher(service.db)));
  const tries = await Promise.allSettled(
    teachers.map((teacher) => {
      signInAs(service, teacher);
      return acceptCollaborationInvitation(...link);
    }),
  );
  expect(tries.filter(({ status }) => status === 'fulfilled')).toHaveLength(1);
  signInAs(service, owner);
  expect((await context()).members).toHaveLength(2);
});

test.each([
  ['withdrawn', ([id]: readonly string[]) => revokeCollaborationInvitation(classId, id as string), 'REVOKED'],
  ['made anew', ([id]: readonly string[]) => resendCollaborationInvitation(classId, id as string), 'REVOKED'],
  [
    'declined',
    ([id, token]: readonly string[]) => declineCollaborationInvitation(id as string, token as string),
    'DECLINED',
  ],
  [
    'a day old',
    ([id]: readonly string[]) =>
      service.db
        .update(classInvitations)
        .set({ expiresAt: new Date() })
        .where(eq(classInvitations.id, id as string)),
    'EXPIRED',
  ],
])('a link that was %s lets nobody in', async (_, end, status) => {
  const link = await newLink();
  if (status === 'DECLINED') signInAs(service, colleague);
  await end(link);
  signInAs(service, colleague);
  expect(await getCollaborationInvitation(...link)).toMatchObject({ status, allowedActions: [] });
  await expect(acceptCollaborationInvitation(...link)).rejects.toThrow('重新生成链接');
});

test('the one in charge sets what a colleague does, until when, and ends it', async () => {
  const member = await joined(colleague);
  await updateCollaborationMember(classId, member, { ...patch, duty: 'HOMEROOM' });
  await expect(updateCollaborationMember(classId, member, patch)).rejects.toThrow('刷新');
  const refused: [Partial<MemberPatch>, string][] = [
    [{ duty: 'SUBJECT' }, '选择学科'],
    [{ validUntil: '2026-08-31' }, '不能早于'],
    [{ validUntil: '2026-09-02' }, '已经过去'],
    [{ termId: member.id }, '同时选择'],
    [{ termId: member.id, academicYearId: member.id }, '不属于'],
  ];
  const changed = { ...member, version: member.version + 1 };
  for (const [change, words] of refused) {
    await expect(updateCollaborationMember(classId, changed, { ...patch, ...change })).rejects.toThrow(words);
  }

  // She leads the class now, too; the one in charge stays out of her reach.
  signInAs(service, colleague);
  const [leader] = (await context()).members;
  if (!leader) return expect.fail('has a leader');
  expect(leader.allowedActions).toEqual([]);
  await expect(removeCollaborationMember(classId, leader)).rejects.toThrow('负责人');
  await expect(transferClassOwner(classId, changed)).rejects.toThrow('只有班级负责人');

  signInAs(service, owner);
  await removeCollaborationMember(classId, changed);
  signInAs(service, colleague);
  await expect(context()).rejects.toThrow('需要班主任或学校管理员授权');
  expect((await joined(colleague)).duty).toBe('ASSISTANT');
});

test('who was removed does not come back by a link that she made herself', async () => {
  const member = await joined(colleague);
  await updateCollaborationMember(classId, member, { ...patch, duty: 'HOMEROOM' });
  signInAs(service, colleague);
  const link = await newLink();
  signInAs(service, owner);
  await removeCollaborationMember(classId, { ...member, version: member.version + 1 });
  expect((await context()).invitations[0]).toMatchObject({ status: 'REVOKED', webUrl: null });
  signInAs(service, colleague);
  await expect(acceptCollaborationInvitation(...link)).rejects.toThrow('已失效');
});

test('who was removed comes back without the tasks that were hers to manage', async () => {
  const member = await joined(colleague);
  const access = async () => {
    const [found] = await listCheckinCollaborators(classId);
    return found ?? expect.fail('may be given access');
  };
  await setCheckinCollaboratorAccess(classId, await access(), 'MANAGE');
  await removeCollaborationMember(classId, member);
  await joined(colleague);
  expect((await access()).effectiveAccess).toBe('NONE');
});

test('a class is handed on; whoever had it stays as homeroom teacher', async () => {
  const member = await joined(colleague);
  await transferClassOwner(classId, member);
  const { members, allowedActions } = await context();
  expect(members.map(({ displayName, duty, role }) => [displayName, duty, role])).toEqual([
    ['周明远', 'HOMEROOM', 'OWNER'],
    ['林晓雨', 'HOMEROOM', 'MEMBER'],
  ]);
  expect(allowedActions).toContain('MANAGE_MEMBERS');
  const former = members[1] as typeof member;
  await expect(transferClassOwner(classId, former)).rejects.toThrow('只有班级负责人');

  // The new one in charge deletes her account: nobody administers a personal one, so who led the class takes it back.
  await leaveClasses(service.db, { userId: colleague.userId, purgeAfter: new Date() });
  await transferClassOwner(classId, former);
  expect((await context()).owner?.userId).toBe(owner.userId);
});

test('the administrators of a school appoint whoever is in charge next', async () => {
  const school = await buildSchool(service.db, { admin: colleague, teachers: [owner] });
  const other = await buildTeacher(service.db);
  classId = await buildClass(service.db, school.accountId, owner);
  const member = await joined(other, school.accountId);
  signInAs(service, colleague, school.accountId);
  await transferClassOwner(classId, member);
  expect((await context()).owner?.userId).toBe(other.userId);
});
