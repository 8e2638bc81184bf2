/*
 * Checks the invitation overview and the list of links through the client, against referrals
 * placed on chosen days. The overview is read once before there are any referrals and once after,
 * with the facts renewed in between. The expected numbers all follow from the seven `invite`
 * calls.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { inviteProfile, referrals } from '#core/service/referrals.ts';
import { sessions, users } from '#core/service/tables.ts';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchInvitationOverview, listInvitationLinks } from '../../client/platform-api.ts';
import { buildOperator } from '../testing.ts';
import { renewAllFacts } from './facts.ts';

const service = runTestService();
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);

test('an overview counts what happened in its window, and rates over nobody say nothing', async () => {
  const { db } = service;
  const operator = await buildOperator(db, 'viewer');
  signInAs(service, operator);
  // Asked for 30 days, while the later call asks for 7. The answers are kept by number of days, so
  // this empty one isn't returned again.
  const before = await fetchInvitationOverview(30);
  expect(before.summary).toMatchObject({ effectiveConversion: { value: null }, averageEffectivePerInviter: null });
  expect(before.trend).toHaveLength(30);

  const inviter = await buildTeacher(db, { displayName: '林晓' });
  const { code } = await inviteProfile(db, inviter.userId);
  // Puts every invited teacher on the same address, which makes the one cluster expected below.
  // The account is dated to the day of the claim.
  const invite = async (claimed: number, bound: number | null, by = inviter.userId) => {
    const { userId } = await buildTeacher(db);
    await db.update(sessions).set({ ip: '10.0.0.1' }).where(eq(sessions.userId, userId));
    await db
      .update(users)
      .set({ createdAt: daysAgo(claimed) })
      .where(eq(users.id, userId));
    const boundAt = bound === null ? null : daysAgo(bound);
    const row = { refereeUserId: userId, inviterUserId: by, rewardDays: 7, createdAt: daysAgo(claimed), boundAt };
    await db.insert(referrals).values(row);
    return userId;
  };
  await invite(1, 1);
  await invite(2, 0);
  const gone = await invite(3, null);
  // She stays among the claimed but leaves the registered. That leaves the operator, the inviter
  // and two invited: 2 of 4, or 50.
  await db.update(users).set({ status: 'DELETED' }).where(eq(users.id, gone));
  // Claimed before the window, bound within it: effective, but not claimed.
  await invite(20, 6);
  // Three were bound more than 30 days ago. Only this one invited somebody within her 30 days, so
  // 1 of 3 spread further.
  const early = await invite(33, 33);
  await invite(32, 32, early);
  await invite(34, 34);

  // The ranking takes only inviters found in `teacher_facts`, so this must come before the
  // overview is read.
  await renewAllFacts(db);

  const { summary, trend, ranking } = await fetchInvitationOverview(7);
  expect(summary).toMatchObject({
    claimed: 3,
    effective: 3,
    activeInviters: 1,
    averageEffectivePerInviter: 3,
    firstTeachingAction: { value: 0 },
    thirtyDaySecondSpread: { observing: 3 },
    possibleOrganizationClusters: 1,
    viralRegistrationContribution: { value: 50, denominator: 4 }, // with the operator and the inviter
  });
  // Of the three claimed within the window, the one never bound is missing: 2 of 3.
  expect(summary.effectiveConversion.value).toBeCloseTo(66.7, 1);
  expect(summary.thirtyDaySecondSpread.value).toBeCloseTo(33.3, 1);
  expect(trend.at(-1)).toMatchObject({ claimed: 0, effective: 1 });
  expect(ranking).toMatchObject([
    { userId: inviter.userId, rank: 1, code, claimed: 3, effective: 3, sharedIpInvitees: 3 },
  ]);

  // Everything, part of a name, the code in lower case and a phone must each lead to the same
  // single link.
  for (const query of ['', '林', code.toLowerCase(), inviter.phone]) {
    const { items, total } = await listInvitationLinks({ days: 7, query });
    expect(items, query).toMatchObject([
      { code, claimed: 3, effective: 3, accountLabel: expect.stringContaining('****') },
    ]);
    expect(total).toBe(1);
  }
});
