import { asc, eq } from 'drizzle-orm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { signInAs } from '#core/service/testing.ts';
import {
  addCalendarMonths,
  calendarMonthRange,
  monthOfDate,
  shanghaiDateOf,
  shanghaiToday,
} from '#core/time/school-dates.ts';
import { dingtalkStandIn } from '#service/platforms/stand-in/dingtalk.ts';
import { feishuStandIn } from '#service/platforms/stand-in/feishu.ts';
import { servePlatforms } from '#service/platforms/stand-in/serve.ts';
import { runTestService } from '#service/testing.ts';
import {
  listDirectorySyncRuns,
  listDirectorySyncSources,
  listSsoProviders,
  updateSsoProvider,
} from '../../client/school-admin-api.ts';
import type { SsoProviderKind } from '../../contract/sign-on.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';
import { connectPlatform } from './testing.ts';

const service = runTestService();
let dingtalk: ReturnType<typeof dingtalkStandIn>;
let feishu: ReturnType<typeof feishuStandIn>;
let stop: () => void;

beforeEach(async () => {
  [dingtalk, feishu] = [dingtalkStandIn(), feishuStandIn()];
  const served = await servePlatforms({ ...dingtalk.platforms, ...feishu.platforms });
  vi.stubEnv('PLATFORMS_URL', served.address);
  stop = served.stop;
});
// Wrapped in a function because stop gets its value only in beforeEach; passed directly, it would
// still be undefined here.
afterEach(() => stop());

type Platform = Extract<SsoProviderKind, 'DINGTALK' | 'LARK'>;
const appOf = (kind: Platform) => {
  const { corpId, clientId, clientSecret } = dingtalk.app;
  const { tenantKey, appId, appSecret } = feishu.app;
  return kind === 'DINGTALK'
    ? { tenantId: corpId, clientId, clientSecret }
    : { tenantId: tenantKey, clientId: appId, clientSecret: appSecret };
};
const standIn = (kind: Platform) => (kind === 'DINGTALK' ? dingtalk : feishu);

/**
 * The fields in app come last and win over the right ones, so a test can spoil a single value,
 * such as the secret. With school given, the provider is added to a school that exists already.
 */
const connect = (
  kind: Platform,
  app: Partial<ReturnType<typeof appOf>> = {},
  school?: Parameters<typeof connectPlatform>[3],
) => connectPlatform(service, { providerKind: kind, agentId: null, ...appOf(kind), ...app }, null, school);

test.each(['DINGTALK', 'LARK'] as const)('%s: the directory is read whole, and its people sign in', async (kind) => {
  const { school } = standIn(kind);
  const crowd = Array.from({ length: 230 }, (_, i) => ({
    ...{ id: `u${i}`, name: `老师${i}`, title: '教师', staffNo: `N${i}`, phone: `138${String(i).padStart(8, '0')}` },
    ...{ email: `u${i}@x.example`, departments: ['2', '4'] },
  }));
  school.people.push(...crowd);
  const { accountId, preview, apply, signIn } = await connect(kind);
  // Nothing has been applied yet, so she has no entry in the directory and no invitation either,
  // and admit refuses her.
  expect((await signIn('linxiaoyu')).page).toContain('学校还没有邀请你');
  expect((await preview()).summary).toMatchObject({ departments: 3, members: 234, conflicts: 0 });
  await apply();

  const places = await service.db
    .select({ name: directoryEntries.displayName, phone: directoryEntries.phone, unit: organizationUnits.name })
    .from(directoryEntries)
    .leftJoin(directoryMemberships, eq(directoryMemberships.entryId, directoryEntries.id))
    .leftJoin(organizationUnits, eq(organizationUnits.id, directoryMemberships.unitId))
    .where(eq(directoryEntries.accountId, accountId))
    .orderBy(asc(directoryMemberships.sortOrder));
  // The query gives one row for each place, so somebody in two departments appears twice, in the
  // order of sortOrder.
  const of = (name: string) => places.filter((place) => place.name === name).map(({ phone, unit }) => [phone, unit]);
  expect(of('林晓雨')).toEqual([
    ['13910000002', '德育处'],
    ['13910000002', '教务处'],
  ]);
  // The left joins keep an entry that has no unit, with null in its place.
  expect(of('方砚秋')).toEqual([['13910000001', null]]); // belongs to the school itself
  // Postgres puts nulls last in ascending order, so the first row has a parent if any unit has
  // one. That shows the tree has been kept.
  const [computing] = await service.db
    .select({ parent: organizationUnits.parentUnitId })
    .from(organizationUnits)
    .where(eq(organizationUnits.accountId, accountId))
    .orderBy(asc(organizationUnits.parentUnitId));
  expect(computing?.parent).toBeTruthy();

  // The same person as before the apply: now her entry lets her in, and she is sent on with a
  // redirect.
  const { status, back } = await signIn('linxiaoyu');
  expect(status).toBe(302);
  expect((await back()).status).toBe(400); // its code and its state work once
  // Nothing has changed on the platform, so a second reading plans nothing. Her sign-in in between
  // doesn't count as a change either.
  expect((await preview()).summary).toMatchObject({ created: 0, updated: 0, inactivated: 0 });
});

