/*
 * Checks which account a request works in, as named by the `x-kelvo-account-context` header beside
 * the session cookie. The cookie says who asks, and the header counts only if that user holds the
 * account at that moment. One test follows a school's members from joining to leaving, the other a
 * page left over from an earlier user.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { organizationMembers } from './tables.ts';
import { buildSchool, buildTeacher, openBrowser } from './testing.ts';

const service = runTestService();

const CONTEXT = '/api/kelvo/v2/school-foundation/context';

test('a teacher works in the school’s account with the roles held there, until they leave it', async () => {
  const admin = await buildTeacher(service.db);
  const teacher = await buildTeacher(service.db);
  const stranger = await buildTeacher(service.db);
  const { accountId, organizationId } = await buildSchool(service.db, { admin, teachers: [teacher] });
  const inSchool = { 'x-kelvo-account-context': accountId };
  const context = async ({ cookie }: { cookie: string }) =>
    (await openBrowser(service.origin, cookie)('GET', CONTEXT, undefined, inSchool)).body;

  // Whoever creates a class becomes its homeroom teacher, which gives the admin the second role
  // expected below.
  const created = await openBrowser(service.origin, admin.cookie)(
    'POST',
    '/api/kelvo/v1/roster/classes',
    { name: '三年级 2 班', code: '2024-2', groupType: 'CLASS' },
    inSchool,
  );
  expect(created.status).toBe(200);
  // `toMatchObject` compares arrays by length as well, so these are exactly the roles held, that
  // of the membership first.
  expect((await context(admin)).data).toMatchObject({
    organization: { id: organizationId, name: '实验学校' },
    roleContexts: [
      { role: 'ORG_ADMIN', scopeType: 'ORGANIZATION', scopeId: organizationId },
      { role: 'HOMEROOM_TEACHER', scopeType: 'CLASS', className: '三年级 2 班' },
    ],
    capabilities: ['school.manage', 'school.teaching_assignment.manage'],
    activeAcademicYear: { name: expect.stringMatching(/^20\d\d-20\d\d$/) },
    activeTerm: { name: expect.stringMatching(/^第[一二]学期$/) },
  });
  expect((await context(teacher)).data).toMatchObject({ roleContexts: [{ role: 'TEACHER' }], capabilities: [] });
  expect((await context(stranger)).error.code).toBe('ACCOUNT_UNAVAILABLE');

  const listed = async () =>
    (await openBrowser(service.origin, teacher.cookie)('GET', '/api/kelvo/v1/roster/accounts')).body.data.accounts;
  const [own, school] = await listed();
  expect([own.kind, school.kind, school.name]).toEqual(['PERSONAL', 'ORGANIZATION', '实验学校']);
  // The person keeps one display name in all accounts, while `name` is that of the school.
  expect(school.displayName).toBe(own.displayName);
  // Leaving touches neither session nor account. Only ACTIVE memberships are read, so the school
  // is gone at the next request.
  await service.db
    .update(organizationMembers)
    .set({ status: 'LEFT' })
    .where(eq(organizationMembers.userId, teacher.userId));
  expect(await listed()).toHaveLength(1);
  expect((await context(teacher)).error.code).toBe('ACCOUNT_UNAVAILABLE');
});

test('a page that was opened by the teacher before neither reads nor writes for the next one', async () => {
  const [before, next] = [await buildTeacher(service.db), await buildTeacher(service.db)];
  // The old page still names the account of the teacher before, while the cookie is already that
  // of the next.
  const inOldPage = { 'x-kelvo-account-context': before.accountId };
  const browser = openBrowser(service.origin, next.cookie);
  const preference = { key: 'personal.followups.tags', value: ['家访'] };
  for (const [method, body] of [['GET'], ['PUT', preference]] as const) {
    const answer = await browser(method, '/api/kelvo/v1/preferences', body, inOldPage);
    expect([answer.status, answer.body.error?.code]).toEqual([403, 'ACCOUNT_UNAVAILABLE']);
  }
  // With the same stale header this one answers, so the page can still learn who is signed in now.
  expect((await browser('GET', '/api/me', undefined, inOldPage)).status).toBe(200);
});
