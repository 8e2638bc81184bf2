/*
 * Checks how answers of the achievements service are turned into books, set-ups and write results,
 * and what the requests look like. `answer` replaces the global `fetch` by a mock that wraps the
 * given data in the service's envelope, so the real client code runs down to the network call.
 * Each test bends one of the valid samples (`badge`, `book`, `exam`, `prior`, `setup`), then
 * compares the result or the exact complaint. The mock is also how the tests see the addresses,
 * bodies and headers sent.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  createExamHonourDraft,
  fetchAchievementBook,
  fetchExamHonourSetup,
  finalizeExamHonour,
  syncAchievements,
} from './achievements.ts';

// Without this the stubbed `fetch` of one test would still answer in the next.
afterEach(() => void vi.unstubAllGlobals());

const answer = (data: unknown) => {
  // The response is made anew for each call, because a body can be read only once and the last
  // test sends several requests through one stub.
  const fetch = vi.fn(async (..._: Parameters<typeof globalThis.fetch>) => Response.json({ ok: true, data }));
  vi.stubGlobal('fetch', fetch);
  return fetch;
};

const badge = {
  ...{ status: 'EARNED', iconIndex: 3, id: '1', family: 'attendance', familyLabel: '准时到校', tier: 'BRONZE' },
  ...{ name: '准时新星', description: '', condition: '', progress: 5, target: 5, unit: '天' },
  ...{ earnedAt: null, earnedCount: 1, unavailableReason: null },
};
const book = { scope: 'PERSONAL', subjectId: 's', subjectName: '陈思远', asOf: '', badges: [badge] };
const without = (record: Record<string, unknown>, field: string) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => name !== field));

// Where several fields are wrong, these rows fix which one is named. A missing `asOf` wins over
// the broken badge before it, since fields of the book itself go before those of its badges.
// Within a badge the order of the schema decides: `iconIndex` 2.5 is named before `name` 1, and
// `status` before `iconIndex`.
test.each([
  [null, '勋章服务返回格式无效'],
  [{ ...book, scope: 'SCHOOL' }, '勋章数据中的 scope 无效'],
  [without(book, 'scope'), '勋章数据缺少 scope'],
  [without(book, 'badges'), '勋章数据缺少 badges'],
  [{ ...without(book, 'asOf'), badges: [null] }, '勋章数据缺少 asOf'],
  [{ ...book, badges: [badge, 7] }, '勋章数据格式无效'],
  [{ ...book, badges: [without(badge, 'name')] }, '勋章数据缺少 name'],
  [{ ...book, badges: [without(badge, 'progress')] }, '勋章数据中的 progress 无效'],
  [{ ...book, badges: [{ ...badge, iconIndex: 2.5, name: 1 }] }, '勋章数据中的 iconIndex 无效'],
  [{ ...book, badges: [{ ...badge, iconIndex: -1 }] }, '勋章数据中的 iconIndex 无效'],
  [{ ...book, badges: [{ ...badge, status: 'LOST', iconIndex: -1 }] }, '勋章数据中的 status 无效'],
])('a book with a wrong field is refused by its name: %#', async (data, message) => {
  answer(data);
  // Given an Error, `toThrow` compares the whole message; a plain string would pass as a mere part
  // of it.
  await expect(fetchAchievementBook('c')).rejects.toThrow(new Error(message));
});

test('nulls, an unknown tier and an absent streak are read as they are', async () => {
  const odd = { ...badge, name: null, progress: null, iconIndex: null, tier: 'MYTHIC' };
  const fetch = answer({ ...book, badges: [{ ...odd, extra: 1 }] });
  // The key `extra` is gone, as the schema drops what it doesn't list, while the unknown tier
  // stays because `tier` is plain text.
  expect(await fetchAchievementBook('班 1', 's&2')).toEqual({ ...book, badges: [odd] });
  expect(fetch.mock.lastCall?.[0]).toBe('/api/kelvo/v1/daily-work/achievements?classId=%E7%8F%AD+1&studentId=s%262');
});

const exam = {
  ...{ id: 'e', title: '期中', occurredOn: null, fullScore: 100, subjectId: 'MATH', subjectName: '数学' },
  ...{ termId: 't', termName: '', cohortSize: 3 },
};
const prior = {
  ...{ status: 'FINALIZED', id: 'a', title: '期中荣誉', finalizedAt: null, cohortSize: 3 },
  ...{ comparisonAssessmentId: null, isCurrent: true },
};
const setup = {
  ...{ state: 'READY', classId: 'c', className: '初二3班', canManage: true },
  ...{ eligibleExams: [exam], priorAssessments: [prior] },
};

// Fields inside a list are named together with the list but without the index, as in
// `eligibleExams.title`.
test.each([
  [[], '考试荣誉配置服务返回格式无效'],
  [{ ...setup, state: 'OPEN' }, '考试荣誉配置状态无效'],
  [without(setup, 'eligibleExams'), '考试荣誉配置缺少必要数据'],
  [{ ...setup, eligibleExams: [null] }, '考试荣誉配置中的考试数据无效'],
  [{ ...setup, eligibleExams: [without(exam, 'title')] }, '勋章数据缺少 eligibleExams.title'],
  [{ ...setup, priorAssessments: [{ ...prior, status: 'DRAFT' }] }, '考试荣誉配置中的结算状态无效'],
  [{ ...setup, priorAssessments: [{ ...prior, isCurrent: 'yes' }] }, '勋章数据中的 priorAssessments.isCurrent 无效'],
])('so is a set-up: %#', async (data, message) => {
  answer(data);
  await expect(fetchExamHonourSetup('c')).rejects.toThrow(new Error(message));
});

test('what a set-up may leave out is null', async () => {
  answer(setup);
  expect(await fetchExamHonourSetup('c')).toMatchObject({
    ...{ academicYear: null, gradeLevel: null, cohortSize: null, unavailableReason: null },
  });
});

test('writes send what they must, a draft with its key, and read their state', async () => {
  // `finalizedAt` is filled in because a finalized honour must have one, though a prior assessment
  // may have null.
  const fetch = answer({ ...prior, finalizedAt: '2026-11-20' });
  // A function, as `lastCall` changes with each write.
  const sent = () => JSON.parse(String(fetch.mock.lastCall?.[1]?.body));
  await syncAchievements('c');
  expect(sent()).toEqual({ classId: 'c' });
  await syncAchievements('c', 's');
  expect(sent()).toEqual({ classId: 'c', studentId: 's' });
  expect(await finalizeExamHonour('a/b')).toMatchObject({ id: 'a', status: 'FINALIZED' });
  expect(fetch.mock.lastCall?.[0]).toContain('/assessments/a%2Fb/finalize');
  const draft = {
    ...{ classId: 'c', title: '期中', examIds: ['e'], passingRate: 0.6, excellentRate: 0.85 },
    ...{ comparisonAssessmentId: null, supersedesAssessmentId: null },
  };
  // The stub still answers FINALIZED, which a draft refuses. The request has gone out by then, so
  // its key can be checked below.
  await expect(createExamHonourDraft(draft, 'one-key')).rejects.toThrow('考试荣誉草稿状态无效');
  expect(new Headers(fetch.mock.lastCall?.[1]?.headers).get('Idempotency-Key')).toBe('one-key');
});
