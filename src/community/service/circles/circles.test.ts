/*
 * Tests circles against a running service and its database, mostly through the same client
 * functions the pages use. Those calls go out as whoever was signed in last with `as`, so the
 * order of sign-ins matters within a test. Where several people must act at once, requests carry
 * their own cookies instead. Rows that the client functions cannot make, such as schools and
 * confirmed addresses, are inserted directly.
 */
import { eq } from 'drizzle-orm';
import { expect, test, vi } from 'vitest';
import { loginIdentities, organizationMembers, organizations } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher, lastMessage, openBrowser, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  applyToCircle,
  createCircle,
  decideCircleApplication,
  getCircle,
  inviteToCircle,
  removeCircleMember,
  searchCircles,
  setCircleMemberRole,
} from '../../client/circle-api.ts';
import { buildCircle, publicIdOf } from '../testing.ts';
import { leaveCircles } from './leave-circles.ts';

vi.mock('#core/request/report-api-error.ts', () => ({ reportApiError: () => {} }));

const service = runTestService();
/**
 * A region with no level set, used both for requests and for the expected search result.
 */
const nowhere = { province: null, city: null, district: null };
const teacher = (displayName?: string) => buildTeacher(service.db, { displayName });
/**
 * Changes the person for all later client calls until the next sign-in, not just for one call.
 */
const as = (who: BuiltTeacher) => signInAs(service, who);
/**
 * Leaves `who` signed in, which is why tests sign the owner in again after calling it. The result
 * joins both values, as in `ACTIVE ADMIN` or `LEFT none`.
 */
const statusIn = async (circleId: string, who: BuiltTeacher) => {
  as(who);
  const { myRole, myMembershipStatus } = await getCircle(circleId);
  return `${myMembershipStatus} ${myRole}`;
};

test('20 who found the same circle at once make one; nobody founds a second; the same name elsewhere is another', async () => {
  // Twenty different teachers, so that the limit of one circle per teacher cannot be what refuses
  // them.
  const founders = await Promise.all(Array.from({ length: 20 }, () => teacher()));
  const suzhou = { name: '第一中学', province: '江苏省', city: '苏州市', district: null };
  // Uses a plain fetch with the founder's cookie, since the client functions share one signed-in
  // person. Yields the error message, or `founded` if there is none.
  const found = (founder: BuiltTeacher, circle = suzhou) =>
    fetch(new URL('/api/kelvo/v2/org/circles', service.origin), {
      method: 'POST',
      headers: { cookie: founder.cookie, 'content-type': 'application/json' },
      body: JSON.stringify(circle),
    }).then(async (answer) => (await answer.json()).error?.message ?? 'founded');
  const answers = await Promise.all(founders.map((founder) => found(founder)));
  expect(answers.filter((answer) => answer === 'founded')).toHaveLength(1);
  // The set has just two values, so all 19 refused founders were told that the school has a
  // circle.
  expect(new Set(answers)).toEqual(new Set(['founded', '该学校已有团队，是否加入？']));

  const first = founders[answers.indexOf('founded')] as BuiltTeacher;
  // A new name rules out a clash over the school; what refuses her is the circle she already has.
  expect(await found(first, { ...suzhou, name: '另一个圈' })).toBe('每人限创建一个团队');
  // Takes a founder who was refused: index 1 if the winner was 0, otherwise index 0.
  const other = founders[answers.indexOf('founded') === 0 ? 1 : 0] as BuiltTeacher;
  expect(await found(other, { ...suzhou, city: '无锡市' })).toBe('founded');

  as(first);
  const { results } = await searchCircles({ keyword: '第一中学', city: '无锡市' });
  expect(results.map(({ city, hasOrg }) => [city, hasOrg])).toEqual([['无锡市', true]]);
});

