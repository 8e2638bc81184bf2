/*
 * Runs the account's security endpoints over HTTP against one service that the whole file shares.
 * Each test builds teachers of its own, so their sessions, codes and bindings don't meet those of
 * another test. Requests go through `browser`, which acts for one cookie; codes and mails are read
 * back from the database in place of a phone or mailbox. Whether a finished re-verification counts
 * is asked of `takeChallenge` directly, since its effect is a permission and not an answer.
 */
import { sql } from 'drizzle-orm';
import { describe, expect, test, vi } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { takeChallenge } from './reauthentication.ts';
import { buildTeacher, lastCode, lastMessage, openBrowser } from './testing.ts';
import { safeReturnPath } from './wechat-endpoints.ts';

const service = runTestService();

const AUTH = '/api/kelvo/v1/auth';
const browser = (cookie?: string) => openBrowser(service.origin, cookie);
const status = async (cookie: string) => (await browser(cookie)('GET', `${AUTH}/account-security`)).body.data;

describe('devices', () => {
  test('lists the user’s own and ends them, but never a stranger’s', async () => {
    const lin = await buildTeacher(service.db);
    const zhou = await buildTeacher(service.db);
    const devices = async (cookie: string) =>
      (await browser(cookie)('GET', `${AUTH}/account-security/sessions`)).body.data;
    // A new teacher has one session, the one whose cookie asks, so it must come back as the
    // current one.
    const [own] = await devices(lin.cookie);
    expect(own).toMatchObject({ current: true, deviceName: '未知设备' });

    // Both callers send the id of lin's session; only the cookie differs.
    const revoke = (cookie: string) =>
      browser(cookie)('POST', `${AUTH}/account-security/sessions/revoke`, { sessionId: own.id });
    // The refusal is a 404, the same as for a session that doesn't exist, and the next line proves
    // that it ended nothing.
    expect((await revoke(zhou.cookie)).status).toBe(404);
    expect(await devices(lin.cookie)).toHaveLength(1);
    expect((await revoke(lin.cookie)).status).toBe(200);
    // The cookie itself is unchanged, but its session has ended, so the very next request is
    // turned away.
    expect((await browser(lin.cookie)('GET', '/api/me')).body.error.code).toBe('SESSION_INVALID');
  });
});

