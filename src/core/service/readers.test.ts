/*
 * Drives the workbench's own client functions against a test service, so that an answer is judged
 * after the client has read it. All tests share one teacher, who administers one school and is
 * signed in once before the first test. What one test saves stays in the database for those after
 * it.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { updateAccountProfile } from '#core/account/account-profile.ts';
import { getAccountSecurity, listLoginSessions, saveLoginPreferences } from '#core/account/account-security.ts';
import { listBusinessAccounts } from '#core/account/accounts.ts';
import { getReauthStatus, startPlatformSmsReauth, verifyPlatformSmsReauth } from '#core/account/reauthentication.ts';
import { getInviteProfile } from '#core/referral/referrals.ts';
import { probeSession } from '#core/session/probe.ts';
import { getSchoolFoundationContext } from '#core/session/school-context.ts';
import { runTestService } from '#service/testing.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, lastCode, signInAs } from './testing.ts';

const service = runTestService();
let teacher: BuiltTeacher;
beforeAll(async () => {
  teacher = await buildTeacher(service.db);
  await buildSchool(service.db, { admin: teacher });
  signInAs(service, teacher);
}, 60_000);
afterAll(() => void vi.unstubAllGlobals());

// The workbench refuses an answer as a whole when one field has another form: its own readers are the judges here.

test('the workbench reads who is signed in, their accounts and their school', async () => {
  expect(await probeSession()).toMatchObject({ kind: 'authenticated', session: { id: teacher.userId, email: '' } });
  const list = await listBusinessAccounts();
  // Narrows the type for the lines below, and a failure shows the reader's own message.
  if (list.kind !== 'ready') throw new Error(list.message);
  // The order matters here: the personal account comes first, so accounts[1] below is the school.
  expect(list.accounts.map(({ kind }) => kind)).toEqual(['PERSONAL', 'ORGANIZATION']);
  const scope = { accountId: list.accounts[1]?.id ?? '', roleContextId: null };
  expect(await getSchoolFoundationContext(scope)).toMatchObject({
    organization: { name: '实验学校' },
    defaultRoleContextId: list.accounts[1]?.roles[0]?.id,
  });
  expect(await getInviteProfile()).toMatchObject({ claim: { eligible: true }, rewards: { grantedDays: 0 } });
});

test('a profile is saved unless it was saved elsewhere since; a chosen picture stays in the browser', async () => {
  // The blanks around the name are there to be trimmed, and 1 is the version of a user who has not
  // been changed yet.
  const profile = { displayName: ' 林老师 ', avatarUrl: '/avatar/1', defaultSubject: '语文', profileVersion: 1 };
  const saved = await updateAccountProfile(profile);
  expect(saved).toEqual({ ...profile, displayName: '林老师', gender: null, profileVersion: 2 });
  // The same object still carries version 1 while the row is at 2, so this save is refused.
  await expect(updateAccountProfile(profile)).rejects.toThrow('已在别处更新');
  // Two million characters stay below the 3 MiB body limit of the profile route. The save uses the
  // fresh version 2 and succeeds, but the picture is not stored and the answer keeps the earlier
  // address.
  const picture = `data:image/png;base64,${'A'.repeat(2_000_000)}`;
  expect(await updateAccountProfile({ ...saved, avatarUrl: picture })).toMatchObject({ avatarUrl: '/avatar/1' });
});

test('account security and a fresh proof by SMS', async () => {
  expect(await getAccountSecurity()).toMatchObject({
    phoneBound: true,
    passwordConfigured: false,
    wechatLinked: false,
  });
  await saveLoginPreferences({ rememberSession: true, autoLogoutMinutes: 60 });
  const [device] = await listLoginSessions();
  expect(device).toMatchObject({ current: true });
  // 60 minutes are 3,600,000 ms, so the new preference must also hold for the session that is
  // already open. A missing expiresAt parses to NaN and fails the check.
  expect(Date.parse(device?.expiresAt ?? '') - Date.now()).toBeLessThanOrEqual(3_600_000);

  const challenge = await startPlatformSmsReauth();
  // One challenge is asked about twice: the proof changes its stored state, and the page keeps the
  // same id and token.
  expect(await getReauthStatus(challenge)).toBe(false);
  await verifyPlatformSmsReauth(challenge, await lastCode(service.db, teacher.phone));
  expect(await getReauthStatus(challenge)).toBe(true);
});
