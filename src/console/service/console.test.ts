/*
 * Tests the platform console over HTTP against a running service and its database: who gets in,
 * what a proof permits and how access ends. People are built straight into the database and act
 * through a browser that carries their cookie. Sensitive steps need a proof first, obtained with a
 * code and bound to one action and one target, which is then sent along with the request itself.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test, vi } from 'vitest';
import { consoleMembers, sessions } from '#core/service/tables.ts';
import { buildTeacher, lastCode, openBrowser } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import type { PlatformActionId } from '../contract/access.ts';
import { type BuiltOperator, buildOperator } from './testing.ts';

const P = '/api/kelvo/v1/platform';
const AUTH = '/api/kelvo/v1/auth';

const service = runTestService();
/**
 * Each call opens a new browser with just the person's own cookie. Cookies that another browser
 * was given later are not in it, which the end of the first test relies on.
 */
const as = (person: { cookie: string }) => openBrowser(service.origin, person.cookie);

// Members left from an earlier test would count as administrators and upset the tests about the
// owner and the last one.
beforeEach(async () => {
  await service.db.delete(consoleMembers);
});

/** Goes the way of the page: a code, its check, the proof. */
async function prove(browser: ReturnType<typeof as>, phone: string, action: PlatformActionId, target: string) {
  const { body: started } = await browser('POST', `${AUTH}/platform/reauth/sms/start`, {});
  expect(started).toMatchObject({ ok: true });
  const { challengeId, verificationToken } = started.data;
  // Read from the database in place of a phone. The challenge and its token from the start go
  // along to both later calls.
  const code = await lastCode(service.db, phone);
  await browser('POST', `${AUTH}/platform/reauth/sms/verify`, { challengeId, verificationToken, code });
  // The data of this answer is sent on as it is, so it already has the field names that the
  // protected endpoints expect.
  return browser('POST', `${P}/reauth/bind`, { challengeId, verificationToken, action, target });
}

test('the owner named at the installation enters, though long signed in as a teacher, and lets others in', async () => {
  const owner = await buildTeacher(service.db);
  const newcomer = await buildTeacher(service.db, { displayName: '新同事' });
  // The owner is named by this variable, not by a row: the members table is still empty here.
  vi.stubEnv('OPERATOR_PHONE', owner.phone);
  const browser = as(owner);

  // The newcomer is signed in as a teacher just like the owner, so the 403 shows that a teaching
  // session alone opens nothing.
  expect((await as(newcomer)('GET', `${P}/access`)).status).toBe(403);
  expect((await browser('GET', `${P}/access`)).body.data).toMatchObject({
    canManageMembers: true,
    adminSessionActive: false,
  });
  // The owner may manage members but has no active console session yet, so even reading the list
  // is refused until the grant.
  expect((await browser('GET', `${P}/members`)).status).toBe(403);

  const { body: bound } = await prove(browser, owner.phone, 'platform.security.grant', 'current');
  // The grant answers with a cookie, which this browser keeps for the calls that follow.
  const granted = await browser('POST', `${P}/security/grant`, bound.data);
  expect(granted.body.data).toMatchObject({ canRead: true, adminSessionActive: true });
  expect(granted.headers.getSetCookie().join()).toMatch(/HttpOnly.*SameSite=Strict/);

  // Right after the first code another one comes without a wait.
  const target = String(newcomer.userId);
  const { body: proof } = await prove(browser, owner.phone, 'platform.members.add', target);
  const member = { userId: newcomer.userId, role: 'viewer', ...proof.data };
  expect((await browser('POST', `${P}/members`, member)).status).toBe(200);
  // A part of the name is enough to find the new member, and the account label must come masked.
  expect((await browser('GET', `${P}/members?query=新同`)).body.data).toMatchObject({
    total: 1,
    members: [{ displayName: '新同事', role: 'viewer', accountLabel: expect.stringContaining('****') }],
  });
  vi.unstubAllEnvs();

  // Another browser with a copy of the teaching session, and one that has signed in anew, stay outside.
  expect((await as(owner)('GET', `${P}/members`)).status).toBe(403);
  expect((await as(owner)('GET', `${P}/access`)).body.data.adminSessionActive).toBe(false);
});

test('who only reads in the console is not signed out meanwhile', async () => {
  const operator = await buildOperator(service.db, 'viewer');
  const isHers = eq(sessions.userId, operator.userId);
  // 29 of the 30 minutes are gone, so the session is close to its end. A single read has to move
  // lastSeenAt forward, and by more than a minute to count here.
  const before = new Date(Date.now() - 29 * 60_000);
  await service.db.update(sessions).set({ autoLogoutMinutes: 30, lastSeenAt: before }).where(isHers);
  await as(operator)('GET', `${P}/access`);
  const [session] = await service.db.select().from(sessions).where(isHers);
  expect(session?.lastSeenAt.getTime()).toBeGreaterThan(before.getTime() + 60_000);
});

test('a password proves nothing in the console', async () => {
  const operator = await buildOperator(service.db);
  const browser = as(operator);
  await browser('POST', `${AUTH}/change-password`, { newPassword: 'Lan-2027-sprout' });
  const { body } = await browser('POST', `${AUTH}/account-security/reauth/password`, { password: 'Lan-2027-sprout' });
  // The password itself is accepted, so the 403 below comes from binding that check to a console
  // action, not from a wrong password.
  expect(body.ok).toBe(true);
  const binding = { ...body.data, action: 'platform.security.grant', target: 'current' };
  expect((await browser('POST', `${P}/reauth/bind`, binding)).status).toBe(403);
});

