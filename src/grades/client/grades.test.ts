/*
 * These tests put a fake `fetch` under the grades client and check two things: how loose or broken
 * answers are turned into data or errors, and what the requests carry. The access token is held by
 * the client between calls, so it is cleared after each test along with the fake.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createExam, getGradesContext, listExams, publishExam } from './exams.ts';
import { setGradeAccessToken, unlockGradeAccess } from './grade-access.ts';
import { stageScoreImportRows } from './score-import.ts';
import { getScoreDetail, listExamScores } from './scores.ts';

/** Answers each request by its turn; the last answer stays. */
function answer(...data: unknown[]) {
  // Answers are used up from the front until one is left: after `answer(a, b)` the first request
  // gets a, and the second and all later ones get b.
  const fetched = vi.fn(async (_path: string, _init: RequestInit) => {
    const [next] = data.length > 1 ? data.splice(0, 1) : data;
    return Response.json({ ok: true, data: next });
  });
  vi.stubGlobal('fetch', fetched);
  return fetched;
}

afterEach(() => {
  setGradeAccessToken();
  vi.unstubAllGlobals();
});

test('exams are read whatever odd rows stand among them', async () => {
  const row = { id: 'a', title: '期中考试', full_score: '120', occurred_on: '2026-11-10' };
  // The three rows stand for a good one, one with nothing but an id, which is left out, and one
  // whose odd values are mended: no full score becomes 0, the time is cut off the date, and a
  // count of `x` becomes 0.
  answer([row, { id: 'b' }, { ...row, full_score: null, occurred_on: '2026-11-10T12:00:00+08:00', score_count: 'x' }]);
  expect(await listExams()).toMatchObject([
    { title: '期中考试', fullScore: 120, occurredOn: '2026-11-10', scoreCount: 0, code: '', classGroupIds: [] },
    { fullScore: 0, occurredOn: '2026-11-10', scoreCount: 0 },
  ]);
  answer({});
  await expect(listExams()).rejects.toThrow('考试数据格式无效');
});

test('the scores of an exam are read to their last page', async () => {
  const row = { id: null, student_id: 's', full_name: '陈思远', raw_score: '' };
  // With the row of id 7 the first page has 500 rows, as many as the limit. A full page may not be
  // the last, so a second request follows at offset 500; its single row ends the reading.
  const page = Array.from({ length: 499 }, () => row);
  const fetched = answer([...page, { ...row, id: 7 }], [row]);
  expect(await listExamScores('e/1')).toHaveLength(500);
  expect(fetched.mock.calls.map(([path]) => path)).toEqual([
    '/api/kelvo/v1/grades/exams/e%2F1/scores?limit=500&offset=0',
    '/api/kelvo/v1/grades/exams/e%2F1/scores?limit=500&offset=500',
  ]);
  // The first page is good and full, the second is not a list. The call must fail as a whole and
  // not return the scores it already has.
  answer([...page, row], {});
  await expect(listExamScores('e')).rejects.toThrow('成绩数据格式无效');
});

test('an answer of the wrong form fails the call in words', async () => {
  answer({ id: 'a', status: 'ARCHIVED' });
  await expect(publishExam('a')).rejects.toThrow('成绩发布状态返回无效，请刷新后确认');
  // An id is enough for the details of a score: the other fields get defaults. With null there is
  // nothing to fill in, and the call fails.
  answer({ id: 's' });
  expect(await getScoreDetail('s')).toMatchObject({ status: 'PRESENT', version: 1, rawScore: null, items: [] });
  answer(null);
  await expect(getScoreDetail('s')).rejects.toThrow('成绩详情数据无效');
});

test('an exam is made with its one item, and every request carries the token that is held', async () => {
  // One answer serves all the calls below: `createExam` needs its id and `unlockGradeAccess` its
  // token. `getGradesContext` finds neither of use and rejects, but its request has been sent and
  // counts among the four tokens.
  const fetched = answer({ id: 'e', token: 't' });
  const tokens = () => fetched.mock.calls.map(([, init]) => new Headers(init.headers).get('X-Kelvo-Grade-Access'));
  setGradeAccessToken(' secret ');
  const texts = {
    code: 'E1',
    title: '月考',
    academicYear: '2026-2027',
    termName: '第一学期',
    occurredOn: '2026-10-10',
  };
  await createExam({ ...texts, subjectCode: 'MATH', subjectName: '数学', fullScore: 150 });
  expect(JSON.parse(String(fetched.mock.calls[0]?.[1].body)).items).toEqual([
    { code: 'TOTAL', sequence: 1, itemType: 'OTHER', fullScore: 150 },
  ]);
  await expect(getGradesContext()).rejects.toThrow('成绩服务返回格式无效');
  await unlockGradeAccess();
  await stageScoreImportRows('b', []);
  expect(tokens()).toEqual(['secret', 'secret', 'secret', 'secret']);
  // A token of blanks is trimmed to nothing and clears the one held, so the header is missing
  // altogether and not sent empty. The call after it rejects, as the answer is no list, but its
  // request is what counts here.
  setGradeAccessToken('  ');
  await expect(listExams()).rejects.toThrow();
  expect(tokens().at(-1)).toBeNull();
});
