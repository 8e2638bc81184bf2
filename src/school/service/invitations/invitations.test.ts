/*
 * Drives the invitation routes over HTTP against a test service, from the administrator's request
 * to the visitor's acceptance. The database is changed directly where a test needs a state the
 * routes under test don't make, such as a past expiry or an administrator who left. One
 * administrator and one school serve all tests, so each test writes to a mail address of its own.
 * Tokens are read from the last mail sent to that address, as the visitor would find them.
 */
import { and, eq } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { joinSchool } from '#core/service/schools.ts';
import { organizationMembers } from '#core/service/tables.ts';
import {
  type BuiltTeacher,
  buildSchool,
  buildTeacher,
  lastCode,
  lastMessage,
  openBrowser,
} from '#core/service/testing.ts';
import { nameInMail } from '#service/messages/name-in-mail.ts';
import { runTestService } from '#service/testing.ts';
import { directoryEntries, schoolInvitations } from '../tables.ts';

const service = runTestService();
let admin: BuiltTeacher;
let school: Awaited<ReturnType<typeof buildSchool>>;

beforeAll(async () => {
  admin = await buildTeacher(service.db);
  school = await buildSchool(service.db, { admin, name: '青禾实验学校' });
});

/**
 * The header chooses the school as the account acted for.
 */
const asAdmin = (method: string, path = '', body?: unknown) =>
  openBrowser(service.origin, admin.cookie)(method, `/api/core/invitations${path}`, body, {
    'x-kelvo-account-context': school.accountId,
  });
const invite = (email: string) => asAdmin('POST', '', { email, expiresInDays: 14 });
/**
 * Finds the token behind the # of the link. Just the last mail is read, so a test that needs an
 * older token must fetch it before the next mail goes out.
 */
const tokenFor = async (email: string) => /#([\w-]+)/.exec(await lastMessage(service.db, email))?.[1] ?? '';

test('a newcomer opens the link, signs in by phone and is at the school, with her directory entry', async () => {
  await service.db
    .insert(directoryEntries)
    .values({ accountId: school.accountId, displayName: '高雅宁', email: 'gao@example.cn' });
  // Typed with spaces and capitals, while the mail and the directory entry are looked up in lower
  // case: the address must be normalized on the way in.
  expect((await invite(' Gao@Example.cn ')).body.data).toMatchObject({ emailSent: true });
  const token = await tokenFor('gao@example.cn');
  // One browser for all steps: its cookie from the sign-in is what turns the visitor from null
  // into a person.
  const page = openBrowser(service.origin);
  const join = (step: string, body = {}) => page('POST', `/api/core/school-joining/${step}`, { token, ...body });
  expect((await join('open')).body.data).toEqual({ school: '青禾实验学校', visitor: null });

  const phone = '13700000001';
  await page('POST', '/api/kelvo/v1/auth/phone/send-code', { phone });
  expect((await join('sign-in', { phone, code: await lastCode(service.db, phone), name: '高雅宁' })).status).toBe(200);
  expect((await join('open')).body.data.visitor).toEqual({ name: '高雅宁', phone: '137****0001', isMember: false });
  // Both requests want the same row, which findOpen locks. The second waits, then finds the
  // invitation ACCEPTED and gets 410, before it is asked whether she is a member.
  const twice = await Promise.all([join('accept'), join('accept')]);
  expect(twice.map(({ status }) => status).sort()).toEqual([200, 410]);
  const { accounts } = (await page('GET', '/api/kelvo/v1/roster/accounts')).body.data;
  // The array must match in length too, so this also shows that she got no account of her own.
  expect(accounts).toMatchObject([{ kind: 'ORGANIZATION', name: '青禾实验学校', roles: [{ role: 'TEACHER' }] }]);
  const [entry] = await service.db.select().from(directoryEntries).where(eq(directoryEntries.displayName, '高雅宁'));
  expect(entry?.linkedUserId).not.toBeNull();
  expect((await asAdmin('GET')).body.data.invitations).toMatchObject([{ email: 'gao@example.cn', status: 'ACCEPTED' }]);
});

