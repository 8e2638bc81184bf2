/*
 * Drives sign-on from outside, against a running service and a test provider that share one admin
 * and one school. A browser with its own cookies asks for the start route, `answerFor` then
 * settles what the provider will say, and the browser goes on to the callback. That order matters,
 * since the answer must carry the nonce of the very start it belongs to. Tests judge by status,
 * page text, session and database. The school and what is added to it stay for the tests that
 * follow, so a test that needs a newcomer takes a subject not used before.
 */
import { and, eq } from 'drizzle-orm';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { heldAccounts } from '#core/service/accounts.ts';
import { userOfIdentity } from '#core/service/registration.ts';
import { joinSchool } from '#core/service/schools.ts';
import { loginIdentities, organizationMembers, organizations, sessions, users } from '#core/service/tables.ts';
import {
  type BuiltTeacher,
  buildSchool,
  buildTeacher,
  lastCode,
  lastMessage,
  openBrowser,
  signInAs,
} from '#core/service/testing.ts';
import { rewardSchemes } from '#growth/service/tables.ts';
import { buildClass, buildStaff } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { notify } from '#shell/service/notifications.ts';
import {
  createSsoProvider,
  listOrganizationSsoProviders,
  listSsoProviders,
  updateSsoProvider,
} from '../../client/school-admin-api.ts';
import type { SsoProviderInput } from '../../contract/sign-on.ts';
import { directoryEntries, schoolInvitations } from '../tables.ts';
import { writeLocalWorkChat } from './local-work-chat.ts';
import { callbackUrl } from './providers.ts';
import { ssoProviders } from './tables.ts';
import { type Answer, runTestProvider } from './testing.ts';

/**
 * The sign-on cookie is set for this same path, so a callback outside it wouldn't receive the
 * cookie.
 */
const SSO = '/api/kelvo/v1/school-sso';
const service = runTestService();
let provider: Awaited<ReturnType<typeof runTestProvider>>;
let admin: BuiltTeacher;
let school: { organizationId: string; accountId: string };

beforeAll(async () => {
  provider = await runTestProvider();
  // Lets `issuerOf` accept the test provider without https. The host is known once the provider
  // runs, and `unstubAllGlobals` further down leaves stubbed environment variables alone.
  vi.stubEnv('SSO_HOSTS', provider.host);
  admin = await buildTeacher(service.db);
  school = await buildSchool(service.db, { admin });
  // Stored in small letters, because `ofActiveSchool` lowers the slug it is asked for and compares
  // it as it stands.
  await service.db.update(organizations).set({ slug: 'qinghe' }).where(eq(organizations.id, school.organizationId));
});
afterAll(() => provider.stop());
// A test that fakes the date puts it back itself; this covers the case that it fails before it
// gets there.
afterEach(() => void vi.useRealTimers());

/**
 * A function and not a constant: `provider` is set in `beforeAll`, later than this line runs.
 */
const oidc = (): SsoProviderInput => ({
  name: '统一认证',
  protocol: 'OIDC',
  providerKind: 'OIDC',
  tenantId: null,
  agentId: null,
  issuerUrl: provider.issuer,
  clientId: 'kelan',
  clientSecret: 'secret',
  redirectUri: callbackUrl(),
  scopes: ['openid', 'profile', 'email'],
  status: 'ACTIVE',
});

/**
 * Goes through the client and the route rather than the table, so the checks of `createProvider`
 * apply and a refused input rejects here.
 */
async function addProvider(change: Partial<SsoProviderInput> = {}) {
  signInAs(service, admin, school.accountId);
  await createSsoProvider({ ...oidc(), ...change });
  // The list is ordered by creation, so the newest provider comes last.
  const added = (await listSsoProviders()).at(-1);
  vi.unstubAllGlobals();
  return added ?? expect.unreachable();
}

/**
 * No test follows the link of such a row, so the address can fill `linkHashes`; what counts is
 * `email`. It expires after 86,400,000 ms, which is one day.
 */
