/*
 * Pins how an account's roles are put into words and which of them may be switched to. A builder
 * makes a school account from bare role names; one test reads the label for the role in use, the
 * other crosses the account's roles with those of the school context.
 */
import { expect, test } from 'vitest';
import type { BusinessAccount } from '#core/account/accounts.ts';
import type { SchoolRole } from '#core/session/school-context.ts';
import { toAccountOption, toRoleOptions } from './account-options.ts';

/**
 * Ids follow the position, so the second role named becomes `role-1` and a case can select it by
 * that.
 */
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

// A role held twice is named once. A selected id that the account does not hold falls back to the
// list of all roles, where an unknown role gets the general label.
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
  // Admin stands before teacher here but after it in the account: the options follow the order of
  // the context. The id `someone-else` is not held and drops out.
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
  // The kind alone decides: this account still holds the roles, yet gets no options.
  expect(toRoleOptions({ ...account, kind: 'PERSONAL', organization: null }, context)).toEqual([]);
});
