/*
 * Runs the sign-in routes against a real service and its database, with `browser` standing for
 * separate devices that keep their own cookies. The suites cover SMS codes, limits on strangers,
 * operators, passwords and the life of a session. Waiting is replaced by SQL that moves
 * timestamps, so a test first creates its rows through the routes or builders and then shifts
 * them. The service is shared by the whole file, which is why the tests use different phones or
 * build their own teachers.
 */
import { eq, sql } from 'drizzle-orm';
import { describe, expect, test, vi } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { forgetSignIns } from './forget-sign-ins.ts';
import { bindIdentity } from './identities.ts';
import { createSession, SESSION_COOKIE } from './sessions.ts';
import { consoleMembers, loginIdentities, sessions } from './tables.ts';
import { buildSchool, buildTeacher, codeAfterAnswer, lastCode, openBrowser } from './testing.ts';

const service = runTestService();

const SEND = '/api/kelvo/v1/auth/phone/send-code';
const LOGIN = '/api/kelvo/v1/auth/phone/login';
/**
 * Without a cookie this is a device nobody has signed in on; with one it continues that session.
 * Cookies set by an answer go along with the next call of the same page.
 */
const browser = (cookie?: string) => openBrowser(service.origin, cookie);
/**
 * The next code up, wrapping at a million and padded to six digits: 000041 gives 000042, and
 * 999999 gives 000000. It therefore always differs from the right one.
 */
const wrong = (code: string) => String((Number(code) + 1) % 1_000_000).padStart(6, '0');

async function codeFor(phone: string) {
  expect((await browser()('POST', SEND, { phone })).status).toBe(200);
  // Codes are stored under the bare digits, so '138 0013-8000' has to be looked up as 13800138000.
  return lastCode(service.db, phone.replace(/\D/g, ''));
}

describe('SMS code', () => {
  test('signs a new phone in as a teacher with a personal account, and the same teacher the next time', async () => {
    const first = browser();
    const code = await codeFor('138 0013-8000');
    // The phone is written differently than when the code was sent, and the code has a leading
    // space; both must still match.
    expect((await first('POST', LOGIN, { phone: '13800138000', code: ` ${code}` })).body).toEqual({
      ok: true,
      data: null,
    });
    const { user } = (await first('GET', '/api/me')).body;
    // The name ends in the last four digits of the phone, and the label hides its middle four.
    expect(user).toMatchObject({ displayName: '老师8000', accountLabel: '138****8000', email: '', profileVersion: 1 });
    const { data } = (await first('GET', '/api/kelvo/v1/roster/accounts')).body;
    expect(data).toMatchObject({
      contractVersion: '1.0.0',
      accounts: [{ kind: 'PERSONAL', organization: null, roles: [] }],
    });

    // Makes the first code older than a minute; otherwise the second request for the same phone
    // would be refused with 429.
    await service.db.execute(sql`update codes set sent_at = now() - interval '61 seconds'`);
    const second = browser();
    await second('POST', LOGIN, { phone: '13800138000', code: await codeFor('13800138000') });
    expect((await second('GET', '/api/me')).body.user.id).toBe(user.id);
  });

  test('lets one of ten sign-ins with the same code pass', async () => {
    const phone = '13800138001';
    const code = await codeFor(phone);
    // The requests run at once, so several may pass the check before one has used the code; using
    // it must still succeed for a single one.
    const answers = await Promise.all(Array.from({ length: 10 }, () => browser()('POST', LOGIN, { phone, code })));
    expect(answers.filter(({ status }) => status === 200)).toHaveLength(1);
  });

  test('is dead after five wrong tries, though the sixth is right', async () => {
    const phone = '13800138002';
    const code = await codeFor(phone);
    for (let tries = 0; tries < 5; tries++) {
      // The tries come from five fresh browsers that never asked for a name, and still add up
      // against the one code.
      expect((await browser()('POST', LOGIN, { phone, code: wrong(code) })).body.error.code).toBe('CODE_WRONG');
    }
    expect((await browser()('POST', LOGIN, { phone, code })).body.error.code).toBe('CODE_EXPIRED');
  });

  test('is refused after five minutes, and a new one within a minute', async () => {
    const phone = '13800138003';
    const code = await codeFor(phone);
    // The first code was sent a moment ago, so the wait of a minute still applies.
    expect((await browser()('POST', SEND, { phone })).status).toBe(429);
    // A code lives for five minutes; taking five from its expiry puts that in the past.
    await service.db.execute(
      sql`update codes set expires_at = expires_at - interval '5 minutes' where recipient = ${phone}`,
    );
    expect((await browser()('POST', LOGIN, { phone, code })).body.error.code).toBe('CODE_EXPIRED');

    // With a sending time in the future, a plain check for "less than a minute ago" would refuse
    // new codes for eight hours.
    await service.db.execute(sql`update codes set sent_at = now() + interval '8 hours' where recipient = ${phone}`);
    expect((await browser()('POST', SEND, { phone })).status).toBe(200); // the clock had been ahead
  });
});