describe('ways to sign in', () => {
  test('a phone that is another teacher’s is refused, but only to those who hold it', async () => {
    const lin = await buildTeacher(service.db);
    const zhou = await buildTeacher(service.db);
    // Both steps go through lin's cookie, because a code is good only for the asker who requested
    // it.
    const bind = async (phone: string) => {
      // Sending answers 200 even for zhou's number. That it is taken comes out only at the second
      // step, to someone who could read the code from that phone.
      expect((await browser(lin.cookie)('POST', `${AUTH}/phone/bind-send-code`, { phone })).status).toBe(200);
      const code = await lastCode(service.db, phone);
      return browser(lin.cookie)('POST', `${AUTH}/phone/bind-verify`, { phone, code });
    };
    expect((await bind(zhou.phone)).body.error).toMatchObject({
      code: 'IDENTITY_TAKEN',
      message: expect.stringMatching(/^该手机号已绑定其他账号。.*删除账号资料，再回来绑定。$/),
    });
    expect(await lastMessage(service.db, lin.phone)).toBe('');
    expect((await bind('13612345678')).status).toBe(200);
    expect(await status(lin.cookie)).toMatchObject({ phone: '136****5678', phoneBound: true });
    // The notice to the number just replaced may go out after the answer, so this polls for it
    // instead of reading once.
    await vi.waitFor(async () => expect(await lastMessage(service.db, lin.phone)).toContain('不再使用这个手机号'));
  });

  // Each of these changes a way to sign in or begins to, so a live cookie is not enough: the
  // session must also be young.
  test.each([
    ['email/bind-start', { email: 'thief@school.example' }],
    ['phone/bind-send-code', { phone: '13612345679' }],
    ['phone/bind-verify', { phone: '13612345679', code: '123456' }],
    ['phone/unbind', {}],
    ['change-password', { newPassword: 'of the thief' }],
    ['wechat/link/start', {}],
  ])('whoever finds a page open is refused %s', async (path, body) => {
    const { cookie, userId } = await buildTeacher(service.db);
    // Moves the start of the session into the past by the database's clock, which spares the test
    // any waiting.
    const begin = (minutesAgo: number) =>
      service.db.execute(
        sql`update sessions set created_at = now() - make_interval(mins => ${minutesAgo}) where user_id = ${userId}`,
      );
    // The two ages enclose the limit: 16 minutes is refused and 14 is let through, in the same
    // session, so age alone decides.
    await begin(16);
    expect(await browser(cookie)('POST', `${AUTH}/${path}`, body)).toMatchObject({
      status: 403,
      body: { error: { message: '为保护账号安全，请重新登录后再绑定' } },
    });
    await begin(14);
    // Only the 403 must be gone. Some of these requests still fail for reasons of their own, such
    // as the code 123456 that was never sent.
    expect((await browser(cookie)('POST', `${AUTH}/${path}`, body)).status).not.toBe(403);
  });

  test('an address is bound by whoever opens the mailed link, once; the last way in stays', async () => {
    const { cookie } = await buildTeacher(service.db);
    const page = browser(cookie);
    // The phone is the only way in that this teacher has so far.
    expect((await page('POST', `${AUTH}/phone/unbind`)).body.error.code).toBe('LAST_SIGN_IN_METHOD');

    // A forged host on the request must not find its way into the mailed link, which is checked
    // below.
    const elsewhere = { 'x-forwarded-host': 'elsewhere.example' };
    const started = await page('POST', `${AUTH}/email/bind-start`, { email: ' Lin@School.example ' }, elsewhere);
    expect(started.body).toMatchObject({ ok: true, message: expect.stringContaining('已发送') });
    // Until the link is opened the account shows no address at all, not even an unverified one.
    expect(await status(cookie)).toMatchObject({ email: '', emailVerified: false });
    const mail = await lastMessage(service.db, 'lin@school.example');
    expect(mail).not.toContain('elsewhere');
    // The token stands behind the # of the link, a part that browsers don't send to a server, so
    // it has to be posted separately.
    const token = /#(\S+)/.exec(mail)?.[1];
    // This browser has no cookie: the token alone says which account the address belongs to. It
    // works once, and the second try gets 410.
    const confirm = () => browser()('POST', `${AUTH}/email/bind-verify`, { token });
    expect((await confirm()).status).toBe(200);
    expect((await confirm()).status).toBe(410);
    expect(await status(cookie)).toMatchObject({ email: 'lin@school.example', emailVerified: true });

    // A verified address without a password still doesn't count as a way in; only after the
    // password is set may the phone go.
    expect((await page('POST', `${AUTH}/phone/unbind`)).body.error.code).toBe('LAST_SIGN_IN_METHOD');
    await page('POST', `${AUTH}/change-password`, { newPassword: 'with a password' });
    expect((await page('POST', `${AUTH}/phone/unbind`)).status).toBe(200);
    expect(await status(cookie)).toMatchObject({ phone: null, phoneBound: false, passwordConfigured: true });
  });
});

describe('re-verification', () => {
  const reauth = `${AUTH}/account-security/reauth`;

  test.each([
    ['password', '账号还没有设置密码，请换一种验证方式'],
    ['wechat/start', '当前账号没有绑定微信，请换一种验证方式'],
  ])('an account without that way says so: %s', async (way, message) => {
    const { cookie } = await buildTeacher(service.db);
    const refused = await browser(cookie)('POST', `${reauth}/${way}`, { password: 'anything' });
    expect(refused.body.error.message).toBe(message);
  });

  test('by SMS: only the right code verifies, only its owner may use it, and only once', async () => {
    const lin = await buildTeacher(service.db);
    const zhou = await buildTeacher(service.db);
    const page = browser(lin.cookie);
    // Splitting off the phone leaves just the fields that name the challenge, so the same object
    // serves as query, as body and as argument to `takeChallenge`.
    const { phone, ...challenge } = (await page('POST', `${reauth}/sms/start`)).body.data;
    expect(phone).toMatch(/^139\*{4}\d{4}$/);
    const verified = async () =>
      (await page('GET', `${reauth}/status?${new URLSearchParams(challenge)}`)).body.data.verified;
    // A challenge that was started but not answered permits nothing yet.
    await expect(takeChallenge(service.db, lin.userId, challenge)).rejects.toThrow('请先完成身份验证');

    const code = await lastCode(service.db, lin.phone);
    // Zhou has the right code and the right challenge, and is refused all the same; lin can still
    // use both afterwards.
    expect((await browser(zhou.cookie)('POST', `${reauth}/sms/verify`, { ...challenge, code })).status).toBe(410);
    expect(await verified()).toBe(false);
    // A challenge begun under `account-security` can be answered under `platform/reauth` too.
    const answer = await page('POST', `${AUTH}/platform/reauth/sms/verify`, { ...challenge, code });
    expect(answer.body.data).toEqual({ verified: true, ...challenge });
    expect(await verified()).toBe(true);

    // Asking for a way that wasn't used is refused without spending the challenge, or the next
    // line would fail.
    await expect(takeChallenge(service.db, lin.userId, challenge, ['WECHAT'])).rejects.toThrow();
    await takeChallenge(service.db, lin.userId, challenge, ['SMS', 'WECHAT']);
    await expect(takeChallenge(service.db, lin.userId, challenge)).rejects.toThrow('验证已过期');
  });
});

