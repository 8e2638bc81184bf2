/*
 * Checks what the context endpoint reports for the same people in different accounts. A right
 * depends on the account signed in to: the newcomer has no class in the school but has one in her
 * personal account, so her answers differ between the two.
 */
import { expect, test } from 'vitest';
import { buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { fetchDailyWorkContext } from '#growth/client/daily-work-context.ts';
import { buildClass, buildStaff } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';

const service = runTestService();

test('points may be given by every teacher of a class, in the account that has the class', async () => {
  const { db } = service;
  const [admin, homeroom, colleague, newcomer] = await Promise.all([1, 2, 3, 4].map(() => buildTeacher(db)));
  if (!admin || !homeroom || !colleague || !newcomer) throw new Error();
  const school = await buildSchool(db, { admin, teachers: [homeroom, colleague, newcomer] });
  await buildStaff(db, await buildClass(db, school.accountId, homeroom), colleague, 'SUBJECT');
  await buildClass(db, newcomer.accountId, newcomer);

  // Signing in must come before the fetch, which takes no account itself. Only the first
  // capability is read, as the service returns a list of one.
  const seen = async (teacher: typeof admin, accountId: string) => {
    signInAs(service, teacher, accountId);
    const [capability] = await fetchDailyWorkContext();
    return [capability?.organizationName, capability?.canManagePoints, capability?.canManageOrgRules];
  };
  expect(await seen(admin, school.accountId)).toEqual(['实验学校', true, true]);
  expect(await seen(colleague, school.accountId)).toEqual(['实验学校', true, false]);
  expect(await seen(newcomer, school.accountId)).toEqual(['实验学校', false, false]);
  // The name of a personal account is not the point here, so any string will do.
  expect(await seen(newcomer, newcomer.accountId)).toEqual([expect.any(String), true, true]);
});