const invite = (email: string) =>
  service.db.insert(schoolInvitations).values({
    organizationId: school.organizationId,
    email,
    linkHashes: [email],
    validDays: 7,
    expiresAt: new Date(Date.now() + 86_400_000),
    createdBy: admin.userId,
  });

/** A browser that has been sent to the provider. */
async function begin(providerId: string) {
  const browser = openBrowser(service.origin);
  const sent = await browser('GET', `${SSO}/organizations/qinghe/providers/${providerId}/start`);
  // The address is relative when the local work chat answers, hence the base. Without a redirect
  // the test fails and shows the page it got instead.
  const address = new URL(sent.headers.get('location') ?? expect.unreachable(sent.body), service.origin);
  // The nonce stays empty for a work chat, whose address is built from the state alone.
  return { browser, state: address.searchParams.get('state') ?? '', nonce: address.searchParams.get('nonce') ?? '' };
}

/** Signs in as the provider says who it is. */
async function signIn(providerId: string, person: { sub: string }) {
  const { browser, state, nonce } = await begin(providerId);
  // Has to come after `begin`: an answer with the nonce of another start is refused.
  provider.answerFor(person, nonce);
  return { browser, status: (await browser('GET', answerPath(state))).status };
}

/**
 * For OIDC the code doesn't matter, as `answerFor` has settled the person. The local work chat
 * takes it as the person's id in the directory.
 */
const answerPath = (state: string, code = 'code') => `${SSO}/callback?${new URLSearchParams({ state, code })}`;

async function isSignedIn(browser: ReturnType<typeof openBrowser>) {
  return (await browser('GET', '/api/kelvo/v1/roster/accounts')).status === 200;
}

const wang = { sub: 'u-1', name: '王芳', email: 'Wang@qinghe.example', email_verified: true };

test('who was invited comes in, and stays who she is when the school adds a new source', async () => {
  // The issuer is stored with its slash, yet the identity is looked up below under the issuer
  // without one: both spellings must lead to the same person.
  const first = await addProvider({ issuerUrl: `${provider.issuer}/` }); // one slash too many
  await invite('wang@qinghe.example');
  // Hides the helper of the same name in this test, and returns the user's id rather than the
  // browser.
  const signIn = async (providerId: string) => {
    const { browser, state, nonce } = await begin(providerId);
    provider.answerFor(wang, nonce);
    const back = await browser('GET', answerPath(state));
    expect([back.status, back.headers.get('location')]).toEqual([302, '/workbench/']);
    expect(await isSignedIn(browser)).toBe(true);
    return userOfIdentity(service.db, { kind: `SSO:${provider.issuer}`, subject: wang.sub });
  };
  const userId = (await signIn(first.id)) as number;
  // She works at the school and has no account of her own, which would want a first class.
  expect(await heldAccounts(service.db, { user: { id: userId }, confinedTo: null })).toMatchObject([
    { id: school.accountId, displayName: '王芳' },
  ]);
  // The array must match in length too, so this expects that nobody has been invited before. A
  // test with invitations placed above this one would break it.
  expect(await service.db.select().from(schoolInvitations)).toMatchObject([{ status: 'ACCEPTED', acceptedBy: userId }]);

  await updateWith({ ...first, status: 'DISABLED' });
  // The one invitation is used up by now, so she can come in here only by her identity. It hangs
  // on the issuer and subject, not on the provider's row, which is a new one.
  expect(await signIn((await addProvider()).id)).toBe(userId);
});

/**
 * Takes the version from the row that `addProvider` returned, so a row can be switched once with
 * it; a second switch needs the newer version.
 */
async function updateWith({ id, version, status }: { id: string; version: number; status: 'ACTIVE' | 'DISABLED' }) {
  signInAs(service, admin, school.accountId);
  await updateSsoProvider({ id, version }, { status, reason: '测试' });
  vi.unstubAllGlobals();
}

