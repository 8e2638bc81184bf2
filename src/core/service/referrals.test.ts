/*
 * Follows invitations over HTTP, from claiming a code through the binding to the reward, and
 * checks the time limit and who may invite to a school. Each teacher has a browser with their own
 * cookie, so several people can act in one test. The tests build their own people and do not need
 * each other's data.
 */
import { eq, sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { joinSchool } from './schools.ts';
import { users } from './tables.ts';
import { buildSchool, buildTeacher, openBrowser } from './testing.ts';

const service = runTestService();

const INVITE = '/api/kelvo/v1/invite';

/**
 * The returned functions give only the data of an answer, so a refused claim is told by its status
 * field and not by an HTTP code.
 */
async function teacher(displayName: string) {
  const { cookie, userId } = await buildTeacher(service.db, { displayName });
  const page = openBrowser(service.origin, cookie);
  const profile = async () => (await page('GET', `${INVITE}/profile`)).body.data;
  const claim = async (code: string) => (await page('POST', `${INVITE}/claim`, { code })).body.data;
  const post = async (path: string) => (await page('POST', INVITE + path)).body.data;
  return { userId, profile, claim, post };
}

test('a code binds a newcomer once; the inviter collects the reward after the binding', async () => {
  const lin = await teacher('林晓');
  const zhou = await teacher('周明');
  const { code } = await lin.profile();
  // drawCode makes ten characters, within the 6 to 16 allowed here.
  expect(code).toMatch(/^[A-Z0-9]{6,16}$/);

  expect(await lin.claim(code)).toEqual({ claimed: false, status: 'SELF' });
  expect(await zhou.claim('NOBODY99')).toEqual({ claimed: false, status: 'NOT_FOUND' });
  // Three claims at once must all report success and yet leave one referral, which the total of 1
  // below confirms. The lower-case one shows that the case of the code does not matter.
  const claims = await Promise.all([zhou.claim(code.toLowerCase()), zhou.claim(code), zhou.claim(code)]);
  expect(claims).toEqual([{ claimed: true }, { claimed: true }, { claimed: true }]);
  const other = await (await teacher('何静')).profile();
  // The second code is valid and the three days are not over, but the first inviter keeps the
  // newcomer.
  expect(await zhou.claim(other.code)).toEqual({ claimed: false, status: 'ALREADY_CLAIMED' });

  // Nothing is bound yet, so this collects nothing and must not spoil the later reward.
  expect(await lin.post('/rewards/claim')).toEqual({ claimed: false, days: 0, referrals: 0 });
  await zhou.post('/bound');
  expect(await lin.profile()).toMatchObject({
    referrals: { total: 1, bound: 1, paid: 0, items: [{ status: 'BOUND', referee: { displayName: '周明' } }] },
    rewards: { grantedDays: 0, claimableDays: 7, claimableReferrals: 1 },
  });
  // Either request may win, hence the sorting: one gets the 7 days and the other finds nothing
  // left to collect.
  const collected = await Promise.all([lin.post('/rewards/claim'), lin.post('/rewards/claim')]);
  expect(collected.map(({ days }) => days).sort()).toEqual([0, 7]);
  expect((await zhou.profile()).claim).toMatchObject({ eligible: false, reason: 'ALREADY_CLAIMED' });
});

test('three days after registering it is too late', async () => {
  const { code } = await (await teacher('林晓')).profile();
  const late = await teacher('迟到');
  // The limit is 72 hours, so 73 is just past it. The registration is moved back because the
  // service compares it with the real clock.
  await service.db.update(users).set({ createdAt: sql`now() - interval '73 hours'` }).where(eq(users.id, late.userId));
  expect(await late.claim(code)).toEqual({ claimed: false, status: 'EXPIRED' });
  expect((await late.profile()).claim).toMatchObject({ eligible: false, reason: 'EXPIRED' });
});

test('who administers a school may invite to it, in its own account', async () => {
  const { db, origin } = service;
  const [founder, deputy, colleague] = [await buildTeacher(db), await buildTeacher(db), await buildTeacher(db)];
  const school = await buildSchool(db, { admin: founder, teachers: [colleague], name: '青禾中学' });
  // The deputy gets the administrator role alone, while the colleague joined as an ordinary
  // teacher; only the role separates their answers below.
  await joinSchool(db, school, deputy.userId, ['organization_admin']);
  const contexts = async ({ cookie }: typeof founder, accountId: string) => {
    const account = { 'x-kelvo-account-context': accountId };
    return (await openBrowser(origin, cookie)('GET', '/api/core/invitations', undefined, account)).body.data.contexts;
  };
  const organizationName = '青禾中学';
  expect(await contexts(founder, school.accountId)).toEqual([{ organizationName, relationship: 'OWNER' }]);
  expect(await contexts(deputy, school.accountId)).toEqual([{ organizationName, relationship: 'COLLABORATOR' }]);
  expect(await contexts(colleague, school.accountId)).toEqual([]);
  // The founder still administers the school, but the account named in the header is the personal
  // one, which has no school to invite to.
  expect(await contexts(founder, founder.accountId)).toEqual([]);
});
