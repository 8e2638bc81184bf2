/*
 * Tests the ledger and its rules through the client functions, against a running test service with
 * a real database. Every test starts with a new teacher, a class of three students and a sign-in,
 * so nothing carries over in the shared variables. Balances and listings are read back through the
 * client as well, which covers the endpoints and the SQL together. The database is used directly
 * only where the client offers no way, such as changing an entry or deleting the class.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { classes } from '#roster/service/tables.ts';
import { buildClass, buildStudent, buildStudents } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  fetchGrowthEvaluationSummary,
  listGrowthBalances,
  listGrowthBalancesForPeriod,
  listGrowthTransactions,
  recordGrowthEvaluations,
  reverseGrowthEvaluation,
} from '../../client/growth-ledger.ts';
import { deleteGrowthRule, listGrowthRules, saveGrowthRule } from '../../client/growth-rules.ts';
import { type GrowthRuleDraft, templateRuleKey } from '../../contract/growth-rules.ts';
import { growthLedger } from '../tables.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentIds: string[];
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  classId = await buildClass(db, teacher.accountId, teacher);
  studentIds = await buildStudents(db, teacher.accountId, classId, ['陈思远', '孙逸', '李希文']);
  signInAs(service, teacher);
});

/**
 * The expected numbers below rest on these defaults: 2 growth value and 1 bean for each student.
 */
const rule = (change: Partial<GrowthRuleDraft> = {}): GrowthRuleDraft => ({
  classId,
  code: 'HELP',
  name: '帮助同学',
  growthValueDelta: 2,
  beanDelta: 1,
  dimensionKey: 'MORAL',
  category: '德',
  reason: '新建规则',
  ...change,
});

/**
 * Without a key each call counts as an evaluation of its own, even with the same rule and
 * students; tests of repeated sending pass one.
 */
const evaluate = (growthRuleId: string, ids: string[], more = {}, key?: string) =>
  recordGrowthEvaluations({ classId, growthRuleId, studentIds: ids, targetMode: 'INDIVIDUAL', ...more }, key);

/**
 * One pair of growth value and beans for each student, in the order of the listing.
 */
const balances = async () =>
  (await listGrowthBalances(classId)).map(({ growthValueBalance, beanBalance }) => [growthValueBalance, beanBalance]);

test('a class has one rule of a code, whose changes and end leave the ledger as it was', async () => {
  const { id } = await saveGrowthRule(rule({ growthValueDelta: -2, beanDelta: 0 }));
  // Case does not make another code: `help` meets `HELP`, and the message names the rule that has
  // it.
  await expect(saveGrowthRule(rule({ code: 'help' }))).rejects.toMatchObject({
    status: 400,
    message: expect.stringContaining('帮助同学'),
  });
  // Booked before the rule changes, so this entry has to keep the old name and -2 to the end of
  // the test.
  await evaluate(id, studentIds);
  const [first] = await listGrowthRules(classId);
  expect(first).toMatchObject({ tone: 'IMPROVE', version: 1, dimensionKey: 'MORAL' });

  const change = rule({ name: '乐于助人', growthValueDelta: 5, expectedVersion: 1 });
  await saveGrowthRule(change);
  // The first save used up version 1, so the same change sent again is out of date.
  await expect(saveGrowthRule(change)).rejects.toMatchObject({ status: 409 });
  // The version is out of date here too, yet the answer is about the code.
  await expect(saveGrowthRule({ ...change, code: 'OTHER' })).rejects.toThrow('规则代码不能修改');

  await deleteGrowthRule(id);
  expect(await listGrowthRules(classId)).toEqual([]);
  expect(await listGrowthRules(classId, true)).toMatchObject([{ id, name: '乐于助人', status: 'RETIRED' }]);
  await evaluate(id, studentIds); // tapped before the rule was deleted, sent later
  const entries = await listGrowthTransactions(classId, studentIds[0] as string);
  // Newest first: the late tap was booked with the rule as it stood when it was retired, the early
  // one as it was before the change.
  expect(entries.map(({ ruleName, growthValueDelta }) => [ruleName, growthValueDelta])).toEqual([
    ['乐于助人', 5],
    ['帮助同学', -2],
  ]);
});