test.each([
  ['DINGTALK', 'stranger', '企业标识是 dingother'],
  ['DINGTALK', 'nobody', '没有选择学校的组织'],
  ['DINGTALK', 'visitor', '访客'],
  ['LARK', 'stranger', '企业标识是 9c2b'],
  ['LARK', 'cancel', '已在认证平台取消'],
] as const)('%s: %s does not come in', async (kind, who, words) => {
  // No directory is applied here: these people are turned away for reasons that the platform's
  // answer gives.
  const { signIn } = await connect(kind);
  const { status, page } = await signIn(who);
  // Both values are compared at once, so a failure shows the page along with the status.
  expect([status >= 400, page]).toEqual([true, expect.stringContaining(words)]);
});

test('飞书: a directory that was read under a wrong 企业标识 goes on under the right one', async () => {
  // Reading works with the wrong identifier; it shows only when somebody signs in, and the message
  // then tells the right one.
  const { apply, signIn, school } = await connect('LARK', { tenantId: 'qinghe' });
  await apply();
  expect((await signIn('zhoumingyuan')).page).toContain(`企业标识是 ${feishu.app.tenantKey}`);
  // The provider is changed through the client, which needs the school's administrator signed in.
  signInAs(service, school.admin, school.accountId);
  const [wrong = expect.unreachable()] = await listSsoProviders();
  // The wrong provider is switched off before the right one is connected to the same school.
  await updateSsoProvider(wrong, { status: 'DISABLED', reason: '企业标识有误' });
  const right = await connect('LARK', {}, school);
  // Created 0 with 4 members means that the entries read under the first provider are recognised
  // and taken over, not made a second time.
  expect((await right.preview()).summary).toMatchObject({ created: 0, updated: 0, conflicts: 0, members: 4 });
  await right.apply();
  // Her entry was first made under the wrong provider, and it still lets her in under the right
  // one.
  expect((await right.signIn('zhoumingyuan')).status).toBe(302);
});

const troubles: [Platform, string, string, string][] = [
  ['DINGTALK', '本月调用次数已用完', 'QUOTA_SPENT', '本月'],
  ['DINGTALK', '读到一半断开', 'CONNECTION_LOST', '连接中断'],
  ['DINGTALK', '通讯录权限范围不是全校', 'RANGE_TOO_SMALL', '全校'],
  ['DINGTALK', '一直繁忙', 'PLATFORM_BUSY', '繁忙'],
  ['DINGTALK', '没有权限 qyapi_get_department_list', 'RIGHT_MISSING', 'qyapi_get_department_list'],
  ['DINGTALK', '没有权限 qyapi_get_department_member', 'RIGHT_MISSING', 'qyapi_get_department_member'],
  ['LARK', '通讯录权限范围不是全部成员', 'RANGE_TOO_SMALL', '全校'],
  ['LARK', '读到一半断开', 'CONNECTION_LOST', '连接中断'],
  ['LARK', '没有权限 contact:contact.base:readonly', 'RIGHT_MISSING', 'contact:contact.base:readonly'],
  ['LARK', '没有权限 contact:department.base:readonly', 'RIGHT_MISSING', 'contact:department.base:readonly'],
  ['LARK', '没有权限 contact:department.organize:readonly', 'RIGHT_MISSING', 'contact:department.organize:readonly'],
  ['LARK', '没有权限 contact:user.base:readonly', 'RIGHT_MISSING', 'contact:user.base:readonly'],
];
test.each(troubles)('%s, %s: nothing of the directory is taken', async (kind, trouble, code, words) => {
  // The trouble is added after connecting, so it strikes the reading and not the setup.
  const { preview } = await connect(kind);
  (standIn(kind).troubles as Set<string>).add(trouble);
  await expect(preview()).rejects.toMatchObject({ code, message: expect.stringContaining(words) });
  // The failed preview still leaves a run behind with the same code. Matching against a list of
  // one also proves that there is just one run.
  expect(await listDirectorySyncRuns()).toMatchObject([{ status: 'FAILED', errorCode: code }]);
});