const zhao = { sub: 'u-2', name: '赵磊', email: 'zhao@qinghe.example', email_verified: true };

test('a forged, foreign, expired or repeated answer lets nobody in', async () => {
  const { id } = await addProvider();
  await invite(zhao.email);
  // Each entry spoils one thing in an answer that would otherwise let the invited zhao in, so a
  // refusal can be put down to that one thing. `email_verified` is the text 'true' here, which
  // must not pass for the boolean.
  const answers: Record<string, Partial<Answer>> = {
    'signed by somebody else': { isForged: true },
    'of another issuer': { claims: { iss: 'https://id.example.cn' } },
    'for another client': { claims: { aud: 'another' } },
    expired: { claims: { exp: Math.floor(Date.now() / 1000) - 60 } },
    'for another start': { claims: { nonce: 'another' } },
    'with details of somebody else': { userInfo: { sub: 'u-1' } },
    'with an address that is not proved': { userInfo: { email_verified: 'true' } },
    'of somebody whom nobody has invited': { userInfo: { email: 'stranger@qinghe.example' } },
  };
  for (const [which, change] of Object.entries(answers)) {
    const { browser, state, nonce } = await begin(id);
    provider.answerFor(zhao, nonce, change);
    const refused = await browser('GET', answerPath(state));
    expect(refused.status, which).toBeGreaterThanOrEqual(400);
    // The refusal is a page that leads back to the school, and the slug for that link comes from
    // the cookie.
    expect(refused.body, which).toContain('/sso/qinghe');
    expect(await isSignedIn(browser), which).toBe(false);
  }

  const { browser, state, nonce } = await begin(id);
  // A good answer lies ready from here on, so what fails in the first two cases is the browser's
  // cookie or the state. The first has no cookie, the second brings one from a start with another
  // state.
  provider.answerFor(zhao, nonce);
  const path = answerPath(state);
  for (const [which, ask] of Object.entries({
    'another browser': () => openBrowser(service.origin)('GET', path),
    'another state': async () => (await begin(id)).browser('GET', path),
    cancelled: async () => {
      const begun = await begin(id);
      // Cookie and state belong together here, so the request gets as far as the provider's own
      // answer, which is an error and no code.
      return begun.browser('GET', `${SSO}/callback?error=access_denied&state=${begun.state}`);
    },
    'after ten minutes': async () => {
      const begun = await begin(id);
      provider.answerFor(zhao, begun.nonce);
      // An attempt lasts 10 minutes and 11 have passed, while the cookie, kept for a day, is still
      // sent. Only `Date` is faked: with faked timers the request itself could hang.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 });
      const late = await begun.browser('GET', answerPath(begun.state));
      vi.useRealTimers();
      return late;
    },
  })) {
    expect((await ask()).status, which).toBeGreaterThanOrEqual(400);
  }
  // Holds for both loops above: no refused answer has left an identity behind.
  expect(await userOfIdentity(service.db, { kind: `SSO:${provider.issuer}`, subject: zhao.sub })).toBeNull();

  // Recorded with its cookie, the answer opens one session and no second.
  const cookie = await recordCookie(id);
  provider.answerFor(zhao, cookie.nonce);
  // A new browser with the same cookie each time, because the callback clears it in the browser it
  // answers. The second try is stopped by `useUp`, which can't insert the hash of the same state
  // again.
  const replay = () => openBrowser(service.origin, cookie.pair)('GET', answerPath(cookie.state));
  expect((await replay()).status).toBe(302);
  expect((await replay()).status).toBe(400);
  expect(await isSignedIn(browser)).toBe(false);
});

async function recordCookie(providerId: string) {
  // The redirect must not be followed, since both the address and the cookie are read from this
  // first response.
  const sent = await fetch(`${service.origin}${SSO}/organizations/qinghe/providers/${providerId}/start`, {
    redirect: 'manual',
  });
  const { searchParams } = new URL(sent.headers.get('location') ?? '');
  // `name=value; Path=...` is cut at the first semicolon, which leaves the pair as a browser would
  // send it.
  const pair = sent.headers.getSetCookie()[0]?.split(';')[0] ?? '';
  return { pair, state: searchParams.get('state') ?? '', nonce: searchParams.get('nonce') ?? '' };
}

