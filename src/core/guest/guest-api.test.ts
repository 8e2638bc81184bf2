/*
 * Exercises the guest answers directly, without a server: `read` calls `guestApiResponse` and
 * flattens the JSON body with the status and ETag. Guest preview is switched on before each test,
 * because the demo students can't be had without it. The checks cover the order in which answers
 * match, the refusal of other paths, the China date and the limits of the demo data.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { demoAttendanceHealth, demoClassStudents, demoLeavePlans, demoStudentRecord } from './demo-data.ts';
import { guestApiResponse } from './guest-api.ts';
import { demoQuerySuffix, setGuestPreview } from './guest-preview.ts';

beforeEach(() => setGuestPreview(true));
// The flag sits on `globalThis` and one test fakes the clock, so both are put back even when a
// test fails.
afterEach(() => {
  setGuestPreview(false);
  vi.useRealTimers();
});

async function read(path: string) {
  const response = guestApiResponse(path);
  const body = await response.json();
  return { status: response.status, etag: response.headers.get('ETag'), ...body };
}

test('the order of the answers decides', async () => {
  expect(await read('/api/kelvo/v1/calendar/events?from=1&to=2')).toMatchObject({ etag: '"1"', data: { events: [] } });
  const balances = await read('/api/kelvo/v1/daily-work/classes/any/growth-balances');
  // The path is also in the list of empty answers, but the earlier entry wins. The twelfth
  // student's beans are 5 + 11 = 16.
  expect([balances.etag, balances.data.length, balances.data[11]]).toMatchObject([null, 12, { bean_balance: 16 }]);
  expect(await read('/api/kelvo/v1/growth/classes/any/growth-rules')).toMatchObject({ etag: '"1"', data: [] });
  for (const path of ['/api/kelvo/v1/roster/classes', '/api/kelvo/v1/daily-work/classes/any/term-comments']) {
    expect(await read(path)).toMatchObject({
      status: 403,
      error: { code: 'GUEST_READ_UNAVAILABLE', message: '此内容登录后可查看' },
    });
  }
});

test('any class has the demo seats, any task its rows', async () => {
  const { data: plan } = await read('/api/kelvo/v1/roster/classes/other/seating-plan');
  expect(plan).toMatchObject({ classId: 'demo-class-001', plan: { layout: { width: 4, height: 3 } } });
  expect(plan.plan.layout.seats[11]).toMatchObject({ x: 3, y: 2, row: 3, column: 4 });
  const { data } = await read('/api/checkin/tasks/some-task/submissions');
  // Indexes 0 to 7 are submitted, so the first pending row is 8.
  expect([data.task.id, data.submissions.map((row: { status: string }) => row.status).indexOf('PENDING')]).toEqual([
    'some-task',
    8,
  ]);
});

test('today is the day of China', async () => {
  // 16:30 UTC is 00:30 on the next day in China.
  vi.useFakeTimers({ now: new Date('2026-03-01T16:30:00Z') });
  expect((await read('/api/kelvo/v1/personal/tasks')).data.items[0].dueOn).toBe('2026-03-02');
});

test('the demo class is read-only sample data and only for guests', () => {
  expect([demoClassStudents('ARCHIVED'), demoStudentRecord('nobody'), demoQuerySuffix('&')]).toEqual([
    [],
    null,
    '&demo=1',
  ]);
  expect(demoStudentRecord('demo-student-005')).toMatchObject({ dormitory: null, gradeSummary: { examCount: 1 } });
  expect(demoLeavePlans('demo-student-002', true)?.map((plan) => plan.status)).toEqual(['ACTIVE', 'CANCELED']);
  const health = demoAttendanceHealth('2026-07-01', '2026-07-05');
  // Both ends of the range count: five days, five scores.
  expect(health.map((day) => day.healthScore)).toEqual([25, 100, 100, 100, 92]);
  expect(demoAttendanceHealth('2026-07-02', '2026-07-01')).toEqual([]);
  setGuestPreview(false);
  expect(() => demoClassStudents()).toThrow('Local demo fixtures are unavailable');
  expect(demoQuerySuffix()).toBe('');
});
