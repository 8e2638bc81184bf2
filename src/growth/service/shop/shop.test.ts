/*
 * Drives the shop, the pets and the quiet time through the client functions against a running test
 * service. Before each test a new teacher, class and three students are built and kept in module
 * variables, which the helpers read. `give` books beans straight into the ledger and `sell` puts a
 * reward on offer, so a test usually calls both before it redeems. Several tests start competing
 * calls together and compare sorted outcomes, so that it does not matter which call wins.
 */
import { and, eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStudents } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  createPetProfile,
  listPetEntitlements,
  listPetProfiles,
  listPetRequests,
  reviewPetRequest,
  submitPetRequest,
} from '../../client/class-pets.ts';
import {
  applyRewardScheme,
  cancelRedemption,
  createClassReward,
  listClassRewards,
  listRedemptions,
  listRewardSchemes,
  redeemReward,
  saveRewardScheme,
} from '../../client/class-shop.ts';
import {
  listGrowthBalances,
  listGrowthTransactions,
  recordGrowthEvaluations,
  reverseGrowthEvaluation,
} from '../../client/growth-ledger.ts';
import { saveGrowthRule } from '../../client/growth-rules.ts';
import { completeHushGroveSession, startHushGroveSession } from '../../client/hush-grove-sessions.ts';
import type { NewClassReward } from '../../contract/class-shop.ts';
import { bookEntries } from '../ledger/book-entries.ts';
import { growthLedger, redemptions } from '../tables.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentIds: string[];
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  classId = await buildClass(db, teacher.accountId, teacher);
  // The last test spreads its work with `index % 3`, so it relies on there being three students.
  studentIds = await buildStudents(db, teacher.accountId, classId, ['陈思远', '孙逸', '李希文']);
  signInAs(service, teacher);
});

/**
 * Moves beans only: the growth value stays at 0. It goes through the service's own function and
 * not the client, so no rule has to exist first.
 */
const give = (beanDelta: number, ids = studentIds) =>
  bookEntries(
    service.db,
    { user: { id: teacher.userId } },
    { classId, studentIds: ids, ruleName: '值日', dimensionKey: 'LABOR', growthValueDelta: 0, beanDelta },
  );

/**
 * Returns the id of the new reward, found by name in the list. The random name keeps rewards of
 * one test apart, and a name given in `change` replaces it in the lookup too.
 */
async function sell(change: Partial<NewClassReward> = {}): Promise<string> {
  const name = `奖品${Math.random()}`;
  const reward = { classId, name, description: null, beanCost: 10, stock: 5, reason: '开店', ...change };
  await createClassReward(reward);
  return (await listClassRewards(classId)).findLast((listed) => listed.name === reward.name)?.id as string;
}

const beansOf = async (studentId: string) =>
  (await listGrowthBalances(classId)).find((balance) => balance.studentId === studentId)?.beanBalance;

/**
 * Waits for every call, also after a refusal, and turns each into `done` or its error code. The
 * default sort puts capitals before small letters, so a code comes before `done`.
 */
const outcomes = async (tries: Promise<unknown>[]) =>
  (await Promise.allSettled(tries)).map((tried) => (tried.status === 'fulfilled' ? 'done' : tried.reason.code)).sort();

test('the last 星粒 and the last item are spent once', async () => {
  const [poor = '', rich = '', other = ''] = studentIds;
  await give(10, [poor]);
  await give(100, [rich, other]);
  const pencil = await sell();
  // The student has 10 beans and the price is 10, so whichever call comes second finds nothing
  // left.
  expect(await outcomes([redeemReward(classId, poor, pencil), redeemReward(classId, poor, pencil)])).toEqual([
    'INSUFFICIENT_BEANS',
    'done',
  ]);
  const trophy = await sell({ stock: 1 });
  // Both students have 100 beans, so here it is the stock of 1 that refuses one of them. The
  // expected code is the same as for missing beans.
  expect(await outcomes([rich, other].map((studentId) => redeemReward(classId, studentId, trophy)))).toEqual([
    'INSUFFICIENT_BEANS',
    'done',
  ]);
  expect(await beansOf(poor)).toBe(0);
  // The pencil went from 5 to 4 and the trophy from 1 to 0; the refused calls took nothing from
  // the stock.
  expect((await listClassRewards(classId)).map(({ stock }) => stock)).toEqual([4, 0]);
});