test('a source that is switched off meanwhile lets nobody in, and is offered no longer', async () => {
  const added = await addProvider({ name: '即将停用' });
  const { browser, state, nonce } = await begin(added.id);
  await updateWith({ ...added, status: 'DISABLED' });
  provider.answerFor(wang, nonce);
  // The callback asks for the open provider again, so a start made while it was active doesn't
  // help: `demandOpen` answers 404.
  expect((await browser('GET', answerPath(state))).status).toBe(404);

  vi.unstubAllGlobals();
  signInAs(service, null);
  const offered = await listOrganizationSsoProviders('Qinghe'); // as somebody has typed it into the address
  expect(offered.map(({ name }) => name)).not.toContain('即将停用');
  // Compares the full set of keys, so a column added to the public list by mistake would show up
  // here.
  expect(Object.keys(offered[0] ?? {}).sort()).toEqual(['id', 'name', 'providerKind', 'status']);
  expect(await listOrganizationSsoProviders('nowhere')).toEqual([]);
});

test('what can not work is said when a source is saved or first used; its secret is kept sealed', async () => {
  // These three are refused by `createProvider` before it inserts. The last one lacks the agent
  // id, which `oidc` leaves null.
  await expect(addProvider({ redirectUri: 'https://elsewhere.example/callback' })).rejects.toThrow(callbackUrl());
  await expect(addProvider({ issuerUrl: 'http://id.example.cn' })).rejects.toThrow('https://');
  await expect(addProvider({ providerKind: 'WECOM', tenantId: 'qinghe' })).rejects.toThrow('AgentId');
  const start = async (change: Partial<SsoProviderInput>) => {
    const { id } = await addProvider(change);
    return openBrowser(service.origin)('GET', `${SSO}/organizations/qinghe/providers/${id}/start`);
  };
  // Both issuers are well formed and so can be saved. The first has a path that the provider
  // doesn't serve, the second a port where no one is expected to listen, and that comes out at the
  // start.
  expect((await start({ issuerUrl: `${provider.issuer}/realm` })).body).toContain('Issuer 不正确');
  expect((await start({ issuerUrl: 'https://127.0.0.1:1' })).body).toContain('无法连接');

  const { id } = await addProvider({ clientSecret: ' wrong ' });
  const { browser, state, nonce } = await begin(id);
  // The start doesn't use the secret, so the redirect still works. It is needed when the code is
  // exchanged, and there the provider turns it down.
  provider.answerFor(wang, nonce);
  expect((await browser('GET', answerPath(state))).body).toContain('Client Secret');
  const [kept] = await service.db.select().from(ssoProviders).where(eq(ssoProviders.id, id));
  expect(kept?.clientSecret).not.toContain('wrong');
});

