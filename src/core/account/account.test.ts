/*
 * Tests the account calls against a fake tab whose requests are answered by hand. `ask` takes a
 * call that is already under way, answers its request and gives the result or the error's message,
 * so one `expect` can compare either. Each test gets a new tab, and stubbed globals are undone
 * afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { updateAccountProfile } from './account-profile.ts';
import { changePassword, getAccountSecurity, listLoginSessions, startEmailBinding } from './account-security.ts';
import { verifyPlatformSmsReauth } from './reauthentication.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => void vi.unstubAllGlobals());

/** The result of the call, or its message, once the service has answered. */
async function ask<Result>(call: Promise<Result>, answer: object, init?: ResponseInit): Promise<Result | string> {
  // Caught before the answer is given, so a refusal becomes a plain string and never an unhandled
  // rejection.
  const result = call.catch((error: Error) => error.message);
  // The request may leave a little after the call. An empty queue rejects, which makes `waitFor`
  // try again. `shift` removes the request, so the next `ask` in the same test finds its own.
  const request = await vi.waitFor(() => tab.sent.shift() ?? Promise.reject());
  request.answer(answer, init);
  return result;
}

test('flags are true only when the service says exactly true', async () => {
  const data = { email: 'a@b.cn', phoneBound: 'true', emailVerified: true };
  expect(await ask(getAccountSecurity(), { ok: true, data })).toMatchObject({
    phoneBound: false,
    emailVerified: true,
    phone: null,
  });
  // Without `data` the call has to fail, not report every flag as false.
  expect(await ask(getAccountSecurity(), { ok: true })).toBe('账户安全服务暂时不可用');
});

test('a device without a name still has one', async () => {
  // Three rows go in and two come out: the blank name is replaced, null is dropped, and the padded
  // name keeps its spaces.
  const data = [{ id: '1', deviceName: '  ' }, null, { id: '2', deviceName: ' 教室电脑 ' }];
  const sessions = await ask(listLoginSessions(), { ok: true, data });
  expect(sessions).toMatchObject([{ deviceName: '未知设备' }, { deviceName: ' 教室电脑 ' }]);
});

test('a saved profile without a version keeps the one sent', async () => {
  const profile = { displayName: '周晓岚', avatarUrl: null, defaultSubject: '语文', profileVersion: 4 };
  expect(await ask(updateAccountProfile(profile), { ok: true, data: { display_name: '周晓岚' } })).toMatchObject({
    profileVersion: 4,
  });
});

test('an account without a password sends none', () => {
  // This call is never answered; the catch keeps a later failure out of the run. The body is read
  // at once, so the request has to leave synchronously.
  void changePassword(null, 'new-password').catch(() => {});
  expect(tab.sent[0]?.body).toBe('{"newPassword":"new-password"}');
});

test('only the very challenge sent counts as verified', async () => {
  const challenge = { challengeId: 'c', verificationToken: 't' };
  const verify = (data: object) => ask(verifyPlatformSmsReauth(challenge, '123456'), { ok: true, data });
  // `toBe` wants the very object that was passed in, not an equal one built from the answer.
  expect(await verify({ verified: true, ...challenge })).toBe(challenge);
  expect(await verify({ verified: false, ...challenge })).toBe('后台短信验证尚未完成');
  expect(await verify({ verified: true, ...challenge, verificationToken: 'other' })).toBe('后台短信验证尚未完成');
});

test('a refusal says what the service said', async () => {
  // Three cases: success without a text, a refusal with one, and a refusal with an empty body,
  // which falls back to the call's own message.
  expect(await ask(startEmailBinding('a@b.cn'), { ok: true })).toBe('验证邮件已发送');
  expect(await ask(startEmailBinding('a@b.cn'), { ok: false, error: '邮箱已被使用' }, { status: 409 })).toBe(
    '邮箱已被使用',
  );
  expect(await ask(startEmailBinding('a@b.cn'), {}, { status: 401 })).toBe('验证邮件暂时无法发送');
});