test('a second invitation renews the first; what was revoked, replaced or is over lets nobody in', async () => {
  const email = 'shen@example.cn';
  await invite(email);
  const first = await tokenFor(email);
  await invite(email);
  const { invitations } = (await asAdmin('GET')).body.data;
  // The second invitation updates the pending row instead of adding one, so there are no others.
  const [pending, ...others] = invitations.filter((one: { email: string }) => one.email === email);
  expect(others).toEqual([]);
  const visitor = await buildTeacher(service.db);
  const accept = async (token: string) =>
    (await openBrowser(service.origin, visitor.cookie)('POST', '/api/core/school-joining/accept', { token })).status;
  // The first link closed when the second mail was taken.
  expect(await accept(first)).toBe(410);

  // Moves the expiry into the past. The stored status stays PENDING, which is why the resend below
  // still works.
  await service.db
    .update(schoolInvitations)
    .set({ expiresAt: new Date(0) })
    .where(eq(schoolInvitations.id, pending.id));
  expect(await accept(await tokenFor(email))).toBe(410);
  expect((await asAdmin('POST', `/${pending.id}/resend`, {})).body.data).toEqual({ emailSent: true });
  await asAdmin('POST', `/${pending.id}/revoke`, {});
  expect(await accept(await tokenFor(email))).toBe(410);
  // After the revocation the stored status is no longer PENDING, so changePending answers with a
  // conflict.
  expect((await asAdmin('POST', `/${pending.id}/resend`, {})).status).toBe(409);
  expect((await invite('nobody')).status).toBe(400);
});

test('nobody is pestered with invitations', async () => {
  const answers = [];
  // Five mails a day may go from one user to one address; the sixth is refused. The limit of 500
  // for the user is far from reached.
  for (let sent = 0; sent < 6; sent += 1) answers.push((await invite('pestered@example.cn')).status);
  expect(answers).toEqual([200, 200, 200, 200, 200, 429]);
});

// acceptInvitation returns early for a member, before joinSchool could touch her roles. OWNER
// comes from having created the school, not from a role.
test('an administrator who opens a link to her own school stays one', async () => {
  await invite('own@example.cn');
  const token = await tokenFor('own@example.cn');
  const page = openBrowser(service.origin, admin.cookie);
  expect((await page('POST', '/api/core/school-joining/accept', { token })).status).toBe(200);
  expect((await asAdmin('GET')).body.data.contexts).toEqual([
    { organizationName: '青禾实验学校', relationship: 'OWNER' },
  ]);
});

test('an invitation ends with the office of who made it; sent again by another administrator it counts', async () => {
  const second = await buildTeacher(service.db);
  await joinSchool(service.db, school, second.userId, ['organization_admin', 'organization_teacher']);
  const email = 'back@example.cn';
  await openBrowser(service.origin, second.cookie)(
    'POST',
    '/api/core/invitations',
    { email, expiresInDays: 14 },
    { 'x-kelvo-account-context': school.accountId },
  );
  // Serves to end the membership of the second administrator, whose own invitation is then tried.
  const membership = and(
    eq(organizationMembers.userId, second.userId),
    eq(organizationMembers.organizationId, school.organizationId),
  );
  await service.db.update(organizationMembers).set({ status: 'LEFT' }).where(membership);
  const accept = async () =>
    (
      await openBrowser(service.origin, second.cookie)('POST', '/api/core/school-joining/accept', {
        token: await tokenFor(email),
      })
    ).status;
  // Nothing in the invitation changed: it stopped counting because its maker is no longer an
  // active administrator.
  expect(await accept()).toBe(410);
  const listed = async () =>
    (await asAdmin('GET')).body.data.invitations.find((one: { email: string }) => one.email === email);
  const { id, status } = await listed();
  expect(status).toBe('EXPIRED');
  // The resend makes the first administrator its maker, and so it is PENDING again. The accept
  // below reads the new mail, as tokenFor runs at each call.
  await asAdmin('POST', `/${id}/resend`, {});
  expect((await listed()).status).toBe('PENDING');
  expect(await accept()).toBe(200);
});

// Dots that could make a mail program show a link become middle dots, also in numeric addresses
// and after a Chinese full stop, and line breaks shrink to one space. Ordinary abbreviations keep
// their dots.
test.each([
  ['教育局通知请点 evil.example/x ', '教育局通知请点 evil·example/x '],
  ['https://evil.example', 'https evil·example'],
  ['请点 1.2.3.4/x 或 evil。com', '请点 1·2·3·4/x 或 evil·com'],
  ['中学\n\n教育局通知', '中学 教育局通知'],
  ['No.1中学', 'No.1中学'],
  ['St. Mary 中学', 'St. Mary 中学'],
])('in a mail a school called %j is %j', (name, shown) => {
  expect(nameInMail(name)).toBe(shown);
});