test('a search begins with just this name, and leaves out none of it; schools without a circle are found, too', async () => {
  // More than the 50 rows a search is normally cut to, in different cities so that they are
  // separate circles.
  const rows = Array.from({ length: 55 }, (_, index) => ({ name: '光明小学', city: `城市${index}` }));
  // One contains the keyword and the other begins with it, so both rank behind the exact matches.
  // Of 57 hits, the 55 exact ones are returned and `hasMore` is true.
  const more = [{ name: '北京光明小学' }, { name: '光明小学分校' }];
  await service.db.insert(organizations).values([...more, ...rows].map((row) => ({ ...row, kind: 'CIRCLE' as const })));
  // The keyword below occurs only in `schoolName`, which shows that it takes precedence over
  // `name`.
  await service.db.insert(organizations).values({ kind: 'SCHOOL', name: '朝阳实验', schoolName: '朝阳光明学校' });
  as(await teacher());
  const found = await searchCircles({ keyword: '光明小学' });
  expect(found.results).toHaveLength(55);
  expect(found.results.every(({ name }) => name === '光明小学')).toBe(true);
  expect(found.hasMore).toBe(true);
  expect(await searchCircles({ keyword: '光明小学分' })).toMatchObject({ results: [{}], hasMore: false });
  expect(await searchCircles({ keyword: '朝阳光明' })).toEqual({
    results: [{ id: null, name: '朝阳光明学校', ...nowhere, memberCount: null, hasOrg: false }],
    hasMore: false,
  });
});

test('who applies waits for a manager; of two who decide the second is told; a removed manager returns as a teacher', async () => {
  const [applicant, manager] = [await teacher('王小明'), await teacher()];
  const { circleId, owner } = await buildCircle(service.db, { managers: [manager] });
  const userId = await publicIdOf(service.db, applicant);

  as(applicant);
  await applyToCircle(circleId);
  // Applying twice is allowed and leaves a single application, as the manager's list shows below.
  await applyToCircle(circleId);
  // The applicant sees her own status, but the list of applications stays empty for her.
  expect(await getCircle(circleId)).toMatchObject({ myMembershipStatus: 'APPLIED', applications: [] });
  await expect(decideCircleApplication(circleId, userId, true)).rejects.toMatchObject({ status: 403 });

  as(manager);
  const { applications } = await getCircle(circleId);
  expect(applications).toMatchObject([{ userId, displayName: '*小明', nameTail: '明' }]);
  await decideCircleApplication(circleId, userId, true);
  as(owner);
  // The application is already decided, so even the contrary decision gets a conflict instead of
  // overturning the first.
  await expect(decideCircleApplication(circleId, userId, false)).rejects.toMatchObject({ status: 409 });

  // Raised to manager so that the return further down can show that the old role is not restored.
  await setCircleMemberRole(circleId, userId, 'organization_admin');
  expect(await statusIn(circleId, applicant)).toBe('ACTIVE ADMIN');
  as(owner);
  await removeCircleMember(circleId, userId);
  // Removing someone who has already left succeeds without effect.
  await removeCircleMember(circleId, userId);
  expect(await statusIn(circleId, applicant)).toBe('LEFT none');
  await applyToCircle(circleId);
  as(owner);
  await decideCircleApplication(circleId, userId, true);
  expect(await statusIn(circleId, applicant)).toBe('ACTIVE TEACHER');

  as(manager);
  const ownerId = await publicIdOf(service.db, owner);
  // A manager may not remove the circle's owner.
  await expect(removeCircleMember(circleId, ownerId)).rejects.toMatchObject({ status: 409 });
});

test('who was invited to a confirmed address is in at once, in the role named, and only once', async () => {
  const invited = await teacher();
  const email = `invited-${invited.userId}@example.com`;
  await service.db.insert(loginIdentities).values({ userId: invited.userId, kind: 'EMAIL', subject: email });
  const { circleId, owner } = await buildCircle(service.db);
  as(owner);
  // Blanks and capitals in the address must not matter: the account holds it in lower case.
  await inviteToCircle(circleId, ` ${email.toUpperCase()} `, 'organization_admin');
  await inviteToCircle(circleId, email, 'organization_admin');
  expect(await lastMessage(service.db, email)).toContain(`/workbench/community/circle/${circleId}`);

  as(invited);
  await applyToCircle(circleId);
  // Applying with an invitation skips the approval and gives the invited role.
  expect(await statusIn(circleId, invited)).toBe('ACTIVE ADMIN');
  as(owner);
  await removeCircleMember(circleId, await publicIdOf(service.db, invited));
  as(invited);
  await applyToCircle(circleId);
  // The invitation is used up: after a removal, the same address has to wait for approval like
  // others.
  expect(await statusIn(circleId, invited)).toBe('APPLIED none');

  as(owner);
  // Two invitations went out above and 18 follow here, so 20 succeed and the next is refused with
  // 429.
  for (let sent = 2; sent < 20; sent += 1)
    await inviteToCircle(circleId, `a${sent}@example.com`, 'organization_teacher');
  await expect(inviteToCircle(circleId, 'b@example.com', 'organization_teacher')).rejects.toMatchObject({
    status: 429,
  });
});

