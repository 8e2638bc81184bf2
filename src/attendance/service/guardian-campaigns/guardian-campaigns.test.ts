/*
 * Runs guardian campaigns from opening to revoking against a test service, with one teacher,
 * class, student and parent shared by the whole run. The teacher's steps go through the client,
 * while the parent's claims are filed directly with the service function. Campaigns, claims and
 * links stay in the database from one test to the next, so the order of the tests matters: the
 * first expects no other open campaign, and the last but one expects the student to have no active
 * link.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { listGuardianLinks, revokeGuardianLink } from '#roster/client/guardians.ts';
import type { GuardianVisibleScope } from '#roster/contract/guardians.ts';
import { classes } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  createGuardianCampaign,
  fetchGuardianPolicy,
  listGuardianCampaigns,
  listGuardianClaims,
  listGuardianCoverage,
  reviewGuardianClaim,
  revokeGuardianCampaign,
} from '../../client/guardian-contact.ts';
import { fileClaim } from './claims.ts';
import { guardianCampaigns } from './tables.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let accountId: string;
let classId: string;
let studentId: string;
/** Any user will do: what matters is that it is always the same one. */
let parentId: number;

// The school gets a separate admin, so the signed-in homeroom teacher works with a teacher's
// rights. The parent is the user of a third teacher account, since a claim needs no more than a
// user id here.
beforeAll(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  ({ accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [homeroom] }));
  classId = await buildClass(db, accountId, homeroom);
  studentId = await buildStudent(db, accountId, classId);
  parentId = (await buildTeacher(db)).userId;
  signInAs(service, homeroom, accountId);
});

const open = (visibleScopes: GuardianVisibleScope[] = ['growth']) =>
  createGuardianCampaign({ groupId: classId, expiresInHours: 24, visibleScopes });
/**
 * Goes past the client because the signed-in user is the teacher. The hint can vary, as the same
 * parent may file several claims in a campaign under different names.
 */
const claim = (wayIn: string, studentNameHint = '陈思远') =>
  fileClaim(service.db, parentId, { wayIn, relation: '母亲', studentNameHint });
/**
 * A claim nobody has reviewed stands at version 1, so this works once for each claim and a second
 * call for the same one must fail.
 */
const approve = (id: string, student = studentId) =>
  reviewGuardianClaim(id, { expectedVersion: 1, decision: 'APPROVE', studentId: student, reason: '已核对' });

test('link, passcode and class code lead to the same campaign, and end with it', async () => {
  const { id, token = '', passcode = '', classCode = '' } = await open();
  expect(classCode).toMatch(/^\d{8}$/);
  const listed = await listGuardianCampaigns(classId);
  expect(listed).toMatchObject([{ id, status: 'ACTIVE', visibleScopes: ['growth'] }]);
  // The three ways in are handed out on opening; the list may not repeat them in any field, hence
  // the search through its whole text.
  for (const secret of [token, passcode, classCode]) expect(JSON.stringify(listed)).not.toContain(secret);

  // The passcode is sent in lower case with blanks around it and must still be recognised.
  const ways = [token, ` ${passcode.toLowerCase()} `, classCode];
  for (const [index, way] of ways.entries()) await claim(way, `孩子${index}`);
  // Repeats the first claim exactly, with the same parent, campaign and name. The three claims
  // before it differed in name and were accepted.
  await expect(claim(token, '孩子0')).rejects.toMatchObject({ code: 'DUPLICATE' });
  expect(await listGuardianClaims(classId)).toHaveLength(3);

  await revokeGuardianCampaign(id, 1, '结束本轮');
  // Revoking closes all three ways at once. The name is a new one, so the refusal can't come from
  // the check for duplicates.
  for (const way of ways) await expect(claim(way, '晚了')).rejects.toMatchObject({ code: 'INVITE_INVALID' });
  expect(await listGuardianCampaigns(classId)).toEqual([]);
  expect(await listGuardianCampaigns(classId, true)).toMatchObject([{ status: 'REVOKED' }]);
});