test('staff of an enterprise platform come in when they were synchronised, until they are removed', async () => {
  const { db } = service;
  const added = await addProvider({ name: '企业微信', providerKind: 'WECOM', tenantId: 'qing/he', agentId: '1000002' });
  // The issuer from `oidc` has given way to the one built from the tenant, whose slash is escaped
  // so that it stays one part of the path.
  expect(added.issuerUrl).toMatch(/\/qing%2Fhe$/);
  await writeLocalWorkChat(db, added.issuerUrl);
  const entry = { accountId: school.accountId, source: 'WECHAT_WORK' as const, providerId: added.id };
  // She is never joined to this school, so the entry linked to her below must not let her in.
  const colleague = await buildTeacher(db);
  await db.insert(directoryEntries).values([
    { ...entry, displayName: '孙悦', externalId: 'sunyue' },
    { ...entry, displayName: '钱伟', externalId: 'qianwei', status: 'INACTIVE' },
    { ...entry, displayName: '李静', externalId: 'lijing', linkedUserId: colleague.userId },
  ]);
  const signIn = async (code: string) => {
    const { browser, state } = await begin(added.id);
    return browser('GET', answerPath(state, code));
  };
  // One case each: a person missing from the directory, one who is inactive there, and one whose
  // linked user isn't a member. Each has a browser of her own, so they can run side by side.
  const statuses = async () =>
    Promise.all(['stranger', 'qianwei', 'lijing'].map(async (id) => (await signIn(id)).status));
  expect(await statuses()).toEqual([403, 403, 403]);
  // Only this machine has a stand-in for the platform.
  const start = `${SSO}/organizations/qinghe/providers/${added.id}/start`;
  // Makes the request seem to come by another host, and the start then answers with a page that
  // says why instead of a redirect.
  const elsewhere = { 'x-forwarded-host': 'kelan.example.cn' };
  expect((await openBrowser(service.origin)('GET', start, undefined, elsewhere)).body).toContain('模拟平台');

  expect((await signIn('sunyue')).status).toBe(302);
  // The first sign-in has created a user and linked the entry to it. Her name can only come from
  // the directory, since `personOf` passes null for it.
  const [bound] = await db.select().from(directoryEntries).where(eq(directoryEntries.externalId, 'sunyue'));
  const userId = bound?.linkedUserId as number;
  expect((await db.select().from(users).where(eq(users.id, userId)))[0]).toMatchObject({ displayName: '孙悦' });

  const membership = and(
    eq(organizationMembers.userId, userId),
    eq(organizationMembers.organizationId, school.organizationId),
  );
  // The entry stays linked and active, so the 403 that follows comes from the membership alone.
  await db.update(organizationMembers).set({ status: 'LEFT' }).where(membership);
  expect((await signIn('sunyue')).status).toBe(403);
  await joinSchool(db, school, userId);
  expect((await signIn('sunyue')).status).toBe(302);
});

const TASKS = '/api/kelvo/v1/personal/tasks';
const PREFERENCES = '/api/kelvo/v1/preferences';
const TIMETABLE = '/api/kelvo/v1/personal/timetable';
const AUTH = '/api/kelvo/v1/auth';
const COURSEWARE = '/api/kelvo/v1/courseware';

/**
 * The id serves as the title as well, so the lists below can be compared by readable ids.
 */
const todo = (id: string) => ({
  ...{ id, title: id, dueOn: '2026-09-01', priority: 'P2', category: '其他', classId: null, className: null },
  ...{ remark: null, attachments: [] },
});
const course = (id: string) => ({
  ...{ id, kind: 'WEEKLY', scopeKind: 'UNBOUND', organizationId: null, academicTermId: null, title: id, dayOfWeek: 1 },
  ...{ periodNo: 1, startTime: null, endTime: null, weekParity: 'ALL', targetType: null, classGroupId: null },
  ...{ timetableClassId: null, classNameSnapshot: null, subject: null, location: null, remark: null, color: null },
  linkId: null,
});