describe('WeChat', () => {
  // Plays WeChat's part: it takes the state from the authorize URL and returns with a code. The
  // answer sends the page on by a refresh header, and only that second request redirects to the
  // outcome, whose address is returned.
  const scan = async (page: ReturnType<typeof browser>, authorizeUrl: string, code: string) => {
    const state = new URL(authorizeUrl).searchParams.get('state');
    const answer = await page('GET', `${AUTH}/wechat/return?state=${state}&code=${code}`);
    const next = answer.headers.get('refresh')?.replace('0; url=', '') ?? '';
    return (await page('GET', next)).headers.get('location');
  };
  const startSignIn = async (page: ReturnType<typeof browser>) =>
    (await page('GET', `${AUTH}/wechat/start?return_to=%2Fworkbench%2Fclass%3Fa%3D1`)).headers.get(
      'location',
    ) as string;

  test('signs in where the scan began, and nowhere else', async () => {
    const page = browser();
    const url = await startSignIn(page);
    // A new browser lacks what the first was given when the scan began, so the state by itself
    // signs nobody in.
    expect(await scan(browser(), url, 'wx-a')).toContain('expired');
    const again = await startSignIn(page);
    expect(await scan(page, again, 'wx-a')).toBe('/workbench/class?a=1');
    expect((await page('GET', '/api/me')).body.user.displayName).toBe('微信用户');
  });

  test('is linked to the account that asked, unless it is another’s, and then verifies it', async () => {
    const lin = await buildTeacher(service.db);
    const zhou = await buildTeacher(service.db);
    // `by` is the cookie in which the scan comes back, by default the one that asked for the link.
    // The code also decides which WeChat user it is: wx-lin is the same one each time.
    const link = async (cookie: string, code: string, by = cookie) => {
      const { authorizeUrl } = (await browser(cookie)('POST', `${AUTH}/wechat/link/start`, {})).body;
      return scan(browser(by), authorizeUrl, code);
    };
    expect(await link(lin.cookie, 'wx-lin', zhou.cookie)).toContain('reason=reauth_required');
    expect(await link(lin.cookie, 'wx-lin')).toBe('/wechat-done.html');
    expect(await link(zhou.cookie, 'wx-lin')).toContain('reason=identity_conflict');
    expect(await status(lin.cookie)).toMatchObject({ wechatLinked: true });
    expect(await status(zhou.cookie)).toMatchObject({ wechatLinked: false });

    const page = browser(lin.cookie);
    const { authorizeUrl, ...challenge } = (await page('POST', `${AUTH}/account-security/reauth/wechat/start`)).body
      .data;
    await scan(page, authorizeUrl, 'wx-lin');
    // Here the scan itself is the proof, with no code to enter; that this doesn't throw is the
    // check.
    await takeChallenge(service.db, lin.userId, challenge, ['WECHAT']);
  });

  // /workbenches shares only the first letters, not the path. The last two are judged after the
  // dots are resolved: /workbench/..//elsewhere.example becomes //elsewhere.example, which a
  // browser takes for another host.
  test.each([
    [undefined, '/workbench/'],
    ['/workbench', '/workbench'],
    ['/workbench/a?b=1#c', '/workbench/a?b=1#c'],
    ['/workbenches', '/workbench/'],
    ['https://elsewhere.example/workbench/', '/workbench/'],
    ['//elsewhere.example/workbench', '/workbench/'],
    ['/workbench/../dev/outbox', '/workbench/'],
    ['/workbench/..//elsewhere.example', '/workbench/'],
  ])('returns from %s to %s', (path, expected) => expect(safeReturnPath(path)).toBe(expected));
});
