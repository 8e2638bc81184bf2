import { randomUUID } from 'node:crypto';
import { asc, eq } from 'drizzle-orm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openBrowser } from '#core/service/testing.ts';
import { servePlatforms } from '#service/platforms/stand-in/serve.ts';
import { wecomStandIn } from '#service/platforms/stand-in/wecom.ts';
import { runTestService } from '#service/testing.ts';
import { listDirectorySyncRuns } from '../../client/school-admin-api.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';
import { writeLocalWorkChat } from './local-work-chat.ts';
import { connectPlatform } from './testing.ts';

const service = runTestService();
let wecom: ReturnType<typeof wecomStandIn>;
let stop: () => void;

beforeEach(async () => {
  wecom = wecomStandIn();
  wecom.app.corpId = randomUUID(); // whoever is known there from another school joins this one by herself
  const served = await servePlatforms(wecom.platforms);
  vi.stubEnv('PLATFORMS_URL', served.address);
  stop = served.stop;
});
afterEach(() => stop());

const connect = (directorySecret: string | null = null) => {
  const { corpId, agentId, secret } = wecom.app;
  const app = { providerKind: 'WECOM' as const, tenantId: corpId, agentId, clientId: corpId, clientSecret: secret };
  return connectPlatform(service, app, directorySecret);
};

const tokensAsked = () => wecom.asked.filter((path) => path === '/cgi-bin/gettoken').length;

const entriesOf = (accountId: string) =>
  service.db
    .select({ name: directoryEntries.displayName, phone: directoryEntries.phone, unit: organizationUnits.name })
    .from(directoryEntries)
    .innerJoin(directoryMemberships, eq(directoryMemberships.entryId, directoryEntries.id))
    .innerJoin(organizationUnits, eq(organizationUnits.id, directoryMemberships.unitId))
    .where(eq(directoryEntries.accountId, accountId))
    .orderBy(asc(directoryEntries.displayName), asc(directoryMemberships.sortOrder));

test('the directory is read once for each person, and whoever stands there signs in', async () => {
  wecom.left.add('zhoumingyuan');
  wecom.troubles.add('2022年6月前的应用');
  const { accountId, preview, apply, signIn } = await connect();
  expect((await signIn('linxiaoyu')).page).toContain('学校还没有邀请你');
  await apply();
  const read = [
    { name: '方砚秋', phone: '13910000001', unit: '青禾中学' },
    { name: '林晓雨', phone: '13910000002', unit: '德育处' },
    { name: '林晓雨', phone: '13910000002', unit: '教务处' },
    { name: '高雅宁', phone: '13910000004', unit: '信息中心' },
  ];
  expect(await entriesOf(accountId)).toEqual(read);

  const { status, back } = await signIn('linxiaoyu');
  expect([status, (await back()).status]).toEqual([302, 400]);
  expect(tokensAsked()).toBe(1);

  // A new app is no longer told phones: those that stand here stay.
  wecom.troubles.clear();
  expect((await preview()).summary).toMatchObject({ created: 0, updated: 0, inactivated: 0, members: 3 });
});

test('whoever begins at another address is led to the one that she will be sent back to', async () => {
  const { start } = await connect();
  const site = 'https://kelan.example.cn';
  vi.stubEnv('SITE_URL', site);
  const browser = openBrowser(service.origin);
  const leadsTo = async (path: string) => (await browser('GET', path)).headers.get('location') ?? '';
  const there = await leadsTo(start);
  expect(there).toContain(site + start);
  expect(await leadsTo(there.slice(site.length))).toContain('login.work.weixin.qq.com'); // also if a proxy hides it
  vi.stubEnv('SITE_URL', '');
});

test('in its own program it knows who she is', async () => {
  const { signIn } = await connect();
  const { there, page } = await signIn('linxiaoyu', { 'user-agent': 'Mozilla/5.0 wxwork/4.1.30 MicroMessenger/7.0.1' });
  expect([there.pathname, there.hash]).toEqual(['/open.weixin.qq.com/connect/oauth2/authorize', '#wechat_redirect']);
  expect(page).toContain('学校还没有邀请你');
});

test.each([
  ['ww9/guanlian', '企业标识是 ww9'],
  ['outside', '不是学校企业微信的成员'],
  ['cancel', '已在认证平台取消'],
])('%s does not come in', async (who, words) => {
  const { signIn } = await connect();
  const { status, page } = await signIn(who);
  expect([status >= 400, page]).toEqual([true, expect.stringContaining(words)]);
});

test('a token that ends early is renewed once, also for many who sign in at the same time', async () => {
  const { signIn, apply } = await connect();
  await apply();
  wecom.endTokens();
  const people = ['linxiaoyu', 'zhoumingyuan', 'gaoyaning', 'fangyanqiu'];
  const answers = await Promise.all(people.map((who) => signIn(who)));
  expect(answers.map(({ status }) => status)).toEqual([302, 302, 302, 302]);
  expect(tokensAsked()).toBe(2);
});

test.each([
  ['服务器 IP 不在企业可信IP中', 'ADDRESS_NOT_ALLOWED', '企业可信IP”（203.0.113.7）'],
  ['应用的可见范围不是全校', 'RANGE_TOO_SMALL', '可见范围'],
  ['调用过于频繁', 'TOO_OFTEN', '一小时后'],
  ['一直繁忙', 'PLATFORM_BUSY', '繁忙'],
  ['读到一半断开', 'CONNECTION_LOST', '中断'],
] as const)('%s: nothing changes, and the administrator reads what to do', async (trouble, errorCode, words) => {
  const { accountId, preview, apply } = await connect();
  await apply();
  const before = await entriesOf(accountId);
  wecom.school.people.pop();
  wecom.troubles.add(trouble);
  await expect(preview()).rejects.toThrow(words);
  expect((await listDirectorySyncRuns())[0]).toMatchObject({ status: 'FAILED', errorCode });
  expect(await entriesOf(accountId)).toEqual(before);
});

test("another app's secret reads what the sign-in's may not; a wrong one is named as such", async () => {
  wecom.troubles.add('应用的可见范围不是全校');
  expect((await (await connect(wecom.directorySecret)).preview()).summary).toMatchObject({ members: 4 });
  await expect((await connect('mistyped')).preview()).rejects.toThrow('通讯录专用密钥');
});

test('a directory that somebody wrote here stands in for the platform until it is saved empty', async () => {
  const { preview } = await connect();
  const write = (departments: string, members: string) =>
    writeLocalWorkChat(service.db, `https://login.work.weixin.qq.com/${wecom.app.corpId}`, { departments, members });
  await write('1,教务处', 'sunyue,孙悦');
  expect((await preview()).summary).toMatchObject({ members: 1 });
  await write(' ', '');
  expect((await preview()).summary).toMatchObject({ members: 4 });
});
