import { sql } from 'drizzle-orm';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { buildCircle } from '#community/service/testing.ts';
import { bindIdentity } from '#core/service/identities.ts';
import { consoleMembers } from '#core/service/tables.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, openBrowser } from '#core/service/testing.ts';
import { NotSent, sendMail, sendText } from '#service/messages/send.ts';
import { runTestService } from '#service/testing.ts';

vi.mock('#service/messages/send.ts', { spy: true });
const [text, mail] = [vi.mocked(sendText), vi.mocked(sendMail)];

const service = runTestService();
const AUTH = '/api/kelvo/v1/auth';
const SEND = `${AUTH}/phone/send-code`;
const INVITATIONS = '/api/core/invitations';

let teacher: BuiltTeacher;
let owner: BuiltTeacher;
let circleId: string;
let school: Awaited<ReturnType<typeof buildSchool>>;

beforeAll(async () => {
  teacher = await buildTeacher(service.db);
  ({ owner, circleId } = await buildCircle(service.db));
  school = await buildSchool(service.db, { admin: teacher });
}, 60_000);
afterEach(() => {
  vi.resetAllMocks();
  vi.unstubAllEnvs();
});

/** A browser of its own, as the service names it. */
async function newBrowser(cookie?: string) {
  const browser = openBrowser(service.origin, cookie);
  await browser('GET', '/api/auth/config');
  return browser;
}
const codeOf = (call: number) => {
  const message = text.mock.calls.at(call)?.[1];
  return message?.kind === 'CODE' ? message.code : '';
};
const linkOf = (call: number) => /#([\w-]+)/.exec(mail.mock.calls.at(call)?.[1].text ?? '')?.[1];
/** A provider that says nothing until the end. */
function silence() {
  let end = () => {};
  const promise = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { promise, end: () => end() };
}
const aMinuteLater = () => service.db.execute(sql`update codes set sent_at = sent_at - interval '61 seconds'`);

/** All that a message leaves: codes, links, and where it counts. */
async function traces() {
  const { rows } = await service.db.execute(sql`
    select id::text from codes union all select id::text from grants union all select id from idempotency_keys
    union all select name || ' ' || taken from allowances where taken > 0 order by 1`);
  return rows;
}

const CODE_FAILED = '验证码发送失败，请稍后重试';
const MAIL_FAILED = '邮件没有发出，请稍后重试';