test.each(['DINGTALK', 'LARK'] as const)(
  '%s: a wrong secret is told to who signs in, and to who reads',
  async (kind) => {
    // Connecting succeeds with the wrong secret; it comes out when the platform is first asked, in
    // the preview or at sign-in.
    const { preview, signIn } = await connect(kind, { clientSecret: 'old' });
    await expect(preview()).rejects.toMatchObject({ code: 'SECRET_WRONG' });
    expect((await signIn('linxiaoyu')).page).toContain('密钥');
  },
);

test.each([
  ['DINGTALK', '看不到手机号和邮箱'],
  ['LARK', '没有权限 contact:user.phone:readonly'],
] as const)('%s: a phone that is told no longer stays', async (kind, trouble) => {
  const { preview, apply } = await connect(kind);
  // Applied while the phones can still be read, so the entries hold them before the platform stops
  // telling them.
  await apply();
  (standIn(kind).troubles as Set<string>).add(trouble);
  // A phone that is missing from the answer is no change: if it counted as one, updated would be 4
  // here and applying would empty the field.
  expect((await preview()).summary).toMatchObject({ updated: 0, members: 4 });
});

test.each([
  ['DINGTALK', /\/token$/],
  ['LARK', /tenant_access_token/],
] as const)('%s: a token serves until it ends, and is renewed once', async (kind, issued) => {
  const { preview } = await connect(kind);
  const { asked, endTokens, school } = standIn(kind);
  school.people.push({ ...(school.people[0] ?? expect.unreachable()), id: 'newcomer' });
  const count = () => asked.filter((path) => issued.test(path)).length;
  await preview();
  await preview();
  // Taken as a starting point because the kept tokens live in a map of the module and outlast a
  // test, so the absolute number may depend on what ran before.
  const before = count();
  endTokens();
  await preview();
  // With 1 request before, there must be 2 now. No further one would mean that the ended token was
  // still taken, and more would mean that it was renewed repeatedly.
  expect(count() - before).toBe(1);
});

test('once the calls of a month are spent, 钉钉 is asked by hand alone until the next', async () => {
  const { preview, plan } = await connect('DINGTALK');
  // Reads the time planned for the next synchronisation as a date in Shanghai, since the month of
  // the school's calendar is what counts.
  const next = async () => shanghaiDateOf((await listDirectorySyncSources())[0]?.nextSyncAt ?? expect.unreachable());
  // On any day in March this is 1 April.
  const firstOfNext = calendarMonthRange(addCalendarMonths(monthOfDate(shanghaiToday()), 1)).from;
  await plan('HOURLY');
  dingtalk.troubles.add('本月调用次数已用完');
  await expect(preview()).rejects.toMatchObject({ code: 'QUOTA_SPENT' });
  // The hourly plan would run again within the hour; the spent quota moves it to the first day of
  // the next month.
  expect(await next()).toBe(firstOfNext);
  // Switching to manual and back must not forget that the quota is spent, or the hourly calls
  // would begin again.
  await plan('MANUAL');
  await plan('HOURLY');
  expect(await next()).toBe(firstOfNext);
  dingtalk.troubles.clear(); // the school has bought more
  // A preview by hand is still let through before the month is over, and its success brings the
  // hourly plan back.
  await preview();
  // 3,600,000 milliseconds are one hour. Only dates are compared, and adding the hour keeps this
  // right shortly before midnight, when the next run falls on the following day.
  expect(await next()).toBe(shanghaiDateOf(Date.now() + 3_600_000));
});