test('who asks for the rule of a built-in tag gets the one there is, as it stands, else a new one', async () => {
  const key = templateRuleKey(classId, 'EVAL-MORAL-05');
  const ask = () => saveGrowthRule(rule({ code: 'EVAL-MORAL-05' }), key);
  // Sent together, so that both may find no rule yet; equal answers show that they ended with one.
  const [one, other] = await Promise.all([ask(), ask()]);
  expect(one).toEqual(other);
  // Sent without the key, this is an ordinary change by version.
  await saveGrowthRule(rule({ code: 'EVAL-MORAL-05', beanDelta: 9, expectedVersion: 1 }));
  // Asking again with the key answers with the existing rule and overwrites nothing: the name and
  // the 9 beans stay, as the next line shows.
  expect(await saveGrowthRule(rule({ code: 'eval-moral-05', name: '旧名称' }), key)).toEqual(one);
  expect(await listGrowthRules(classId)).toMatchObject([{ ...one, name: '帮助同学', beanDelta: 9 }]);
  await deleteGrowthRule(one.id);
  // A retired rule is not brought back: the new one has the draft's 1 bean, not the 9.
  const { id } = await ask();
  expect(await listGrowthRules(classId)).toMatchObject([{ id, beanDelta: 1 }]);
});

test('an evaluation counts once however often it is sent, for those who are in the class', async () => {
  const { db } = service;
  const { id } = await saveGrowthRule(rule());
  const otherClass = await buildClass(db, teacher.accountId, teacher, { name: '初二5班' });
  const stranger = await buildStudent(db, teacher.accountId, otherClass);
  // Both calls share one key and include a student of the other class.
  const send = () => evaluate(id, [...studentIds, stranger], { reason: null }, 'one-evaluation');
  const answers = await Promise.all([send(), send()]);
  // Three members at 2 and 1 make 6 and 3; the stranger is left out without an error, and both
  // calls get the same answer.
  expect(answers).toEqual(Array(2).fill({ count: 3, growthValueDelta: 6, beanDelta: 3 }));
  // Booked twice, this would be 4 and 2 for each.
  expect(await balances()).toEqual(Array(3).fill([2, 1]));
  const { students } = await getRosterOverview(classId, DEFAULT_COCKPIT_QUERY);
  expect(students).toMatchObject(Array(3).fill({ beanBalance: 1, recentUpdatedSource: 'GROWTH' }));
});

