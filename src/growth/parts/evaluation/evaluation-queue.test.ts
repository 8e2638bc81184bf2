import { and, eq } from 'drizzle-orm';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { setSelectedClassId, storeSelectedAccount } from '#core/request/request-context.ts';
import { usageEvents } from '#core/service/telemetry-tables.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { sendUsageEvents } from '#core/telemetry/usage-events.ts';
import { openTab } from '#core/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { listGrowthBalances, listGrowthTransactions } from '../../client/growth-ledger.ts';
import { deleteGrowthRule, listGrowthRules } from '../../client/growth-rules.ts';
import { mergeEvaluationRuleTemplates } from '../../model/evaluation-rows.ts';
import {
  discardGivenUp,
  EVALUATION_MAX_ATTEMPTS,
  type EvaluationQueueItem,
  enqueueEvaluation,
  flushEvaluationQueue,
  isGivenUp,
  queueOf,
  retryGivenUp,
  setEvaluationQueueOwner,
} from './evaluation-queue.ts';

vi.mock('#core/toasts.tsx', () => ({ toastError: vi.fn(), keepToast: vi.fn() }));

const service = runTestService();
let teacher: BuiltTeacher;
let schoolId: string;
let classId: string;
let owner: string;
let tab: ReturnType<typeof openTab>;

/** The class belongs to a school, while the page works in it or in the teacher's own account. */
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  schoolId = (await buildSchool(db, { admin: await buildTeacher(db), teachers: [teacher] })).accountId;
  classId = await buildClass(db, schoolId, teacher);
  tab = openTab('/workbench/growth/evaluate');
  storeSelectedAccount(schoolId);
  goOnline();
  owner = `teacher-${teacher.userId}`;
  setEvaluationQueueOwner(owner);
});
afterEach(() => vi.unstubAllGlobals());

const goOnline = () => signInAs(service, teacher);
const goOffline = () => vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
const answerAll = (status: number) =>
  vi.stubGlobal('fetch', async () => Response.json({ ok: false, error: { message: '不行' } }, { status }));

const enroll = (count: number) =>
  Promise.all(
    Array.from({ length: count }, (_, index) => buildStudent(service.db, schoolId, classId, { studentNo: `${index}` })),
  );
const [honesty, respect, rules, duty] = mergeEvaluationRuleTemplates([]);
const tap = (studentIds: string[], row = honesty) => row && enqueueEvaluation(classId, studentIds, row);
const waiting = () => queueOf(owner).read();

/** Each evaluation that arrived counts, under the page on which it was tapped. */
async function expectCounted(evaluations: number) {
  const { userId, result, route } = usageEvents;
  sendUsageEvents();
  await vi.waitFor(async () => {
    const counted = await service.db
      .select({ route })
      .from(usageEvents)
      .where(and(eq(userId, teacher.userId), eq(result, 'SUCCESS')));
    expect(counted).toEqual(Array(evaluations).fill({ route: '/growth/evaluate' }));
  });
}

const growthValues = async () => (await listGrowthBalances(classId)).map((balance) => balance.growthValueBalance);

test('three tags for a class of 55 go at once, a fourth is refused in words', async () => {
  const studentIds = await enroll(55);
  expect([honesty, respect, rules].map((row) => tap(studentIds, row))).toEqual([null, null, null]);
  expect(tap(studentIds, duty)).toMatch('最多 200 条');
  expect(waiting()).toHaveLength(165);
  await flushEvaluationQueue();
  expect(waiting()).toEqual([]);
  expect(tab.window.localStorage.length).toBe(0);
  expect(await growthValues()).toEqual(Array(55).fill(5));
  expect(await listGrowthRules(classId)).toHaveLength(3);
  await expectCounted(165);
}, 30_000);

