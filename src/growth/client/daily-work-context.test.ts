/*
 * Checks how the rows of the daily-work context are read, with a tab from `openTab` in place of
 * the service. Each test starts the fetch, waits for its request and answers it by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { fetchDailyWorkContext } from './daily-work-context.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => vi.unstubAllGlobals());

const CONTEXT = '/api/kelvo/v1/daily-work/context';

test('a row of the context that lacks a name is left out, the others remain', async () => {
  // Not awaited yet: the promise can't settle before the request below is answered.
  const context = fetchDailyWorkContext();
  (await tab.request(CONTEXT)).succeed([
    { organization_id: 'a' },
    null,
    { organization_id: 'b', organization_name: '实验学校', can_manage_points: 1 },
  ]);
  // The flag sent as 1 is read as true, the two that the row lacks as false.
  const flags = { canManagePoints: true, canManageAttendance: false, canManageOrgRules: false };
  expect(await context).toEqual([{ organizationId: 'b', organizationName: '实验学校', ...flags }]);
});

test('what is no context is refused in words', async () => {
  const context = fetchDailyWorkContext();
  // A single row without a list around it: here the whole answer is refused, not just a row left
  // out.
  (await tab.request(CONTEXT)).succeed({ organization_id: 'a' });
  await expect(context).rejects.toThrow('日常工作服务返回格式无效');
});
