import { expect, test } from 'vitest';
import type { BusinessAccount } from '#core/accounts.ts';
import type { SchoolRole } from '#core/session/school-context.ts';
import { toAccountOption, toRoleOptions } from './account-options.ts';
import { breadcrumbItems } from './breadcrumb-items.ts';
import { guestTarget } from './guest-target.ts';

test.each([
  ['/', '青禾实验学校', ['青禾实验学校 /', '工作台 /']],
  ['/class/attendance', '青禾实验学校', ['青禾实验学校 /', '班级 /class/roster', '考勤点名 /class/attendance']],
  ['/no/such/page', ' ', ['当前页面 /']],
])('%s lies at', (path, workspace, trail) => {
  expect(breadcrumbItems(path, workspace).map((item) => `${item.text} ${item.path}`)).toEqual(trail);
});

function school(...roles: string[]): BusinessAccount {
  return {
    id: 'account',
    kind: 'ORGANIZATION',
    name: '青禾实验学校',
    displayName: '林知夏',
    avatarUrl: null,
    timeZone: 'Asia/Shanghai',
    organization: { id: 'school', name: '青禾实验学校' },
    roles: roles.map((role, index) => ({
      id: `role-${index}`,
      role,
      organizationId: 'school',
      source: 'ROLE_BINDING',
      scopeType: 'ORGANIZATION',
      scopeId: 'school',
    })),
  };
}

test.each([
  [['TEACHER', 'HOMEROOM_TEACHER'], 'role-1', '班主任'],
  [['TEACHER', 'TEACHER', 'ORG_ADMIN'], null, '教师 · 组织管理员'],
  [['JANITOR'], 'gone', '组织成员'],
  [[], null, '组织成员'],
])('roles %j with %s in use read %s', (roles, selected, label) => {
  expect(toAccountOption(school(...roles), selected).roleLabel).toBe(label);
});

test('only roles that the account holds can be switched to, told apart where they are alike', () => {
  const account = school('TEACHER', 'ORG_ADMIN', 'HOMEROOM_TEACHER', 'HOMEROOM_TEACHER');
  const [teacher, admin, ...homeroom] = account.roles;
  const ofClasses = homeroom.map((role, index) => ({ ...role, className: `初二${index + 3}班` }));
  const context = {
    organization: { id: 'school', name: '青禾实验学校' },
    roleContexts: [admin, { ...admin, id: 'someone-else' }, teacher, ...ofClasses] as SchoolRole[],
    defaultRoleContextId: null,
  };
  expect(toRoleOptions(account, context).map((role) => role.label)).toEqual([
    '组织管理员',
    '教师',
    '班主任 · 初二3班',
    '班主任 · 初二4班',
  ]);
  expect(toRoleOptions({ ...account, kind: 'PERSONAL', organization: null }, context)).toEqual([]);
});

test.each([
  ['/class/roster', '?classId=demo-class-001', '', undefined],
  ['/', '', '', undefined],
  ['/class/roster/abc', '', '', '/class/roster'],
  ['/tools/timer', '?tab=x', '', '/tools/timer'],
  ['/tools/timer', '', '#laps', '/tools/timer'],
  ['/settings', '', '', '/'],
  ['/growth/behavior', '', '', '/growth/evaluate'],
  ['/no/such/page', '', '', '/'],
])('a guest at %s%s%s is led to %s', (pathname, search, hash, target) => {
  expect(guestTarget({ pathname, search, hash })).toBe(target);
});
