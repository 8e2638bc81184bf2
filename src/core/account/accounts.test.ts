/*
 * Tests how the account list is read: its order, and the answers that are refused as a whole.
 * `list` plays one answer of the service through a new tab. `personal` and `school` give valid
 * rows, which the cases then spoil or repeat.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { listBusinessAccounts } from './accounts.ts';

afterEach(() => vi.unstubAllGlobals());

const personal = {
  id: 'me',
  kind: 'PERSONAL',
  name: '周老师',
  displayName: '周老师',
  avatarUrl: null,
  timeZone: 'Asia/Shanghai',
  roles: [],
  organization: null,
};
/**
 * `name` stays 周老师 in every school, so only the organisation's name can explain their order.
 */
const school = (id: string, name: string) => ({
  ...personal,
  id,
  kind: 'ORGANIZATION',
  organization: { id: `org-${id}`, name },
});

async function list(accounts: unknown[], contractVersion = '1.0.0') {
  const tab = openTab();
  // Not awaited yet: the call must be under way before its request can be answered.
  const result = listBusinessAccounts();
  (await tab.request('/api/kelvo/v1/roster/accounts')).succeed({ contractVersion, accounts });
  return result;
}

test('the personal account comes first, schools follow by name, each as it was sent', async () => {
  const result = await list([school('3', '中山中学'), school('2', '北京小学'), { ...personal, extra: ' kept ' }]);
  expect(result).toMatchObject({ kind: 'ready', accounts: [{ id: 'me', extra: ' kept ' }, { id: '2' }, { id: '3' }] });
});

// In the last case the account ids differ, 2 and 3, but both rows belong to org-2, so it is the
// check on organisations that refuses them.
test.each([
  ['an organisation in a personal account', [{ ...personal, organization: {} }], '账号服务返回的数据格式无效'],
  ['a blank name', [personal, { ...school('2', '北京小学'), displayName: ' ' }], '账号服务返回的数据格式无效'],
  ['a role without scope', [{ ...personal, roles: [{ id: 'r', role: 'TEACHER' }] }], '账号服务返回的数据格式无效'],
  ['an account twice', [personal, personal], '账号服务返回了重复的账号'],
  ['a school twice', [school('2', 'A'), { ...school('2', 'B'), id: '3' }], '账号服务返回了重复的账号'],
])('%s refuses the whole list', async (_case, accounts, message) => {
  expect(await list(accounts)).toEqual({ kind: 'unavailable', message });
});

test('another contract is not read', async () => {
  expect(await list([personal], '2.0.0')).toEqual({ kind: 'unavailable', message: '暂时无法读取账号' });
});