describe('a message that somebody waits for', () => {
  test.each<[path: string, body: object, message: string]>([
    [SEND, { phone: '13700000001' }, CODE_FAILED],
    [`${AUTH}/phone/bind-send-code`, { phone: '13700000002' }, CODE_FAILED],
    [`${AUTH}/account-security/reauth/sms/start`, {}, CODE_FAILED],
    [`${AUTH}/email/bind-start`, { email: 'lin@school.example' }, MAIL_FAILED],
    [
      '/api/kelvo/v2/org/circles/CIRCLE/invite',
      { email: 'a@b.example', roleCode: 'organization_teacher' },
      MAIL_FAILED,
    ],
  ])(
    '%s: refused, it leaves nothing, and may be sent again at once; after a silence it counts',
    async (path, body, message) => {
      const browser = await newBrowser(owner.cookie);
      const send = () =>
        browser('POST', path.replace('CIRCLE', circleId), body, { 'idempotency-key': `message:${path.length}` });
      const before = await traces();
      for (const spy of [text, mail]) spy.mockRejectedValueOnce(new NotSent('REFUSED'));
      expect(await send()).toMatchObject({ status: 502, body: { error: { message } } });
      expect(await traces()).toEqual(before);

      for (const spy of [text, mail]) spy.mockRejectedValueOnce(new NotSent('SILENT'));
      expect(await send()).toMatchObject({ status: 502, body: { error: { message } } });
      expect((await traces()).length).toBeGreaterThan(before.length);
      await aMinuteLater();
      text.mockClear();
      mail.mockClear();
      const twice = await Promise.all([send(), send()]);
      expect(twice.map(({ status }) => status)).toEqual([200, 200]);
      expect(twice[0]?.body).toEqual(twice[1]?.body);
      expect(text.mock.calls.length + mail.mock.calls.length).toBe(1);
    },
  );

  test('a phone that has had too many by its provider reads so', async () => {
    text.mockRejectedValueOnce(new NotSent('TOO_MANY'));
    const { status, body } = await (await newBrowser())('POST', SEND, { phone: '13700000003' });
    expect([status, body.error.message]).toEqual([429, '验证码发送次数过多，请使用密码登录，或稍后重试']);
  });

  test('a code works until a later one has gone out, and after a silence both do', async () => {
    const phone = '13700000004';
    const browser = await newBrowser();
    const signIn = async (call: number) =>
      (await browser('POST', `${AUTH}/phone/login`, { phone, code: codeOf(call) })).status;
    const send = async () => {
      await aMinuteLater();
      return (await browser('POST', SEND, { phone })).status;
    };
    await send();
    text.mockRejectedValueOnce(new NotSent('REFUSED'));
    expect(await send()).toBe(502);
    expect([await signIn(1), await signIn(0)]).toEqual([400, 200]);

    await send();
    text.mockRejectedValueOnce(new NotSent('SILENT'));
    expect(await send()).toBe(502);
    expect((await browser('POST', SEND, { phone })).status).toBe(429);
    expect([await signIn(3), await signIn(2)]).toEqual([200, 200]);

    await send();
    await send();
    expect([await signIn(4), await signIn(5)]).toEqual([400, 200]);
  });

  test('with five providers silent at once, a new class is there at once', async () => {
    const silent = silence();
    text.mockReturnValue(silent.promise);
    const waiting = Array.from({ length: 5 }, async (_, index) =>
      (await newBrowser())('POST', SEND, { phone: `1370000001${index}` }),
    );
    await vi.waitFor(() => expect(text).toHaveBeenCalledTimes(5));
    const made = await (await newBrowser(teacher.cookie))('POST', '/api/kelvo/v1/roster/classes', {
      name: '初二3班',
      code: '2026-3',
    });
    expect(made.status).toBe(200);
    silent.end();
    expect((await Promise.all(waiting)).map(({ status }) => status)).toEqual([200, 200, 200, 200, 200]);
  });
});

test.each(['platform/phone/send-code', 'password/send-code'])('%s tells nobody whom we know', async (path) => {
  const operator = await buildTeacher(service.db);
  await service.db.insert(consoleMembers).values({ userId: operator.userId, role: 'viewer' });
  const silent = silence();
  const ask = async (phone: string) => {
    const browser = await newBrowser();
    const guess = { phone, code: 'wrong', newPassword: 'of a stranger' };
    const answers = [await browser('POST', `${AUTH}/${path}`, { phone })];
    if (phone === operator.phone) await vi.waitFor(() => expect(text).toHaveBeenCalledOnce());
    answers.push(await browser('POST', `${AUTH}/${path}`, { phone }));
    answers.push(await browser('POST', `${AUTH}/platform/phone/login`, guess));
    answers.push(await browser('POST', `${AUTH}/password/reset`, guess));
    return answers.map(({ status, body }) => `${status} ${body.error?.code ?? ''}`);
  };
  for (const fate of ['REFUSED', 'TOO_MANY', 'SILENT', 'STILL ASKED'] as const) {
    text.mockReset();
    if (fate === 'STILL ASKED') text.mockReturnValueOnce(silent.promise);
    else text.mockRejectedValueOnce(new NotSent(fate));
    const known = await ask(operator.phone);
    expect(known.slice(0, 2)).toEqual(['200 ', '429 CODE_SENT_RECENTLY']);
    expect(await ask('13700000020')).toEqual(known);
  }
  expect(text).toHaveBeenCalledOnce();
  silent.end();
});