test('a proof permits one action on one target, once, to whom it was given; refusals are noted', async () => {
  const admin = await buildOperator(service.db);
  const other = await buildOperator(service.db);
  const viewer = await buildOperator(service.db, 'viewer');
  // Aims at the viewer unless told otherwise; the third argument tries the same proof on someone
  // else.
  const change = (by: BuiltOperator, proofToken: string, userId = viewer.userId) =>
    as(by)('PATCH', `${P}/members/${userId}`, { role: 'operator', proofToken });

  const proof = await admin.prove('platform.members.update', String(viewer.userId));
  const ofOther = await admin.prove('platform.members.remove', String(viewer.userId));
  // Three wrong uses: another target, another person, another action. The first two don't spend
  // the proof, since the fourth call still succeeds with it.
  expect((await change(admin, proof, other.userId)).status).toBe(410);
  expect((await change(other, proof)).status).toBe(410);
  expect((await change(admin, ofOther)).status).toBe(410);
  expect((await change(admin, proof)).status).toBe(200);
  // The same request once more: its success has spent the proof.
  expect((await change(admin, proof)).body.error.code).toBe('PROOF_EXPIRED');

  const { body } = await as(admin)('GET', `${P}/security/audit?limit=5`);
  // Newest first: the repeat failed, the change before it succeeded, and the three wrong uses came
  // earliest. The limit of 5 covers exactly these calls.
  expect(body.data.events.map((event: { metadata: { result: string } }) => event.metadata.result)).toEqual([
    'failure',
    'success',
    'failure',
    'failure',
    'failure',
  ]);
});

test('of two administrators who remove each other at once one stays, and is protected', async () => {
  const pair = [await buildOperator(service.db), await buildOperator(service.db)] as const;
  // Gets the proof at once but returns the removal as a function, so both proofs are ready before
  // either request starts and the two really compete.
  const remove = async (by: BuiltOperator, whom: BuiltOperator) => {
    const proofToken = await by.prove('platform.members.remove', String(whom.userId));
    return () => as(by)('DELETE', `${P}/members/${whom.userId}`, { proofToken });
  };
  const removals = [await remove(pair[0], pair[1]), await remove(pair[1], pair[0])];
  const answers = await Promise.all(removals.map((run) => run()));
  // Which of the two wins is left open. The survivor is looked up from the row that remains.
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(1);
  const left = await service.db.select().from(consoleMembers);
  expect(left).toHaveLength(1);
  const survivor = pair.find(({ userId }) => userId === left[0]?.userId) as BuiltOperator;
  expect((await as(survivor)('GET', `${P}/members`)).body.data.members).toMatchObject([{ protected: true }]);
  // With a valid proof for this very action and target, the refusal must come from the rule about
  // the last administrator.
  const proofToken = await survivor.prove('platform.members.update', String(survivor.userId));
  const demotion = { role: 'viewer', proofToken };
  expect((await as(survivor)('PATCH', `${P}/members/${survivor.userId}`, demotion)).body.error.code).toBe('LAST_ADMIN');
});

test('a shorter policy cuts what is left; who is sent away or signs out has no console', async () => {
  const admin = await buildOperator(service.db);
  const operator = await buildOperator(service.db, 'operator');
  const proofToken = await admin.prove('platform.security.update', 'policy');
  expect((await as(admin)('PATCH', `${P}/security`, { sessionHours: 4, proofToken })).status).toBe(200);
  const { adminSessionExpiresAt } = (await as(operator)('GET', `${P}/access`)).body.data;
  // The operator's session was there before the policy changed, so the shorter term must reach
  // existing sessions. The extra 0.01 hours allow 36 seconds of difference.
  expect(Date.parse(adminSessionExpiresAt) - Date.now()).toBeLessThan(4.01 * 3_600_000);

  const { sessions } = (await as(admin)('GET', `${P}/security/sessions`)).body.data;
  // The operator was built after the administrator and comes first; current marks the session that
  // asks.
  expect(sessions.map(({ id, current }: { id: string; current: boolean }) => [id, current])).toEqual([
    [operator.consoleSessionId, false],
    [admin.consoleSessionId, true],
  ]);
  // The target is the console session's id, not the user's, and must be the one in the path.
  const revocation = { proofToken: await admin.prove('platform.security.revoke', operator.consoleSessionId) };
  const path = `${P}/security/sessions/${operator.consoleSessionId}`;
  expect((await as(admin)('DELETE', path, revocation)).status).toBe(200);
  expect((await as(operator)('GET', `${P}/access`)).body.data.adminSessionActive).toBe(false);
  // Only the console is closed to the operator: the teaching session still answers.
  expect((await as(operator)('GET', '/api/me')).status).toBe(200);

  // Signing out ends the teaching session, and the console goes with it: the answer is 401, for
  // nobody signed in, not 403.
  await as(admin)('POST', '/api/logout');
  expect((await as(admin)('GET', `${P}/security`)).status).toBe(401);
});
