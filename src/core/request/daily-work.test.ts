import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { dailyWorkWrite, fetchDailyWorkContext, numberOr, numberOrNull } from './daily-work.ts';

const toasts = vi.hoisted(() => ({ toastError: vi.fn() }));
vi.mock('#core/toasts.tsx', () => toasts);

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
  toasts.toastError.mockReset();
});
afterEach(() => vi.unstubAllGlobals());

const CONTEXT = '/api/kelvo/v1/daily-work/context';

test('a row of the context that lacks a name is left out, the others remain', async () => {
  const context = fetchDailyWorkContext();
  (await tab.request(CONTEXT)).succeed([
    { organization_id: 'a' },
    null,
    { organization_id: 'b', organization_name: '实验学校', can_manage_points: 1 },
  ]);
  const flags = { canManagePoints: true, canManageAttendance: false, canManageOrgRules: false };
  const capabilities = [{ organizationId: 'b', organizationName: '实验学校', ...flags }];
  expect(await context).toEqual({ kind: 'ready', capabilities });
});

test('a context that can’t be read says why instead of failing', async () => {
  const odd = fetchDailyWorkContext();
  (await tab.request(CONTEXT)).succeed({ organization_id: 'a' });
  expect(await odd).toEqual({ kind: 'unavailable', message: '日常工作服务返回格式无效' });

  const refused = fetchDailyWorkContext();
  (await tab.request(CONTEXT)).refuse(403, 'FORBIDDEN', '没有权限');
  expect(await refused).toEqual({ kind: 'unavailable', message: '没有权限', httpStatus: 403, code: 'FORBIDDEN' });
  expect(toasts.toastError).not.toHaveBeenCalled();

  const aborting = new AbortController();
  const aborted = fetchDailyWorkContext(aborting.signal);
  await tab.request(CONTEXT);
  aborting.abort();
  await expect(aborted).rejects.toMatchObject({ name: 'AbortError' });
});

test('two writes have two keys, a repeated one keeps its own', async () => {
  void dailyWorkWrite('POST', 'growth-rules', { a: 1 });
  void dailyWorkWrite('POST', 'growth-rules', { a: 1 });
  void dailyWorkWrite('POST', 'growth-rules', { a: 1 }, 'kept-key');
  const keys = tab.sent.map(({ headers }) => headers.get('Idempotency-Key'));
  expect(new Set(keys).size).toBe(3);
  expect(keys[2]).toBe('kept-key');
});

test.each([
  ['7', 7, 7],
  [null, 0, null],
  ['', 0, null],
  [true, 1, 1],
  [undefined, 5, null],
  ['seven', 5, null],
  [{}, 5, null],
  [[3], 5, null],
])('the number %j reads as %j, or %j where none is allowed', (value, withFallback, nullable) => {
  expect([numberOr(value, 5), numberOrNull(value)]).toEqual([withFallback, nullable]);
});