test('an entry is reversed once, and then counts nowhere', async () => {
  const [studentId = ''] = studentIds;
  const { id } = await saveGrowthRule(rule({ summaryTerm: '乐于助人' }));
  await evaluate(id, studentIds);
  // Gives the first student a second entry, the newest, which is the one reversed below.
  await evaluate(id, [studentId]);
  const [entry] = await listGrowthTransactions(classId, studentId);
  const reverse = () => reverseGrowthEvaluation(entry?.evaluationId ?? '', 1, '点错了人');
  const tries = await Promise.allSettled([reverse(), reverse()]);
  // Either call may win, hence the sorting.
  expect(tries.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  await expect(reverse()).rejects.toMatchObject({ status: 409, code: 'ALREADY_REVERSED' });

  const [reversal] = await listGrowthTransactions(classId, studentId);
  expect(reversal).toMatchObject({
    type: 'REVERSAL',
    reversalOfId: entry?.evaluationId,
    growthValueDelta: -2,
    beanDelta: -1,
    reason: '点错了人',
  });
  await expect(reverseGrowthEvaluation(reversal?.evaluationId ?? '', 1, '再撤一次')).rejects.toMatchObject({
    status: 409,
  });
  // For the first student 2 + 2 - 2 = 2 and 1 + 1 - 1 = 1, the same as for the others.
  expect(await balances()).toEqual(Array(3).fill([2, 1]));
  // Four evaluations were made and one was reversed, so the class has 3 and this student 1; the
  // reversal is not counted as a use.
  expect(await fetchGrowthEvaluationSummary(classId, studentId)).toMatchObject([
    { ruleId: id, summaryTerm: '乐于助人', studentCount: 1, classCount: 3 },
  ]);
});

test('an evaluation sent on a later day keeps its own', async () => {
  const { id } = await saveGrowthRule(rule());
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  const occurredAt = daysAgo(29);
  await evaluate(id, studentIds, { occurredAt });
  const [entry] = await listGrowthTransactions(classId, studentIds[0] as string);
  // The listing gives whole seconds, so the milliseconds are cut off before comparing.
  expect(Date.parse(entry?.occurredAt ?? '')).toBe(Math.floor(Date.parse(occurredAt) / 1000) * 1000);
  // One is too old and the other lies a day ahead, as a negative age is in the future.
  for (const refused of [daysAgo(31), daysAgo(-1)]) {
    await expect(evaluate(id, studentIds, { occurredAt: refused })).rejects.toMatchObject({ status: 400 });
  }
});

test('a period counts from midnight of the school, a week from Monday', async () => {
  const today = shanghaiToday();
  const monday = mondayOf(today);
  // The first second of this week, the last of last week, and the last of the week before that.
  const moments = [
    `${monday}T00:00:00`,
    `${addCalendarDays(monday, -1)}T23:59:59`,
    `${addCalendarDays(monday, -8)}T23:59:59`,
  ];
  const [studentId = ''] = studentIds;
  const entry = { batchId: classId, classId, studentId, ruleName: '帮助同学' };
  // The deltas are 1, 10 and 100, so each sum shows by its digits which moments it took in. The
  // fixed offset keeps them on Shanghai time wherever the test runs.
  await service.db.insert(growthLedger).values(
    moments.map((moment, index) => ({
      ...entry,
      growthValueDelta: 10 ** index,
      beanDelta: 0,
      occurredAt: new Date(`${moment}+08:00`),
    })),
  );
  const gained = async (period: Parameters<typeof listGrowthBalancesForPeriod>[1]) =>
    (await listGrowthBalancesForPeriod(classId, period))[0]?.growthValueBalance;
  // The 100 falls in neither week. The 1 lies at midnight on Monday and is therefore of today only
  // on a Monday.
  expect([await gained('THIS_WEEK'), await gained('LAST_WEEK'), await gained('TODAY')]).toEqual([
    1,
    10,
    today === monday ? 1 : 0,
  ]);
  const [balance, ...others] = await listGrowthBalances(classId);
  expect(balance).toMatchObject({ growthValueBalance: 111, lastOccurredAt: `${moments[0]}+08:00` });
  // Students without entries are still listed, with zero and no time.
  expect(others).toMatchObject(Array(2).fill({ growthValueBalance: 0, lastOccurredAt: null }));
});

test('an entry cannot be changed, and goes with its class', async () => {
  const { db } = service;
  const { id } = await saveGrowthRule(rule());
  await evaluate(id, studentIds);
  const [entry] = await listGrowthTransactions(classId, studentIds[0] as string);
  // Adds a row that refers to another, so that deleting the class has to cope with linked entries.
  await reverseGrowthEvaluation(entry?.evaluationId ?? '', 1, '点错了人');
  // Goes past the service, so it is the database itself that must refuse.
  await expect(db.update(growthLedger).set({ growthValueDelta: 100 })).rejects.toThrow();
  await db.delete(classes).where(eq(classes.id, classId));
  expect(await db.$count(growthLedger, eq(growthLedger.classId, classId))).toBe(0);
});