describe('strangers', () => {
  // Gives a request another client address, so that limits by address can be tried from one
  // machine.
  const elsewhere = (address: string) => ({ 'x-forwarded-for': address });

  test('spend neither the code nor the tries of a teacher', async () => {
    const phone = '13800138010';
    const [teacher, stranger] = [browser(), browser()];
    // Both browsers get their names first; the service can then tell their codes and tries apart.
    await teacher('GET', '/api/auth/config');
    await stranger('GET', '/api/auth/config');
    await stranger('POST', SEND, { phone });
    // The stranger asked for this phone a moment ago, yet the minute's wait is hers alone and
    // doesn't hold up the teacher.
    expect((await teacher('POST', SEND, { phone })).status).toBe(200);
    const code = await lastCode(service.db, phone);
    expect((await stranger('POST', SEND, { phone })).status).toBe(429);
    // Six tries are one more than a code survives. They count against the stranger, who is then
    // refused even with the right code, while the teacher's stays usable.
    for (let tries = 0; tries < 6; tries++) await stranger('POST', LOGIN, { phone, code: wrong(code) });
    expect((await stranger('POST', LOGIN, { phone, code })).status).toBe(400);
    expect((await teacher('POST', LOGIN, { phone, code })).status).toBe(200);
  });

  test('have ten codes a day sent to a phone, and its owner gets hers all the same', async () => {
    const phone = '13800138011';
    const teacher = browser();
    // A successful sign-in makes this browser known for the phone; the last expectation of the
    // test depends on it.
    await teacher('POST', LOGIN, { phone, code: await codeFor(phone) });
    // A random browser name for each call keeps the one-minute wait of a single browser out of
    // play, so what refuses here is the limit by address.
    const send = async (address = '203.0.113.7') =>
      (await openBrowser(service.origin, `kelan_browser=${Math.random()}`)('POST', SEND, { phone }, elsewhere(address)))
        .status;
    const answers = [];
    for (let sent = 0; sent < 12; sent++) answers.push(await send());
    expect(answers.filter((status) => status === 200)).toHaveLength(10);
    // The IPv6 spelling of the same IPv4 address shares its spent limit, whereas the neighbouring
    // address still has its own.
    expect([await send('::ffff:203.0.113.7'), await send('203.0.113.8')]).toEqual([429, 200]);
    const forgotten = '/api/kelvo/v1/auth/password/send-code';
    // Codes for a forgotten password draw on the same ten, so changing the purpose wins no further
    // messages.
    const { error } = (await browser()('POST', forgotten, { phone }, elsewhere('203.0.113.7'))).body;
    expect(error.message).toBe('验证码发送次数过多，请稍后重试'); // she can't sign in by the password that she asks for
    // Same phone and same exhausted address, but the browser has signed in before and is let
    // through.
    expect((await teacher('POST', SEND, { phone }, elsewhere('203.0.113.7'))).status).toBe(200);
  });

  test('guess a password ten times, and its owner signs in where she did before', async () => {
    const { cookie, phone } = await buildTeacher(service.db);
    const password = 'three words here';
    // A teacher fresh from `buildTeacher` has no password yet, so no current one is asked for.
    await browser(cookie)('POST', '/api/kelvo/v1/auth/change-password', { newPassword: password });
    const signIn = (page: ReturnType<typeof browser>, guess: string, address: string) =>
      page('POST', '/api/login', { identifier: phone, password: guess }, elsewhere(address));
    const teacher = browser();
    // Makes her browser known for this phone before the guessing starts.
    expect((await signIn(teacher, password, '203.0.113.9')).status).toBe(200);
    // Every guess comes from a new browser, so the count has to build up by address and not by
    // browser.
    for (let guess = 0; guess < 10; guess++) await signIn(browser(), `guess ${guess}`, '203.0.113.9');
    // Even the right password is refused now from an unknown browser at this address. Her own
    // browser still gets in from there, and so does an unknown one from another address.
    expect((await signIn(browser(), password, '203.0.113.9')).status).toBe(429);
    expect((await signIn(teacher, password, '203.0.113.9')).status).toBe(200);
    expect((await signIn(browser(), password, '203.0.113.10')).status).toBe(200);
  });
});