test('a former phone and a former address are told, and a refusal there changes nothing', async () => {
  const changed = await buildTeacher(service.db);
  await bindIdentity(service.db, changed.userId, { kind: 'EMAIL', subject: 'before@school.example' });
  const browser = await newBrowser(changed.cookie);
  await browser('POST', `${AUTH}/email/bind-start`, { email: 'after@school.example' });
  const phone = '13700000030';
  await browser('POST', `${AUTH}/phone/bind-send-code`, { phone });
  for (const spy of [text, mail]) spy.mockRejectedValueOnce(new NotSent('REFUSED'));
  expect((await browser('POST', `${AUTH}/email/bind-verify`, { token: linkOf(0) })).status).toBe(200);
  expect((await browser('POST', `${AUTH}/phone/bind-verify`, { phone, code: codeOf(0) })).status).toBe(200);
  await vi.waitFor(() => {
    expect(mail.mock.lastCall?.[1]).toMatchObject({ to: 'before@school.example', subject: '课岚网登录邮箱已更换' });
    expect(text.mock.lastCall?.[1]).toEqual({ to: changed.phone, kind: 'FORMER_PHONE' });
  });
  expect((await browser('GET', `${AUTH}/account-security`)).body.data).toMatchObject({
    email: 'after@school.example',
    phone: '137****0030',
  });
});

test('an invitation to a school stays without its mail, and a link opens until a later one has gone out', async () => {
  const asAdmin = (path: string, body?: object) =>
    openBrowser(service.origin, teacher.cookie)(body ? 'POST' : 'GET', INVITATIONS + path, body, {
      'x-kelvo-account-context': school.accountId,
    });
  const invite = async (expiresInDays: number) =>
    (await asAdmin('', { email: 'gao@school.example', expiresInDays })).body.data;
  const opens = async (call: number) =>
    (await openBrowser(service.origin)('POST', '/api/core/school-joining/open', { token: linkOf(call) })).status ===
    200;

  mail.mockRejectedValueOnce(new NotSent('REFUSED'));
  const { id, emailSent } = await invite(90);
  expect(emailSent).toBe(false);
  expect((await asAdmin('')).body.data.invitations).toMatchObject([{ id, status: 'PENDING', emailSent: false }]);

  expect((await asAdmin(`/${id}/resend`, {})).body.data).toEqual({ emailSent: true });
  mail.mockRejectedValueOnce(new NotSent('REFUSED'));
  expect((await invite(1)).emailSent).toBe(false);
  mail.mockRejectedValueOnce(new NotSent('SILENT'));
  expect((await invite(1)).emailSent).toBe(false);
  expect([await opens(0), await opens(1), await opens(2), await opens(3)]).toEqual([false, true, false, true]);
  const days = async () => {
    const [invitation] = (await asAdmin('')).body.data.invitations;
    return Math.round((Date.parse(invitation.expiresAt) - Date.now()) / 86_400_000);
  };
  expect(await days()).toBe(90); // as the mail in her hands says
  expect((await asAdmin('')).body.data.invitations).toMatchObject([{ emailSent: false }]);
  expect((await invite(1)).emailSent).toBe(true);
  expect((await asAdmin('')).body.data.invitations).toMatchObject([{ emailSent: true }]);
  expect([await opens(1), await opens(3), await opens(4), await days()]).toEqual([false, false, true, 1]);
});

test('where codes cost money strangers get few, those used don’t count, and a phone’s owner goes on', async () => {
  vi.stubEnv('SMS_URL', 'https://sms.example/send?to={phone}&content={text}');
  text.mockResolvedValue();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const phone = '13700000040';
  const home = await newBrowser();
  const send = async (browser: typeof home, to = phone) => {
    await aMinuteLater();
    return (await browser('POST', SEND, { phone: to })).status;
  };
  const signIn = (browser: typeof home, to = phone) =>
    browser('POST', `${AUTH}/phone/login`, { phone: to, code: codeOf(-1) });
  await send(home);
  await signIn(home);

  for (const [name, most] of [
    ['paid codes 127.0.0.1', 300],
    ['paid codes', 1000],
  ] as const) {
    const taken = (count: number) =>
      service.db.execute(sql`update allowances set taken = ${count} where name = ${name}`);
    await taken(most - 1);
    const stranger = await newBrowser();
    expect([await send(stranger, '13700000041'), await send(stranger, '13700000042')]).toEqual([200, 429]);
    expect(await send(home)).toBe(200);
    await signIn(home);
    expect(await send(stranger, '13700000042')).toBe(429);
    await taken(most - 1);
    await send(stranger, '13700000043');
    await signIn(stranger, '13700000043');
    expect(await send(stranger, '13700000042')).toBe(200);
    await taken(0);
  }
  expect(log.mock.calls.flat().filter((line) => line.includes('1000 条验证码'))).toHaveLength(1);
});