test('what a school says of a teacher opens that school and nothing else of hers', async () => {
  const { db } = service;
  const teacher = await buildTeacher(db, { displayName: '唐思敏' });
  const other = await buildSchool(db, { admin: teacher, name: 'A 校' }); // first by name, and so her home
  await joinSchool(db, school, teacher.userId);
  const person = { sub: 'tang', name: '唐思敏', email: 'tang@qinghe.example', email_verified: true };
  // With the identity in place she signs in without an invitation.
  await db
    .insert(loginIdentities)
    .values({ userId: teacher.userId, kind: `SSO:${provider.issuer}`, subject: person.sub });
  const { id: providerId } = await addProvider();
  const { browser } = await signIn(providerId, person);
  // The same person twice: `browser` holds the session that the school's provider opened, `own`
  // the one she has by herself.
  const own = openBrowser(service.origin, teacher.cookie);
  // Names the account a request is meant for. A session from the school's provider can't use it to
  // reach another account.
  const at = (accountId: string) => ({ 'x-kelvo-account-context': accountId });

  const { accounts } = (await browser('GET', '/api/kelvo/v1/roster/accounts')).body.data;
  expect(accounts.map(({ id }: { id: string }) => id)).toEqual([school.accountId]);
  for (const accountId of [teacher.accountId, other.accountId])
    expect((await browser('GET', '/api/kelvo/v1/roster/classes', undefined, at(accountId))).status).toBe(403);

  // Her todos, courses, settings and notices: those of the school alone, and all of them by her own way in.
  const titles = async (ask: typeof own) =>
    (await ask('GET', TASKS)).body.data.items.map(({ id }: { id: string }) => id).sort();
  await own('POST', TASKS, { items: [todo('elsewhere')] }, at(other.accountId));
  await own('POST', TASKS, { items: [todo('in the school')] }, at(school.accountId));
  await browser('POST', TASKS, { items: [todo('through the school')] });
  expect(await titles(browser)).toEqual(['in the school', 'through the school']);
  expect(await titles(own)).toEqual(['elsewhere', 'in the school', 'through the school']);

  const courses = async (ask: typeof own) =>
    (await ask('GET', TIMETABLE)).body.data.entries.map(({ id }: { id: string }) => id).sort();
  // Without the header this goes to her home, the other school. The tag counts for her whole
  // timetable: the school's session sees no course after this write and still has to send 1.
  expect((await own('PUT', TIMETABLE, { entries: [course('elsewhere')] }, { 'if-match': '"0"' })).status).toBe(200);
  expect(await courses(browser)).toEqual([]);
  expect((await browser('PUT', TIMETABLE, { entries: [course('here')] }, { 'if-match': '"1"' })).status).toBe(200);
  // A write replaces what its session can see and no more, so 'here' hasn't pushed out
  // 'elsewhere'.
  expect([await courses(browser), await courses(own)]).toEqual([['here'], ['elsewhere', 'here']]);

  const comments = { key: 'personal.commonComments' };
  const commentsOf = async (ask: typeof own) =>
    (await ask('GET', `${PREFERENCES}?key=${comments.key}`)).body.data.items[0]?.value;
  await own('PUT', PREFERENCES, { ...comments, value: ['认真'] });
  expect(await commentsOf(browser)).toBeUndefined();
  await browser('PUT', PREFERENCES, { ...comments, value: ['踏实'] });
  expect([await commentsOf(browser), await commentsOf(own)]).toEqual([['踏实'], ['认真']]);

  // What she needs there for a todo or a display she uploads there, too.
  const upload = async (ask: typeof own, headers = {}) => {
    const sent = await ask('POST', `${COURSEWARE}/uploads`, { any: 'bytes' }, { 'x-file-name': 'a.txt', ...headers });
    return `${COURSEWARE}/files/${sent.body.data.file.id}/content`;
  };
  const [hers, ofSchool] = [await upload(own, at(school.accountId)), await upload(browser)];
  // A file she uploaded by her own session stays closed to the school's one, even though it was
  // sent for the school's account. The other way round it opens.
  expect([(await browser('GET', hers)).status, (await browser('GET', ofSchool)).status]).toEqual([404, 200]);
  expect((await own('GET', ofSchool)).status).toBe(200);

  const classId = await buildClass(db, school.accountId, admin);
  await buildStaff(db, classId, teacher, 'SUBJECT');
  const scheme = { userId: teacher.userId, items: [] };
  // Same owner, three accounts: the list for a class must go by the school's account and not just
  // by the teacher.
  await db.insert(rewardSchemes).values([
    { ...scheme, accountId: teacher.accountId, name: '自己的方案' },
    { ...scheme, accountId: other.accountId, name: '别校的方案' },
    { ...scheme, accountId: school.accountId, name: '本校的方案' },
  ]);
  const schemes = await browser('GET', `/api/kelvo/v1/daily-work/classes/${classId}/reward-schemes`);
  expect(schemes.body.data).toMatchObject([{ name: '本校的方案' }]);

  const notice = { kind: 'school', type: '系统', title: '通知', content: '' } as const;
  await notify(db, [teacher.userId], { ...notice, title: '别校', of: { accountId: other.accountId } });
  await notify(db, [teacher.userId], { ...notice, title: '本校', of: { accountId: school.accountId } });
  expect((await browser('GET', '/api/notifications')).body.data).toMatchObject({
    total: 1,
    items: [{ title: '本校' }],
  });
  await browser('POST', '/api/notifications/read-all', {});
  // Marking everything as read in the school's session has touched one notice of two, so the other
  // one is still unread.
  expect((await own('GET', '/api/notifications')).body.data).toMatchObject({ total: 2, unreadCount: 1 });

  for (const [method, path, body] of [
    ['GET', '/api/kelvo/v2/org/circles/search?keyword=&province='],
    ['GET', COURSEWARE],
    ['POST', '/api/core/school-joining/accept', { token: 'any' }],
    ['POST', '/api/me/deletion', {}],
    ['POST', `${AUTH}/phone/bind-send-code`, { phone: '13700000077' }],
    ['POST', `${AUTH}/phone/unbind`, {}],
    ['POST', `${AUTH}/email/bind-start`, { email: 'thief@example.cn' }],
    ['POST', `${AUTH}/wechat/link/start`, {}],
    ['POST', `${AUTH}/change-password`, { newPassword: 'long enough' }],
    ['PATCH', '/api/me/profile', { displayName: '别人', avatarUrl: null, defaultSubject: null, expectedVersion: 1 }],
  ] as const) {
    const refused = await browser(method, path, body);
    // The path is part of what is compared, so a failure tells which route let her through.
    expect([path, refused.status, refused.body.error?.code]).toEqual([path, 403, 'OWN_SIGN_IN_REQUIRED']);
  }

  // Once she has left, the school can't fetch her back. She comes by her own way, and then the sign-on works again.
  await removeFromSchool(teacher);
  // Leaving ends the session that the school's provider opened; her own has nothing to do with it
  // and goes on.
  expect((await browser('GET', '/api/me')).status).toBe(401);
  expect((await own('GET', '/api/me')).status).toBe(200);
  const invitation = await asAdmin('POST', '/api/core/invitations', { email: person.email, expiresInDays: 7 });
  expect(invitation.status).toBe(200);
  // An open invitation is enough for a newcomer, but not for somebody who has left: she must
  // accept it in her own session first, with the token from the message.
  expect((await signIn(providerId, person)).status).toBe(403);
  const token = /#([\w-]+)/.exec(await lastMessage(db, person.email))?.[1];
  expect((await own('POST', '/api/core/school-joining/accept', { token })).status).toBe(200);
  expect((await signIn(providerId, person)).status).toBe(302);
});

