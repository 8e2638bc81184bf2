import { asc, eq } from 'drizzle-orm';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { organizations } from '#core/service/tables.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, openBrowser, signInAs } from '#core/service/testing.ts';
import { dingtalkStandIn } from '#service/platforms/stand-in/dingtalk.ts';
import { feishuStandIn } from '#service/platforms/stand-in/feishu.ts';
import { servePlatforms } from '#service/platforms/stand-in/serve.ts';
import { runTestService } from '#service/testing.ts';
import {
  applyDirectorySyncRun,
  createSsoProvider,
  listDirectorySyncSources,
  listSsoProviders,
  previewDirectorySync,
  saveDirectorySyncSource,
} from '../../client/school-admin-api.ts';
import type { SsoProviderKind } from '../../contract/sign-on.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';
import { callbackUrl } from './providers.ts';

const service = runTestService();
const reason = '测试平台';
let admin: BuiltTeacher;
let dingtalk: ReturnType<typeof dingtalkStandIn>;
let feishu: ReturnType<typeof feishuStandIn>;
let stop: () => void;

beforeAll(async () => {
  admin = await buildTeacher(service.db);
});
beforeEach(async () => {
  [dingtalk, feishu] = [dingtalkStandIn(), feishuStandIn()];
  const served = await servePlatforms({ ...dingtalk.platforms, ...feishu.platforms });
  vi.stubEnv('PLATFORMS_URL', served.address);
  stop = served.stop;
});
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

/** A school of its own, whose administrator has connected the platform. */
async function openSchool(kind: Platform, app: Partial<ReturnType<typeof appOf>> = {}) {
  const { accountId, organizationId } = await buildSchool(service.db, { admin });
  await service.db.update(organizations).set({ slug: organizationId }).where(eq(organizations.id, organizationId));
  signInAs(service, admin, accountId);
  await createSsoProvider({
    ...{ name: '平台', protocol: 'OAUTH2', providerKind: kind, agentId: null, issuerUrl: '由企业标识决定' },
    ...{ ...appOf(kind), ...app },
    ...{ redirectUri: callbackUrl(), scopes: ['whatever', 'it:holds'], status: 'ACTIVE' },
  });
  const [{ id = '' } = {}] = await listSsoProviders();
  await saveDirectorySyncSource(id, { schedule: 'MANUAL', status: 'ACTIVE', directorySecret: null, reason });
  const [{ id: sourceId = '' } = {}] = await listDirectorySyncSources();
  return {
    accountId,
    sourceId,
    preview() {
      signInAs(service, admin, accountId);
      return previewDirectorySync(sourceId);
    },
    /** As somebody does in a browser: away to the platform, where she says who she is, and back. */
    async signIn(who: string) {
      vi.unstubAllGlobals();
      const browser = openBrowser(service.origin);
      const start = await browser(
        'GET',
        `/api/kelvo/v1/school-sso/organizations/${organizationId}/providers/${id}/start`,
      );
      const there = await fetch(`${start.headers.get('location')}&who=${who}`, { redirect: 'manual' });
      const { pathname, search } = new URL(there.headers.get('location') ?? expect.unreachable(await there.text()));
      const back = () => browser('GET', pathname + search);
      const { status, body } = await back();
      return { status, page: String(body), back };
    },
  };
}

test.each(['DINGTALK', 'LARK'] as const)('%s: the directory is read whole, and its people sign in', async (kind) => {
  const { school } = standIn(kind);
  const crowd = Array.from({ length: 230 }, (_, i) => ({
    ...{ id: `u${i}`, name: `老师${i}`, title: '教师', staffNo: `N${i}`, phone: `138${String(i).padStart(8, '0')}` },
    ...{ email: `u${i}@x.example`, departments: ['2', '4'] },
  }));
  school.people.push(...crowd);
  const { accountId, preview, signIn } = await openSchool(kind);
  expect((await signIn('linxiaoyu')).page).toContain('学校还没有邀请你');
  const run = await preview();
  expect(run.summary).toMatchObject({ departments: 3, members: 234, conflicts: 0 });
  await applyDirectorySyncRun(run, { confirmDeactivation: false, reason });

  const places = await service.db
    .select({ name: directoryEntries.displayName, phone: directoryEntries.phone, unit: organizationUnits.name })
    .from(directoryEntries)
    .leftJoin(directoryMemberships, eq(directoryMemberships.entryId, directoryEntries.id))
    .leftJoin(organizationUnits, eq(organizationUnits.id, directoryMemberships.unitId))
    .where(eq(directoryEntries.accountId, accountId))
    .orderBy(asc(directoryMemberships.sortOrder));
  const of = (name: string) => places.filter((place) => place.name === name).map(({ phone, unit }) => [phone, unit]);
  expect(of('林晓雨')).toEqual([
    ['13910000002', '德育处'],
    ['13910000002', '教务处'],
  ]);
  expect(of('方砚秋')).toEqual([['13910000001', null]]); // belongs to the school itself
  const [computing] = await service.db
    .select({ parent: organizationUnits.parentUnitId })
    .from(organizationUnits)
    .where(eq(organizationUnits.accountId, accountId))
    .orderBy(asc(organizationUnits.parentUnitId));
  expect(computing?.parent).toBeTruthy();

  const { status, back } = await signIn('linxiaoyu');
  expect(status).toBe(302);
  expect((await back()).status).toBe(400); // its code and its state work once
  expect((await preview()).summary).toMatchObject({ created: 0, updated: 0, inactivated: 0 });
});

test.each([
  ['DINGTALK', 'stranger', '企业标识是 dingother'],
  ['DINGTALK', 'nobody', '没有选择学校的组织'],
  ['DINGTALK', 'visitor', '访客'],
  ['LARK', 'stranger', '企业标识是 9c2b'],
  ['LARK', 'cancel', '已在认证平台取消'],
] as const)('%s: %s does not come in', async (kind, who, words) => {
  const { signIn } = await openSchool(kind);
  const { status, page } = await signIn(who);
  expect([status >= 400, page]).toEqual([true, expect.stringContaining(words)]);
});