test('a removed manager does not come back by an invitation of her own', async () => {
  const manager = await teacher();
  const email = `manager-${manager.userId}@example.com`;
  await service.db.insert(loginIdentities).values({ userId: manager.userId, kind: 'EMAIL', subject: email });
  const { circleId, owner } = await buildCircle(service.db, { managers: [manager] });
  const spare = `spare-${manager.userId}@example.com`;
  as(manager);
  // She invites an address that is not yet hers, as manager, while she still may.
  await inviteToCircle(circleId, spare, 'organization_admin');
  as(owner);
  await removeCircleMember(circleId, await publicIdOf(service.db, manager));
  // Her account now has the invited address, so the invitation would fit her if it still counted.
  await service.db.update(loginIdentities).set({ subject: spare }).where(eq(loginIdentities.subject, email));
  as(manager);
  await applyToCircle(circleId);
  expect(await statusIn(circleId, manager)).toBe('APPLIED none');
});

test('the only manager stays as long as there are members; a circle without members is closed', async () => {
  const member = await teacher();
  const { circleId, owner } = await buildCircle(service.db, { members: [member] });
  const leave = ({ userId }: BuiltTeacher) => leaveCircles(service.db, { userId, purgeAfter: new Date() });
  // The owner is the only manager and a member remains, so leaving is refused.
  await expect(leave(owner)).rejects.toMatchObject({ code: 'LAST_ADMIN' });
  await leave(member);
  // The test itself marks the membership as left, so that the owner is the last one in the circle.
  await service.db
    .update(organizationMembers)
    .set({ status: 'LEFT' })
    .where(eq(organizationMembers.userId, member.userId));
  await leave(owner);
  as(member);
  await expect(getCircle(circleId)).rejects.toMatchObject({ status: 404 });
  // Without its blanks this name has a single character, which is refused.
  await expect(createCircle({ name: ' 圈 ', ...nowhere })).rejects.toMatchObject({ status: 400 });
});

test('a circle whose founder has gone keeps a manager, also when the last two remove each other at once', async () => {
  const managers = [await teacher(), await teacher()] as const;
  const { circleId, owner } = await buildCircle(service.db, { managers: [...managers] });
  // Allowed here, because two other managers remain.
  await leaveCircles(service.db, { userId: owner.userId, purgeAfter: new Date() });
  await service.db
    .update(organizationMembers)
    .set({ status: 'LEFT' })
    .where(eq(organizationMembers.userId, owner.userId));
  // Sends the request with the cookie of `by` and returns only the status, so that two removals
  // can run side by side.
  const remove = async (by: BuiltTeacher, whom: BuiltTeacher) => {
    const path = `/api/kelvo/v2/org/circles/${circleId}/members/${await publicIdOf(service.db, whom)}`;
    return openBrowser(service.origin, by.cookie)('DELETE', path).then(({ status }) => status);
  };
  const [one, other] = managers;
  vi.unstubAllGlobals(); // each sends her own cookie
  const removed = await Promise.all([remove(one, other), remove(other, one)]);
  // If both succeeded, the circle would have no manager left.
  expect(removed.filter((status) => status === 200)).toHaveLength(1);

  // The first status belongs to the removal by `one`: if it is 200, `one` is still in, otherwise
  // `other` is.
  const last = removed[0] === 200 ? one : other;
  as(last);
  const lastId = await publicIdOf(service.db, last);
  // The last manager can neither step down nor remove herself.
  await expect(setCircleMemberRole(circleId, lastId, 'organization_teacher')).rejects.toThrow('至少需要一位管理员');
  await expect(removeCircleMember(circleId, lastId)).rejects.toThrow('至少需要一位管理员');
  expect(await statusIn(circleId, last)).toBe('ACTIVE ADMIN');
});