describe('operators', () => {
  const start = '/api/kelvo/v1/auth/platform/phone/send-code';
  const login = '/api/kelvo/v1/auth/platform/phone/login';

  test('answers alike for every phone, but sends a code to operators only', async () => {
    const operator = await buildTeacher(service.db);
    await service.db.insert(consoleMembers).values({ userId: operator.userId, role: 'viewer' });
    const teacher = await buildTeacher(service.db);
    // The teacher, to whom nothing is sent, must also get the 429 on the second request; a 200
    // there would show that she is no operator.
    for (const { phone } of [operator, teacher]) {
      expect((await browser()('POST', start, { phone })).body).toEqual({ ok: true, data: null });
      expect((await browser()('POST', start, { phone })).status).toBe(429);
    }
    const code = await codeAfterAnswer(service.db, operator.phone);
    expect(await lastCode(service.db, teacher.phone)).toBe('');
    expect((await browser()('POST', login, { phone: operator.phone, code })).status).toBe(200);
  });

  test('the phone named in the settings opens the console while it has no administrator', async () => {
    // The service picks the variable up while running, so it can be changed between requests
    // without a restart.
    vi.stubEnv('OPERATOR_PHONE', '13900139000');
    const page = browser();
    await page('POST', start, { phone: '13900139000' });
    const code = await codeAfterAnswer(service.db, '13900139000');
    expect((await page('POST', login, { phone: '13900139000', code })).status).toBe(200);
    // Signing in has itself made the phone's owner an administrator; the test inserted no such
    // row.
    expect(await service.db.$count(consoleMembers, eq(consoleMembers.role, 'admin'))).toBe(1);

    // Now that an administrator exists, naming another phone in the settings has no effect and no
    // code is made for it.
    vi.stubEnv('OPERATOR_PHONE', '13900139001');
    await page('POST', start, { phone: '13900139001' });
    expect(await lastCode(service.db, '13900139001')).toBe('');
    vi.unstubAllEnvs();
  });
});

describe('password', () => {
  const change = '/api/kelvo/v1/auth/change-password';

  test('signs in with the phone or the address in any writing, and ends the other devices when changed', async () => {
    const { cookie, phone } = await buildTeacher(service.db);
    const here = browser(cookie);
    // Seven characters are too few although they take 21 bytes in UTF-8; the ten of the next line
    // are enough.
    expect((await here('POST', change, { newPassword: '春眠不觉晓处处' })).status).toBe(400);
    expect((await here('POST', change, { newPassword: '春眠不觉晓处处闻啼鸟' })).status).toBe(200);

    const there = browser();
    // For 13812345678 this gives " 138 1234-5678", which must lead to the same account as the bare
    // digits.
    const identifier = ` ${phone.slice(0, 3)} ${phone.slice(3, 7)}-${phone.slice(7)}`;
    expect((await there('POST', '/api/login', { identifier, password: '春眠不觉晓处处闻啼鸟' })).status).toBe(200);
    expect((await there('GET', '/api/me')).status).toBe(200);

    // From the second change on the current password is required; leaving it out counts as a wrong
    // one.
    expect((await here('POST', change, { newPassword: 'another one' })).body.error.code).toBe('PASSWORD_WRONG');
    const right = { currentPassword: '春眠不觉晓处处闻啼鸟', newPassword: 'another one' };
    expect((await here('POST', change, right)).status).toBe(200);
    // The change has revoked the session of the other device, but not the one it was made from.
    expect((await there('GET', '/api/me')).body.error.code).toBe('SESSION_INVALID');
    expect((await here('GET', '/api/me')).status).toBe(200);
  });

  test('refuses unknown accounts and wrong passwords alike, and further guesses after ten', async () => {
    const { phone } = await buildTeacher(service.db);
    const answers = [];
    // The first identifier has an account without this password, the second has no account. Equal
    // messages keep a caller from learning which phones are registered.
    for (const identifier of [phone, '13700000000']) {
      answers.push((await browser()('POST', '/api/login', { identifier, password: 'guess-guess' })).body.error.message);
    }
    expect(new Set(answers)).toEqual(new Set(['账号或密码不正确']));
    const guesses = Array.from({ length: 12 }, () =>
      browser()('POST', '/api/login', { identifier: phone, password: 'x' }),
    );
    // The guess above and these twelve make thirteen for this phone; ten are allowed, which leaves
    // three refused. The number holds exactly, though they arrive together, because each is
    // counted before its password is compared.
    const refused = (await Promise.all(guesses)).filter(({ status }) => status === 429);
    expect(refused.map(({ body }) => body.error.message)).toEqual(
      Array(3).fill('密码错误次数过多，请 10 分钟后重试，或使用验证码登录'),
    );
  });

  test('can be set anew with a code sent to the phone', async () => {
    const { phone, cookie } = await buildTeacher(service.db);
    await browser()('POST', '/api/kelvo/v1/auth/password/send-code', { phone });
    const reset = { phone, code: await codeAfterAnswer(service.db, phone), newPassword: 'forgotten no more' };
    expect((await browser()('POST', '/api/kelvo/v1/auth/password/reset', reset)).status).toBe(200);
    // Setting the password anew ends the sessions that were open, including the one the teacher
    // was built with.
    expect((await browser(cookie)('GET', '/api/me')).status).toBe(401);
    const credentials = { identifier: phone, password: reset.newPassword };
    expect((await browser()('POST', '/api/login', credentials)).status).toBe(200);
  });
});