test('a redemption sent twice is paid once, and cancelled once', async () => {
  const [studentId = ''] = studentIds;
  await give(30);
  const rewardId = await sell();
  // Both calls carry the same key, so the second is answered as a success without a second charge:
  // 30 - 10 leaves 20, not 10.
  const buy = () => redeemReward(classId, studentId, rewardId, 'one-redemption');
  expect(await outcomes([buy(), buy()])).toEqual(['done', 'done']);
  expect(await beansOf(studentId)).toBe(20);

  const [bought] = await listRedemptions(classId);
  const cancel = (version = 1) => cancelRedemption(bought?.id ?? '', version, '买错了');
  // A wrong version is refused before anything changes, so the cancellations with version 1 below
  // can still succeed.
  await expect(cancel(2)).rejects.toMatchObject({ status: 409, code: 'VERSION_CONFLICT' });
  // Both send the right version, but only one finds the redemption still completed. The refund is
  // therefore made once: 20 + 10 is 30, and the stock is back at 5.
  expect(await outcomes([cancel(), cancel()])).toEqual(['RESOURCE_STATE_CONFLICT', 'done']);
  expect(await beansOf(studentId)).toBe(30);
  expect(await listRedemptions(classId)).toMatchObject([{ status: 'CANCELLED', version: 2 }]);
  expect(await listClassRewards(classId)).toMatchObject([{ stock: 5 }]);
});

test('a scheme brings the shop to another class, with its pet cards', async () => {
  const otherClass = await buildClass(service.db, teacher.accountId, teacher, { name: '初二5班' });
  await sell({ name: '改名卡', kind: 'PET_RENAME' });
  await sell({ name: '文具盒', description: '绿色' });
  const rewards = await listClassRewards(classId);
  // `kind` is not among the fields sent, although the comparison at the end covers every listed
  // field except the id.
  const items = rewards.map(({ stock: defaultStock, name, description, beanCost }) => ({
    ...{ name, description, beanCost, defaultStock },
  }));
  await saveRewardScheme({ classId, name: '第一学期', items, reason: '保存班级奖品配置方案' });
  const [scheme] = await listRewardSchemes(otherClass);
  expect(scheme).toMatchObject({ scope: 'PERSONAL', items });
  await applyRewardScheme(otherClass, scheme?.id ?? '', 1, '应用奖品方案：第一学期');
  // The rewards of the other class are new rows with ids of their own, so ids cannot be compared.
  const withoutId = rewards.map(({ id: _, ...reward }) => reward);
  expect(await listClassRewards(otherClass)).toMatchObject(withoutId);

  // From here on calls are made as a different teacher, to whom neither the class nor the scheme
  // belongs.
  signInAs(service, await buildTeacher(service.db));
  await expect(applyRewardScheme(otherClass, scheme?.id ?? '', 1, '应用')).rejects.toMatchObject({ status: 403 });
});

test('a pet changes with a card, once the teacher agrees', async () => {
  const [studentId = ''] = studentIds;
  await give(100);
  await createPetProfile(classId, studentId, 'fox', null);
  await expect(createPetProfile(classId, studentId, 'owl', null)).rejects.toThrow('已有宠物');
  await redeemReward(classId, studentId, await sell({ kind: 'PET_RENAME' }));
  const [card] = await listPetEntitlements(classId);
  expect(card).toMatchObject({ studentId, entitlementType: 'PET_RENAME', status: 'ISSUED' });

  const ask = (nickname: string | null, species: string | null = null) =>
    submitPetRequest(classId, studentId, card?.id ?? '', nickname, species);
  // A rename card does not accept a species, and the nickname of thirteen characters is too long.
  // Neither refusal uses up the card, as the next request shows.
  expect(await outcomes([ask(null, 'owl'), ask('十三个字十三个字十三个字啊')])).toEqual(Array(2).fill('INVALID_INPUT'));
  // A card can have one open request at a time, so one of two equal requests is refused.
  expect(await outcomes([ask('团子'), ask('团子')])).toEqual(['INVALID_INPUT', 'done']);
  // The status has to be checked because a rejected request stays in the list beside the new one.
  const pending = async () => (await listPetRequests(classId)).find(({ status }) => status === 'PENDING')?.id ?? '';
  // A rejection leaves the card usable: the next request is made with the same one.
  await reviewPetRequest(await pending(), 1, false, '换个好听的');
  await ask('小团子');
  const requestId = await pending();
  const review = () => reviewPetRequest(requestId, 1, true, '好名字');
  // Both reviews name version 1 and one succeeds. The pet then has version 2, which shows a single
  // change, and its species is untouched.
  expect(await outcomes([review(), review()])).toEqual(['RESOURCE_STATE_CONFLICT', 'done']);
  expect(await listPetProfiles(classId)).toMatchObject([{ speciesKey: 'fox', nickname: '小团子', version: 2 }]);

  const [bought] = await listRedemptions(classId);
  // Once the card is used the purchase can't be undone, so the balance stays at 100 - 10 = 90.
  await expect(cancelRedemption(bought?.id ?? '', 1, '不要了')).rejects.toThrow('宠物卡已经使用');
  expect(await beansOf(studentId)).toBe(90);
});

