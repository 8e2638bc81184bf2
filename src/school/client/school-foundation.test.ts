/*
 * Runs the foundation client against a stubbed fetch to check how it follows pages and what it
 * drops from malformed answers. A test may call answerWith again to replace the previous stub, and
 * the real fetch is restored after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchAllFoundationPages, fetchSchoolCatalog, listFoundationClasses } from './school-foundation.ts';

/**
 * Returns the live list of requested paths; it fills as requests are made, so read it after the
 * call under test.
 */
function answerWith(answer: (path: string) => unknown) {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (path: string) => {
    asked.push(path);
    return Response.json({ ok: true, ...(answer(path) as object) });
  });
  return asked;
}

afterEach(() => vi.unstubAllGlobals());

test('all pages are read, up to a hundred', async () => {
  const asked = answerWith((path) =>
    path.includes('cursor') ? { data: [2], meta: { nextCursor: '' } } : { data: [1], meta: { nextCursor: 'a&b=1' } },
  );
  expect(await fetchAllFoundationPages('/classes?limit=1')).toEqual([1, 2]);
  expect(asked[1]).toContain('&cursor=a%26b%3D1');

  answerWith(() => ({ data: {} }));
  await expect(fetchAllFoundationPages('/classes?limit=1')).rejects.toThrow('教学服务返回了无效列表');
  // Each answer names a next page, so only the page cap can end this loop.
  const endless = answerWith(() => ({ data: [1], meta: { nextCursor: 'more' } }));
  await expect(fetchAllFoundationPages('/classes?limit=1')).rejects.toThrow('分页过多');
  expect(endless).toHaveLength(100);
});

test('an odd entry hides no other', async () => {
  const term = { id: 't', name: '第一学期', academicYearId: 'y', sequence: '2', code: 7, status: 'ACTIVE' };
  answerWith(() => ({
    data: { terms: [term, { id: 'u', name: '没有学年' }], subjects: [{ id: 1 }, null], gradeLevels: 0 },
  }));
  expect(await fetchSchoolCatalog()).toEqual({
    academicYears: [],
    terms: [{ ...term, sequence: 2, code: '', startsOn: '', endsOn: '' }],
    subjects: [],
    gradeLevels: [],
  });
  const row = { id: 'c', name: '高一2班', academicYearId: 'y', gradeLevelId: 'g' };
  // The second row lacks a grade as text and is dropped, while the first one survives.
  answerWith(() => ({ data: [row, { ...row, gradeLevelId: null }] }));
  expect(await listFoundationClasses()).toEqual([{ ...row, code: null, status: '' }]);
});