describe('session', () => {
  test('tells no session from an expired one, and signing out works without any', async () => {
    // Without a cookie `resolveSession` gives null, which the client sees as UNAUTHENTICATED; a
    // cookie whose session has ended gives 'expired' and SESSION_INVALID.
    expect((await browser()('GET', '/api/me')).body.error.code).toBe('UNAUTHENTICATED');
    expect((await browser()('POST', '/api/logout')).body).toEqual({ ok: true, data: null });
    const { cookie } = await buildTeacher(service.db);
    // A second browser with the same cookie: signing out clears the cookie of the first one only,
    // so this one still sends the revoked token.
    const other = browser(cookie);
    await browser(cookie)('POST', '/api/logout');
    expect((await other('GET', '/api/me')).body.error.code).toBe('SESSION_INVALID');
  });

  test('ends by itself after the chosen time without a sign of life', async () => {
    const { cookie, userId } = await buildTeacher(service.db);
    const page = browser(cookie);
    const preferences = '/api/kelvo/v1/auth/account-security/login-preferences';
    const saved = await page('PUT', preferences, { rememberSession: false, autoLogoutMinutes: 30 });
    // A cookie without an expiry date lasts until the browser is closed, which is how
    // `rememberSession: false` takes effect.
    expect(saved.headers.getSetCookie()[0]).not.toContain('Expires');
    expect((await page('GET', '/api/kelvo/v1/preferences')).body.data.items).toMatchObject([
      { key: 'personal.loginSecurity', value: { rememberSession: false, autoLogoutMinutes: 30 } },
    ]);

    // Sets the last sign of life of all the user's sessions to a fixed distance from now; calls
    // don't add up, so `idle(29)` twice is still 29 minutes.
    const idle = (minutes: number) =>
      service.db.execute(
        sql`update sessions set last_seen_at = now() - make_interval(mins => ${minutes}) where user_id = ${userId}`,
      );
    await idle(29);
    expect((await page('GET', '/api/me')).status).toBe(200); // a page load: the time starts anew
    await idle(29);
    expect((await page('GET', '/api/kelvo/v1/roster/accounts')).status).toBe(200); // an open page reading again: it does not
    // The limit itself already counts as over: 30 idle minutes are compared with `>=` to a limit
    // of 30.
    await idle(30);
    expect((await page('GET', '/api/me')).body.error.code).toBe('SESSION_INVALID');

    // Created after the shift, so this session is not idle and can still change the preferences.
    const { token } = await createSession(service.db, userId, {});
    const elsewhere = browser(`${SESSION_COOKIE}=${token}`);
    await elsewhere('PUT', preferences, { rememberSession: true, autoLogoutMinutes: null });
    // Lifting the time limit elsewhere must leave sessions that have already run out untouched.
    // `isNotIdle` skips this one, so it keeps its 30 minutes and stays ended.
    expect((await page('GET', '/api/me')).body.error.code).toBe('SESSION_INVALID');
  });

  test('is kept by every browser as long as was chosen in one of them', async () => {
    const { cookie, userId } = await buildTeacher(service.db);
    const { token } = await createSession(service.db, userId, {});
    const [here, elsewhere] = [browser(cookie), browser(`${SESSION_COOKIE}=${token}`)];
    const preferences = '/api/kelvo/v1/auth/account-security/login-preferences';
    // Renews the cookie of this browser at once, but can only mark the other session's cookie as
    // old, since a cookie travels only in an answer to its own browser.
    await here('PUT', preferences, { rememberSession: false, autoLogoutMinutes: null });
    const preference = { key: 'personal.weekStartDay', value: 'MONDAY' };
    const save = async () => (await elsewhere('PUT', '/api/kelvo/v1/preferences', preference)).headers.getSetCookie();
    // A GET leaves the mark standing, because the service may have asked on its own behalf and the
    // cookie would be lost.
    expect((await elsewhere('GET', '/api/me')).headers.getSetCookie()).toEqual([]);
    // The first request that isn't a GET delivers the new cookie and clears the mark, so the
    // second brings none.
    expect(await save()).toEqual([expect.not.stringContaining('Expires')]);
    expect(await save()).toEqual([]);
  });

  test('goes on while somebody works in it, but for what a school says of her', async () => {
    const { cookie, userId } = await buildTeacher(service.db);
    const { accountId } = await buildSchool(service.db, { admin: await buildTeacher(service.db) });
    // The same teacher now has two sessions: her own, and one confined to the school's account.
    const { token } = await createSession(service.db, userId, { confinedTo: accountId });
    const own = browser(cookie);
    const preference = { key: 'personal.weekStartDay', value: 'MONDAY' };
    const save = async (page = own) =>
      (await page('PUT', '/api/kelvo/v1/preferences', preference)).headers.getSetCookie().join();
    // A new session has its full 30 days, and renewal starts below 15, so no cookie is sent.
    expect(await save()).toBe('');
    // Puts both sessions just under half of their life.
    await service.db.execute(
      sql`update sessions set expires_at = now() + interval '14 days' where user_id = ${userId}`,
    );
    expect((await own('GET', '/api/me')).headers.getSetCookie()).toEqual([]); // perhaps asked by the service itself
    // The confined session is not prolonged, though it has as little time left as her own.
    expect(await save(browser(`${SESSION_COOKIE}=${token}`))).toBe('');
    expect(await save()).toMatch(/^kelan_session=.*Expires/);
    const ends = await service.db.execute<{ days: number }>(
      sql`select round(extract(epoch from expires_at - now()) / 86400)::int as days from sessions
        where user_id = ${userId} order by days`,
    );
    // The school's session still ends in 14 days, while her own has been set back to a full 30.
    expect(ends.rows.map(({ days }) => days)).toEqual([14, 30]);

    // With one day left a POST is due for renewal, which must not hand the cookie back while she
    // signs out. UNAUTHENTICATED shows that it is gone; a leftover one would give SESSION_INVALID.
    await service.db.execute(sql`update sessions set expires_at = now() + interval '1 day' where user_id = ${userId}`);
    await own('POST', '/api/logout');
    expect((await own('GET', '/api/me')).body.error.code).toBe('UNAUTHENTICATED');
  });

  test("of a school's sign-on shows no whole address of hers", async () => {
    const { cookie, userId } = await buildTeacher(service.db);
    const { accountId } = await buildSchool(service.db, { admin: await buildTeacher(service.db) });
    // Takes away the phone she was built with, so that the label has to fall back on the address
    // bound next.
    await service.db.delete(loginIdentities).where(eq(loginIdentities.userId, userId));
    await bindIdentity(service.db, userId, { kind: 'EMAIL', subject: 'lin.xiao@private.example' });
    const { token } = await createSession(service.db, userId, { confinedTo: accountId });
    // Collects the three places where the address appears, so one comparison covers them all.
    const shownTo = async (cookie: string) => {
      const [me, security] = ['/api/me', '/api/kelvo/v1/auth/account-security'];
      const { user } = (await browser(cookie)('GET', me)).body;
      return [user.email, user.accountLabel, (await browser(cookie)('GET', security)).body.data.email];
    };
    expect(await shownTo(cookie)).toEqual(Array(3).fill('lin.xiao@private.example'));
    // The same user, seen through the school's session, shows just the first letter and the
    // domain.
    expect(await shownTo(`${SESSION_COOKIE}=${token}`)).toEqual(Array(3).fill('l****@private.example'));
  });

  test('is forgotten a month after its end, while present ones stay', async () => {
    const { cookie, userId } = await buildTeacher(service.db);
    await browser(cookie)('POST', '/api/logout');
    // This one stays open, to show that clearing up spares it.
    const { token } = await createSession(service.db, userId, {});
    // Moves the end of every revoked session past the month for which it is kept; open ones have
    // no `revoked_at` and are left alone.
    await service.db.execute(
      sql`update sessions set revoked_at = now() - interval '31 days' where revoked_at is not null`,
    );
    await forgetSignIns(service.db);
    expect((await browser(`${SESSION_COOKIE}=${token}`)('GET', '/api/me')).status).toBe(200);
    // One row remains of two: the session she signed out of is deleted, not merely marked as
    // ended.
    expect(await service.db.$count(sessions, eq(sessions.userId, userId))).toBe(1);
  });
});