test('the card of a cancelled redemption ends with its request, also while somebody reviews it', async () => {
  const [studentId = ''] = studentIds;
  await give(100);
  await redeemReward(classId, studentId, await sell({ kind: 'PET_SPECIES_CHANGE' }));
  const [card] = await listPetEntitlements(classId);
  await submitPetRequest(classId, studentId, card?.id ?? '', null, 'owl');
  const [[request], [bought]] = [await listPetRequests(classId), await listRedemptions(classId)];
  // Either call may win, and both results are valid. What must not happen is a mixture, such as a
  // changed pet together with refunded beans.
  const ends = await outcomes([
    reviewPetRequest(request?.id ?? '', 1, true, '同意'),
    cancelRedemption(bought?.id ?? '', 1, '不要了'),
  ]);
  const states = [...(await listPetEntitlements(classId)), ...(await listPetRequests(classId))].map(
    ({ status }) => status,
  );
  // No pet was created in this test, so there is one exactly when the approval went through.
  const wasApproved = (await listPetProfiles(classId)).length === 1;
  // If the review wins, the card is used, the cancellation is refused and 90 beans remain. If the
  // cancellation wins, card and request are void, the review is refused and the balance returns to
  // 100.
  expect(ends).toEqual([wasApproved ? 'INVALID_INPUT' : 'RESOURCE_STATE_CONFLICT', 'done']);
  expect(states).toEqual(wasApproved ? ['USED', 'APPROVED'] : ['VOID', 'VOID']);
  expect(await beansOf(studentId)).toBe(wasApproved ? 90 : 100);
});

test('a quiet time pays its wood once', async () => {
  const session = await startHushGroveSession(classId, 29);
  expect(session).toMatchObject({ status: 'RUNNING', woodReward: 5 });
  const complete = () => completeHushGroveSession(session.id);
  // Unlike a second review, a second completion is no error: it gets the same answer. Version 2 in
  // both shows that the session changed once.
  const [one, other] = await Promise.all([complete(), complete()]);
  expect(one).toMatchObject({ status: 'COMPLETED', woodReward: 5, version: 2 });
  expect(other).toEqual(one);
});

test('after five hundred evaluations, reversals and redemptions at once every balance is the sum of its entries', async () => {
  const { id: growthRuleId } = await saveGrowthRule({
    ...{ classId, code: 'HELP', name: '帮助同学', growthValueDelta: 2, beanDelta: 3 },
    ...{ dimensionKey: 'MORAL', category: '德', reason: '新建规则' },
  });
  const rewardId = await sell({ beanCost: 7, stock: 60 });
  await give(50);
  // The work is held as functions, so nothing starts until all of it is started together below. Of
  // 500 calls, 100 redeem, 100 reverse and 300 evaluate the whole group.
  const work = Array.from({ length: 500 }, (_, index) => async () => {
    const studentId = studentIds[index % 3] as string;
    // There are 100 attempts on a stock of 60, so at least 40 are refused. As 5 and 3 share no
    // factor, the attempts still reach all three students.
    if (index % 5 === 0) return redeemReward(classId, studentId, rewardId);
    if (index % 5 === 1) {
      // Several calls may read the same entry before one of them reverses it; the others are then
      // refused.
      const [entry] = await listGrowthTransactions(classId, studentId);
      return reverseGrowthEvaluation(entry?.evaluationId ?? '', 1, '点错了');
    }
    return recordGrowthEvaluations({ classId, growthRuleId, studentIds, targetMode: 'GROUP' });
  });
  const results = await Promise.allSettled(work.map((run) => run()));
  const refusals = results.flatMap((result) => (result.status === 'rejected' ? [result.reason.status] : []));
  // Conflicts are expected under this load, but any other failure, such as a server error, would
  // add a second status and fail the test.
  expect(new Set(refusals)).toEqual(new Set([409]));

  const redeemed = (await service.db.select().from(redemptions).where(eq(redemptions.classId, classId))).length;
  expect((await listClassRewards(classId)).at(0)?.stock).toBe(60 - redeemed);
  for (const balance of await listGrowthBalances(classId)) {
    const { studentId, growthValueBalance, beanBalance } = balance;
    const isOwn = (table: typeof growthLedger | typeof redemptions) =>
      and(eq(table.classId, classId), eq(table.studentId, studentId));
    const entries = await service.db.select().from(growthLedger).where(isOwn(growthLedger));
    const paid = await service.db.select().from(redemptions).where(isOwn(redemptions));
    const sum = (numbers: number[]) => numbers.reduce((a, b) => a + b, 0);
    // Redemptions are not ledger entries, so their costs are taken off separately. A student with
    // the 50 beans given, ten evaluations of 3 and two purchases at 7 must have 50 + 30 - 14 = 66.
    // Nothing is cancelled here, so every redemption counts.
    expect([growthValueBalance, beanBalance]).toEqual([
      sum(entries.map(({ growthValueDelta }) => growthValueDelta)),
      sum(entries.map(({ beanDelta }) => beanDelta)) - sum(paid.map(({ beanCost }) => beanCost)),
    ]);
  }
}, 60_000);
