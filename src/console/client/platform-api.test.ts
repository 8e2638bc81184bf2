/*
 * Checks the platform client in a test tab that records what is sent and lets the test answer it.
 * The first table pins the path and query of reads, above all which empty or 'ALL' values are left
 * out. The second pins how the headers of a CSV export become a filename and a row count, or an
 * error.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import * as api from './platform-api.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab('/workbench/admin/users');
});
afterEach(() => void vi.unstubAllGlobals());

// The order of parameters counts, as addresses are compared as text. 'ALL' is kept as a search
// word but dropped as a plan, and entryDays 0 leaves /funnels without any query.
test.each<[string, () => Promise<unknown>, string]>([
  ['users', () => api.listPlatformUsers({ plan: 'ALL', query: '' }), '/users?limit=50&offset=0'],
  [
    'users found',
    () => api.listPlatformUsers({ segment: 'NEW', query: 'ALL', offset: 50 }),
    '/users?query=ALL&segment=NEW&limit=50&offset=50',
  ],
  ['a user', () => api.fetchPlatformUser('7/8'), '/users/7%2F8'],
  ['invitation links', () => api.listInvitationLinks({}), '/invitations/links?days=30&query=&limit=50&offset=0'],
  ['funnels', () => api.fetchFunnels({ entryDays: 0, plan: 'ALL' }), '/funnels'],
  [
    'stage users',
    () => api.listFunnelStageUsers({ funnelKey: 'a', stageKey: 'b', plan: 'FREE', entryDays: 7 }),
    '/funnels/users?entryDays=7&plan=FREE&funnelKey=a&stageKey=b&outcome=reached&limit=50&offset=0',
  ],
  ['errors', () => api.fetchErrorDetail({ message: 'a b', route: '', days: 7 }), '/errors/detail?message=a+b&days=7'],
  ['revenue', () => api.fetchRevenueDetail({ packageCode: 'x' }, 7), '/revenue/detail?days=7&packageCode=x'],
])('%s', async (_, call, expected) => {
  // The call is awaited only after it was answered; awaiting it here would wait forever. The
  // request has to go out at once, since tab.sent is read on the next line.
  const answer = call();
  const [sent] = tab.sent;
  sent?.succeed({ some: 'data' });
  expect(await answer).toEqual({ some: 'data' });
  expect(`${sent?.url.pathname}${sent?.url.search}`).toBe(`/api/kelvo/v1/platform${expected}`);
});

/**
 * The capitals and the charset show that the type is matched by its start and in any case.
 */
const csv = { 'Content-Type': 'Text/CSV; charset=utf-8', 'X-Exported-Rows': '0' };

// A string is the expected error message, an object the fields the export must have. The encoded
// filename falls back to the usual one because it contains percent signs.
test.each<[Record<string, string>, unknown]>([
  [csv, { filename: 'platform-users.csv', rowCount: 0 }],
  [{ ...csv, 'Content-Disposition': 'attachment; FileName="users-2027.csv"' }, { filename: 'users-2027.csv' }],
  [
    { ...csv, 'Content-Disposition': `attachment; filename="${encodeURI('用户')}.csv"` },
    { filename: 'platform-users.csv' },
  ],
  [{ ...csv, 'X-Exported-Rows': '1.5' }, '导出结果缺少记录数'],
  [{ ...csv, 'X-Exported-Rows': '-1' }, '导出结果缺少记录数'],
  [{ 'Content-Type': 'text/csv' }, '导出结果缺少记录数'],
  [{ ...csv, 'Content-Type': 'application/json' }, '导出服务返回了无法识别的文件格式'],
])('an export answered with %o', async (headers, expected) => {
  const exported = api.exportPlatformUsersCsv({ query: '李', columns: ['id', 'name'] });
  const [sent] = tab.sent;
  sent?.answer('x', { headers });
  if (typeof expected === 'string') await expect(exported).rejects.toThrow(expected);
  else expect(await exported).toMatchObject(expected as object);
  // Holds for refused exports too, as the request is the same whatever comes back.
  expect(sent?.url.search).toBe('?query=%E6%9D%8E&columns=id%2Cname');
});
