import { afterEach, expect, test, vi } from 'vitest';
import { getStudentProfile360 } from './student-profile.ts';

const term = { academicYear: '2026-2027', termName: '第一学期' };
afterEach(() => vi.unstubAllGlobals());

function answer(data: unknown) {
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => Response.json({ ok: true, data })),
  );
  return getStudentProfile360('s1', term);
}

test('an odd section counts as one that could not be read, the others stay', async () => {
  const profile = await answer({
    studentId: 's1',
    classGroupId: 'c1',
    allowedActions: ['PROFILE_360_VIEW'],
    attendance: { state: 'READY', data: { windowDays: 30, counts: [], leavePlans: null } },
    grades: { state: 1 },
    growth: { state: 'READY', data: { beanBalance: 3, dimensions: [] }, note: 'kept' },
    observations: { state: 'READY', data: [] },
    termComment: { state: 'EMPTY', data: null },
    keywords: { state: 'FORBIDDEN' },
  });
  const unavailable = { state: 'UNAVAILABLE', data: null };
  expect(profile).toMatchObject({
    classGroupId: 'c1',
    attendance: { state: 'READY', data: { windowDays: 30, counts: {}, leavePlans: [] } },
    grades: unavailable,
    growth: { data: { beanBalance: 3, recentTransactions: [], monthlyTrend: [] }, note: 'kept' },
    observations: unavailable,
    termComment: { state: 'EMPTY', data: null },
    keywords: { state: 'FORBIDDEN', data: null },
    honors: unavailable,
  });
});

test.each([{ studentId: 's2', allowedActions: [] }, { studentId: 's1' }, { studentId: 's1', allowedActions: {} }])(
  'the profile of nobody, or of another child, is refused: %j',
  async (data) => {
    await expect(answer(data)).rejects.toThrow('学生全景档案服务返回格式无效');
  },
);