test('an expired campaign, and one of a class in the recycle bin, let nobody in', async () => {
  const { db } = service;
  const expired = await open();
  // Without a where clause this puts the expiry of every campaign so far at 1970. The status stays
  // ACTIVE, so the date alone has to keep the parent out.
  await db.update(guardianCampaigns).set({ expiresAt: new Date(0) });
  await expect(claim(expired.token ?? '')).rejects.toMatchObject({ code: 'INVITE_INVALID' });
  // A fresh campaign that has not expired, so that only the state of the class can explain the
  // next refusal.
  const { token = '' } = await open();
  const now = new Date();
  await db.update(classes).set({ status: 'RECYCLED', deletedAt: now, purgeAfter: now });
  await expect(claim(token)).rejects.toMatchObject({ code: 'INVITE_INVALID' });
  // The following tests open campaigns in this same class and would fail if it stayed in the
  // recycle bin.
  await db.update(classes).set({ status: 'ACTIVE', deletedAt: null, purgeAfter: null });
});

test('only the teacher’s word links a parent, with a student of this class, and once', async () => {
  const { token = '' } = await open();
  const [first, second, third] = [await claim(token, '甲'), await claim(token, '乙'), await claim(token, '丙')];
  // The student is listed with 0 while three claims wait: a claim by itself links nobody.
  expect(await listGuardianCoverage(classId)).toEqual([{ studentId, activeGuardianCount: 0 }]);
  const otherClass = await buildClass(service.db, accountId, homeroom, { name: '别班' });
  const stranger = await buildStudent(service.db, accountId, otherClass);
  // The student exists but belongs to another class. The refusal must leave the claim at version
  // 1, since it is approved with that version right after.
  await expect(approve(first.id, stranger)).rejects.toMatchObject({ code: 'RESOURCE_STATE_CONFLICT' });

  // Both approvals carry version 1 and run at the same time. Exactly one may win, and as either
  // can, the outcomes are sorted before they are compared.
  const settled = await Promise.allSettled([approve(first.id), approve(first.id)]);
  expect(settled.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const [link] = await listGuardianLinks(studentId);
  expect(link).toMatchObject({ relation: '母亲', visibleScopes: ['growth'], guardianUserId: parentId });
  await approve(second.id); // the same parent and student: the link that exists stays
  expect(await listGuardianCoverage(classId)).toEqual([{ studentId, activeGuardianCount: 1 }]);

  await reviewGuardianClaim(third.id, { expectedVersion: 1, decision: 'REJECT', studentId: null, reason: '不认识' });
  // Other claims of the class may still be pending, so only the reviewed ones are compared.
  const decided = (await listGuardianClaims(classId, '')).filter(({ status }) => status !== 'PENDING');
  expect(decided.map(({ studentNameHint, status }) => [studentNameHint, status])).toEqual([
    ['甲', 'APPROVED'],
    ['乙', 'APPROVED'],
    ['丙', 'REJECTED'],
  ]);
  // Also clears the way for the next test, whose first approval expects a new link at version 1.
  await revokeGuardianLink(link?.id ?? '', 1, '解除关系');
  expect(await listGuardianCoverage(classId)).toEqual([{ studentId, activeGuardianCount: 0 }]);
});

test('a parent who is linked already sees what was approved last', async () => {
  // Takes one round from opening to approval and returns each link as its version followed by its
  // scopes, so one comparison shows both whether the link was written again and what it holds.
  async function approved(...scopes: GuardianVisibleScope[]) {
    const { token = '' } = await open(scopes);
    await approve((await claim(token)).id);
    const links = await listGuardianLinks(studentId, false);
    return links.map(({ visibleScopes, version }) => [version, ...visibleScopes]);
  }
  expect(await approved('attendance')).toEqual([[1, 'attendance']]);
  expect(await approved('grades', 'attendance')).toEqual([[2, 'grades', 'attendance']]);
  // The same scopes in another order are no change: the version stays at 2 and the stored order
  // stands. Different scopes replace the old ones instead of being added, as 'growth' alone at
  // version 3 shows.
  expect(await approved('attendance', 'grades')).toEqual([[2, 'grades', 'attendance']]);
  expect(await approved('growth')).toEqual([[3, 'growth']]);
});

test('a campaign begins with the usual choices', async () => {
  expect(await fetchGuardianPolicy('guardian.invite.defaultExpiresInHours')).toBe(72);
  expect(await fetchGuardianPolicy('guardian.visibleScopes')).toEqual(['attendance', 'grades', 'growth']);
});