test('what the browser cannot keep is not called done', async () => {
  vi.spyOn(tab.window.localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  expect(tap(['a'])).toMatch('浏览器存储空间');
  expect(waiting()).toEqual([]);
});

test('a lesson without network arrives whole, once, under its own day, page and account', async () => {
  const studentIds = await enroll(2);
  goOffline();
  for (let taps = 0; taps < EVALUATION_MAX_ATTEMPTS + 1; taps += 1) {
    tap(studentIds);
    await flushEvaluationQueue();
  }
  expect(waiting().map(({ attempts }) => attempts)).toEqual(Array(18).fill(0));

  // On the next day she opens the page in her own account.
  const lesson = new Date(Date.now() - 86_400_000).toISOString();
  queueOf(owner).change((items) => items.map((item) => ({ ...item, queuedAt: lesson })));
  storeSelectedAccount(teacher.accountId);
  setSelectedClassId(null);
  tab.location.pathname = '/workbench/';
  goOnline();
  const copy = waiting();
  await flushEvaluationQueue();
  expect(waiting()).toEqual([]);
  queueOf(owner).change(() => copy.map((item) => ({ ...item }))); // as another tab would send them too
  await flushEvaluationQueue();

  await expectCounted(18);

  storeSelectedAccount(schoolId);
  expect(await growthValues()).toEqual([18, 18]);
  const [entry] = await listGrowthTransactions(classId, studentIds[0] as string);
  expect(entry?.occurredAt.slice(0, 10)).toBe(new Date(Date.parse(lesson) + 8 * 3_600_000).toISOString().slice(0, 10));
});

test('a line that died without a word holds up no later evaluation', async () => {
  const studentIds = await enroll(1);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    signal?.throwIfAborted();
    return new Promise((_answer, refuse) => signal?.addEventListener('abort', () => refuse(signal.reason)));
  });
  tap(studentIds);
  const pass = flushEvaluationQueue();
  await vi.advanceTimersByTimeAsync(30_000);
  await pass;
  expect(waiting().map(({ attempts }) => attempts)).toEqual([0]);

  vi.useRealTimers();
  goOnline();
  await flushEvaluationQueue();
  expect([waiting(), await growthValues()]).toEqual([[], [2]]);
});

test('an evaluation whose answer was lost in the evening counts once when it is sent again in the morning', async () => {
  const studentIds = await enroll(1);
  const online = globalThis.fetch;
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const answer = await online(...request);
    if (String(request[0]).includes('growth-evaluations')) throw new TypeError('Failed to fetch');
    return answer;
  });
  tap(studentIds);
  await flushEvaluationQueue();
  const evening = new Date(Date.now() - 86_400_000).toISOString();
  queueOf(owner).change((items) => items.map((item) => ({ ...item, queuedAt: evening })));
  goOnline();
  await flushEvaluationQueue();
  expect(waiting()).toEqual([]);
  expect(await growthValues()).toEqual([2]);
});

test.each([
  [401, 0],
  [429, 0],
  [503, 0],
  [400, 1],
  [403, 1],
  [500, 1],
])('an answer of %d counts as %d refusals', async (status, attempts) => {
  answerAll(status);
  tap(['a']);
  await flushEvaluationQueue();
  expect(waiting()).toMatchObject([{ attempts }]);
});

test('what was refused eight times waits until somebody decides', async () => {
  answerAll(400);
  tap(['a', 'b']);
  for (let pass = 0; pass < EVALUATION_MAX_ATTEMPTS + 1; pass += 1) await flushEvaluationQueue();
  expect(waiting().map(isGivenUp)).toEqual([true, true]);
  retryGivenUp();
  await flushEvaluationQueue();
  expect(waiting()).toMatchObject([{ attempts: 1 }, { attempts: 1 }]);
  discardGivenUp();
  expect(waiting()).toHaveLength(2);
});

test('an evaluation by a rule that was deleted meanwhile counts', async () => {
  const studentIds = await enroll(1);
  tap(studentIds);
  await flushEvaluationQueue();
  const [rule] = await listGrowthRules(classId);
  const [row] = mergeEvaluationRuleTemplates(rule ? [rule] : []);
  goOffline();
  tap(studentIds, row);
  tap(studentIds);
  await flushEvaluationQueue();
  goOnline();
  await deleteGrowthRule(rule?.id ?? '');
  await flushEvaluationQueue();
  expect(await growthValues()).toEqual([6]);
});

test('another teacher at the same browser sends nothing of the first', async () => {
  const studentIds = await enroll(3);
  tap(studentIds);
  const pass = flushEvaluationQueue();
  setEvaluationQueueOwner('somebody');
  await pass;
  expect(waiting()).toHaveLength(3);
  await flushEvaluationQueue();
  expect(waiting()).toHaveLength(3);
});

test('what is no item is left out', () => {
  const item = { id: 'x' } as EvaluationQueueItem;
  tab.window.localStorage.setItem(`kelvo.evaluation.queue.${owner}`, JSON.stringify([item, null, 'x', { id: 1 }]));
  expect(waiting()).toEqual([item]);
});