const asAdmin = (method: string, path: string, body?: unknown) =>
  openBrowser(service.origin, admin.cookie)(method, path, body, { 'x-kelvo-account-context': school.accountId });

/**
 * Uses the route and not an update of the table, so that the sessions and accounts are dealt with
 * as when an admin removes somebody.
 */
async function removeFromSchool({ userId }: { userId: number }) {
  const [user] = await service.db.select().from(users).where(eq(users.id, userId));
  const path = `/api/kelvo/v2/org/organizations/${school.organizationId}/members/${user?.publicId}`;
  expect((await asAdmin('DELETE', path)).status).toBe(200);
}

test('who has the school alone gives herself a first way to sign in, and no other in such a session', async () => {
  const { db } = service;
  const { id: providerId } = await addProvider();
  const come = async (sub: string) => {
    const person = { sub, name: sub, email: `${sub}@qinghe.example`, email_verified: true };
    await invite(person.email);
    const { browser } = await signIn(providerId, person);
    const userId = (await userOfIdentity(db, { kind: `SSO:${provider.issuer}`, subject: sub })) as number;
    // `confinedTo: null` asks for what she holds beyond the school, whatever the session in
    // `browser` may see.
    return { browser, userId, accounts: () => heldAccounts(db, { user: { id: userId }, confinedTo: null }) };
  };
  const [bound, unbound] = [await come('he'), await come('feng')];
  const phone = '13700000088';
  const bind = async () => {
    const sent = await bound.browser('POST', `${AUTH}/phone/bind-send-code`, { phone });
    // The second round ends here: with a phone already bound, the code isn't even sent, and the
    // refusal is the result.
    if (sent.status !== 200) return sent.status;
    return (await bound.browser('POST', `${AUTH}/phone/bind-verify`, { phone, code: await lastCode(db, phone) }))
      .status;
  };
  expect([await bind(), await bind()]).toEqual([200, 403]);
  expect((await bound.browser('POST', `${AUTH}/email/bind-start`, { email: 'he@example.cn' })).status).toBe(403);

  // Removed, each goes on alone if she can come in: an account that nobody could open isn't made.
  await removeFromSchool(bound);
  await removeFromSchool(unbound);
  // The one with a phone can sign in without the school and gets an account of her own; the other
  // has no such way and is left with none.
  expect(await bound.accounts()).toMatchObject([{ kind: 'PERSONAL' }]);
  expect(await unbound.accounts()).toEqual([]);
});

