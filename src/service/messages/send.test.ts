import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { Db } from '../database/db.ts';
import { mailStandIn } from '../platforms/stand-in/mail.ts';
import { servePlatforms } from '../platforms/stand-in/serve.ts';
import { smsStandIn } from '../platforms/stand-in/sms.ts';
import { sendMail, sendText } from './send.ts';

/** What goes out is written nowhere. */
const db = new Proxy({} as Db, {
  get: () => {
    throw new Error('the database was used');
  },
});

const sms = smsStandIn();
let platforms: Awaited<ReturnType<typeof servePlatforms>>;
let mail: Awaited<ReturnType<typeof mailStandIn>>;
beforeAll(async () => {
  platforms = await servePlatforms(sms.platforms);
  mail = await mailStandIn();
});
afterAll(() => {
  platforms.stop();
  mail.stop();
});

const log: string[] = [];
beforeEach(() => {
  log.length = 0;
  vi.spyOn(console, 'error').mockImplementation((line) => void log.push(String(line)));
  vi.stubEnv('PLATFORMS_URL', platforms.address);
  vi.stubEnv('SITE_URL', 'https://kelan.example.cn');
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  vi.useRealTimers();
  for (const { troubles } of [sms, mail]) troubles.clear();
});

function connect(provider: keyof typeof sms.settings, change = (url: string) => url) {
  vi.stubEnv('SMS_URL', change(sms.settings[provider]));
  vi.stubEnv('SMS_ACCEPTED', provider === 'gateway' ? '"code":0' : '');
}
const PHONE = '13800000001';
const code = () => sendText(db, { to: PHONE, kind: 'CODE', code: '246810' });
const providers = ['aliyun', 'tencent', 'gateway'] as const;

it.each(providers)('%s texts a code, and tells a former phone', async (provider) => {
  connect(provider);
  await code();
  expect(sms.phones[0]).toMatchObject({ to: PHONE, text: expect.stringMatching(/^【课岚网】验证码 246810，/) });
  await sendText(db, { to: PHONE, kind: 'FORMER_PHONE' });
  expect(sms.phones[0]?.text).toContain('不再使用这个手机号');
  expect(log).toEqual([]);
});

it('tells no former phone where a cloud has no template for it', async () => {
  connect('aliyun', (url) => url.replace(/&notice=.*/, ''));
  const before = sms.phones.length;
  await sendText(db, { to: PHONE, kind: 'FORMER_PHONE' });
  expect(sms.phones).toHaveLength(before);
});

it.each(providers)('tells what %s refused from what may still come', async (provider) => {
  connect(provider);
  const before = sms.phones.length;
  sms.troubles.add('余额不足');
  await expect(code()).rejects.toMatchObject({ fate: 'REFUSED' });
  expect(log.at(-1)).toContain('余额不足');
  sms.troubles.clear();
  sms.troubles.add('这个手机号今天收到的已够多');
  await expect(code()).rejects.toMatchObject({ fate: provider === 'gateway' ? 'REFUSED' : 'TOO_MANY' });
  connect(provider, (url) => url.replace(/=([@&])/, 'x$1'));
  await expect(code()).rejects.toMatchObject({ fate: 'REFUSED' });
  expect(sms.phones).toHaveLength(before);
  expect(log.join()).not.toMatch(/246810|13800000001|sms-secret|gate\+key/);

  connect(provider);
  sms.troubles.clear();
  sms.troubles.add('答到一半断开');
  await expect(code()).rejects.toMatchObject({ fate: 'SILENT' });
  expect(sms.phones).toHaveLength(before + 1);
});

it('knows that nothing went out where the provider was not reached', async () => {
  connect('tencent');
  vi.stubEnv('PLATFORMS_URL', 'http://127.0.0.1:1');
  await expect(code()).rejects.toMatchObject({ fate: 'REFUSED' });
  expect(log.at(-1)).toMatch(/腾讯云.*没有连上.*ECONNREFUSED/);
});

function connectMail(password = '') {
  for (const [name, value] of Object.entries({ ...mail.settings, MAIL_PASSWORD: password })) vi.stubEnv(name, value);
}
const LINK = 'https://kelan.example.cn/confirm-email.html#T0K3N';
const invite = () => sendMail(db, { to: 'lin@example.cn', subject: '确认绑定邮箱', text: `点击链接确认：${LINK}` });

it('mails without a password, and signs in with one over TLS alone', async () => {
  connectMail();
  await invite();
  const arrived = { to: 'lin@example.cn', subject: '确认绑定邮箱', text: `点击链接确认：${LINK}` };
  expect(mail.mails[0]).toMatchObject({ ...arrived, from: '课岚网 <kelan@school.cn>', signedIn: false, secure: true });

  connectMail(mail.password);
  await expect(invite()).rejects.toMatchObject({ fate: 'REFUSED' });
  expect(log.at(-1)).toContain('certificate');
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0');
  await invite();
  expect(mail.mails[0]).toMatchObject({ signedIn: true, secure: true });
  connectMail('another password');
  await expect(invite()).rejects.toMatchObject({ fate: 'REFUSED' });
  expect(log.at(-1)).toMatch(/535 .*Authentication failed/);
  expect(log.at(-1)).not.toContain('another password');

  mail.troubles.add('没有 STARTTLS');
  connectMail(mail.password);
  await expect(invite()).rejects.toMatchObject({ fate: 'REFUSED' });
  connectMail();
  await invite();
  expect(mail.mails[0]).toMatchObject({ secure: false });
});

it('tells what the mail server refused from what it may still deliver', async () => {
  connectMail();
  const before = mail.mails.length;
  mail.troubles.add('收件人不存在');
  await expect(invite()).rejects.toMatchObject({ fate: 'REFUSED' });
  expect(log.at(-1)).toMatch(/550 .*l\*\*\*@example\.cn.*no such user/);
  mail.troubles.clear();
  mail.troubles.add('收到后断开');
  await expect(invite()).rejects.toMatchObject({ fate: 'SILENT' });
  expect(mail.mails).toHaveLength(before + 1);

  mail.troubles.clear();
  mail.troubles.add('收到后不答复');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const silent = expect(invite()).rejects.toMatchObject({ fate: 'SILENT' });
  await vi.waitFor(() => expect(mail.mails).toHaveLength(before + 2));
  await vi.advanceTimersByTimeAsync(10_000);
  await silent;
  vi.useRealTimers();

  vi.stubEnv('MAIL_URL', 'smtp://127.0.0.1:1');
  await expect(invite()).rejects.toMatchObject({ fate: 'REFUSED' });
});
