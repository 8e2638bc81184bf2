import { expect, test } from 'vitest';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  createGuardianInvite,
  listGuardianInvites,
  listGuardianLinks,
  revokeGuardianInvite,
  revokeGuardianLink,
} from '../client/guardians.ts';
import { buildClass, buildStudent } from './testing.ts';

const service = runTestService();

/**
 * Gives back only the status. Each call comes as a new guardian, so two calls never stand for the
 * same person.
 */
const enter = async (code = '') => {
  const answer = await fetch('/dev/guardian', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ code }),
  });
  return answer.status;
};

test('a code is shown once, binds one guardian, and can be taken back before and after', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db);
  const classId = await buildClass(db, teacher.accountId, teacher);
  const studentId = await buildStudent(db, teacher.accountId, classId);
  signInAs(service, teacher);
  const issue = () =>
    createGuardianInvite({ studentId, relation: '母亲', visibleScopes: ['growth', 'attendance'], expiresInHours: 24 });

  const { inviteCode, id } = await issue();
  expect(inviteCode).toHaveLength(10);
  // Searches the whole serialised list, so the code may not turn up in any field.
  expect(JSON.stringify(await listGuardianInvites(studentId))).not.toContain(inviteCode);
  // Three entries race for one invite, one of them in lower case. Which wins is open, hence the
  // sort: one 200, two 404.
  const entries = await Promise.all([enter(inviteCode), enter(inviteCode?.toLowerCase()), enter(inviteCode)]);
  expect(entries.sort()).toEqual([200, 404, 404]);
  expect(await listGuardianInvites(studentId)).toMatchObject([{ id, status: 'ACCEPTED' }]);
  // The invite is no longer pending, which is refused before the version is compared.
  await expect(revokeGuardianInvite(id, 2, '撤销')).rejects.toMatchObject({ status: 409 });

  const [link] = await listGuardianLinks(studentId);
  expect(link).toMatchObject({ relation: '母亲', visibleScopes: ['growth', 'attendance'], status: 'ACTIVE' });
  await revokeGuardianLink(link?.id ?? '', 1, '撤销绑定');
  expect(await listGuardianLinks(studentId, false)).toEqual([]);

  // An accepted invite does not stand in the way of another for the same student.
  const second = await issue();
  await revokeGuardianInvite(second.id, 1, '撤销');
  expect(await enter(second.inviteCode)).toBe(404);
  expect(await listGuardianInvites(studentId, false)).toEqual([]);
});