test('who comes back by phone, since only the school had let her in before, takes its sign-on along', async () => {
  const { db } = service;
  const { id: providerId } = await addProvider();
  const person = { sub: 'qian', name: '钱慧', email: 'qian@qinghe.example', email_verified: true };
  await invite(person.email);
  await signIn(providerId, person);
  const userOf = () => userOfIdentity(db, { kind: `SSO:${provider.issuer}`, subject: person.sub });
  const former = (await userOf()) as number;
  await removeFromSchool({ userId: former });

  /** In a browser with somebody's own session. */
  const signOnAs = async ({ cookie }: { cookie: string }) => {
    // The attempt's cookie is recorded apart and then sent along with a session's, which is how
    // the callback learns both who is signed in and whom the provider names.
    const { pair, state, nonce } = await recordCookie(providerId);
    provider.answerFor(person, nonce);
    return (await openBrowser(service.origin, `${cookie}; ${pair}`)('GET', answerPath(state))).status;
  };
  const anew = await buildTeacher(db);
  // Read in order: the status first, then the identity, which must still belong to the former user
  // after the refusal.
  expect([await signOnAs(anew), await userOf()]).toEqual([403, former]); // no member yet
  await joinSchool(db, school, anew.userId);
  expect((await signIn(providerId, person)).status).toBe(403); // nobody says who she is now
  const signedInAt = (createdAt: Date) =>
    db.update(sessions).set({ createdAt }).where(eq(sessions.userId, anew.userId));
  // One hour back. The session is still valid, but too old to vouch for her when an identity is to
  // be moved.
  await signedInAt(new Date(Date.now() - 3_600_000)); // somebody else may have found her page open
  expect(await signOnAs(anew)).toBe(403);
  await signedInAt(new Date());
  // The identity has passed from the former user to the new one, so the next sign-in works without
  // any session.
  expect([await signOnAs(anew), await userOf()]).toEqual([302, anew.userId]);
  expect((await signIn(providerId, person)).status).toBe(302);

  // A colleague's account that somebody can enter is nobody's to take.
  const other = await buildTeacher(db);
  await joinSchool(db, school, other.userId);
  await removeFromSchool(anew);
  // Other is a member with a fresh session, just as anew was. What differs is the present holder:
  // the former user could come in through the school alone, while anew has her own way in and
  // keeps the identity even after leaving.
  expect([await signOnAs(other), await userOf()]).toEqual([403, anew.userId]);
});
