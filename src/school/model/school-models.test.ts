/*
 * Checks four small parts of the school model with hand-made data: the console's navigation, the
 * unit tree, the member search and the texts for a role. The tests share nothing, so each can be
 * read alone.
 */
import { expect, test } from 'vitest';
import type { SchoolRole } from '#core/session/school-context.ts';
import type { DirectoryUnit } from '../contract/directory.ts';
import { membersMatching } from './members.ts';
import { roleScopeLabel, roleSourceLabel } from './role-texts.ts';
import { schoolAdminNavGroups, shownNavGroups } from './school-navigation.ts';
import { flattenUnitTree } from './unit-tree.ts';

test('the console shows a member what is hers to see, and a manager everything', () => {
  const shown = (canManage: boolean) => shownNavGroups(canManage).map(({ label, items }) => `${label} ${items.length}`);
  // Both counts go through the default registry lookup, so a route id that it doesn't find would
  // lower a number or remove a group.
  expect(shown(true)).toEqual(['学校 1', '通讯录 5', '校务结构 2', '权限管理 2', '管理 4']);
  expect(shown(false)).toEqual(['学校 1', '通讯录 2', '校务结构 1']);
  // With a lookup that finds nothing, even a manager's groups end up empty and are dropped.
  expect(shownNavGroups(true, schoolAdminNavGroups, () => undefined)).toEqual([]);
});

test('departments stand in the order of their tree, whatever their parents say', () => {
  // The name equals the id, so equal sort orders are settled by the very text that the expectation
  // shows.
  const unit = (id: string, parentUnitId: string | null = null, sortOrder = 0): DirectoryUnit => ({
    ...{ id, parentUnitId, sortOrder },
    name: id,
  });
  const units = [
    unit('乙', '甲'), // with its own parent it forms a circle
    unit('甲', '乙'),
    unit('语文组', '教务处', 1),
    unit('教务处', null, 1),
    unit('数学组', '教务处', 1),
    unit('德育处', 'gone', 1),
    unit('校长室'),
  ];
  // 校长室 leads with sort order 0. 德育处 has an absent parent and so counts as a root; it ties with
  // 教务处 at 1 and goes first by Chinese collation. The circle is never reached from a root and
  // follows in input order at depth 0.
  expect(flattenUnitTree(units).map(({ unit: { id }, depth }) => `${depth} ${id}`)).toEqual([
    ...['0 校长室', '0 德育处', '0 教务处', '1 数学组', '1 语文组', '0 乙', '0 甲'],
  ]);
});

test('members are found by name or id, in any case', () => {
  const member = (userId: string, fullName: string) => ({ userId, fullName, roleCodes: [], status: 'ACTIVE' });
  const members = [member('AB12', 'Lin'), member('cd34', '周明远')];
  const found = (search: string) => membersMatching(members, search).map(({ userId }) => userId);
  // A blank search keeps everybody, and 'ab' finds the id AB12.
  expect([found('  '), found(' lin '), found('ab'), found('明远'), found('x')]).toEqual([
    ...[['AB12', 'cd34'], ['AB12'], ['AB12'], ['cd34'], []],
  ]);
});

test('a role says what it is for and where it comes from', () => {
  const role: SchoolRole = {
    id: 'r',
    role: 'TEACHER',
    organizationId: 'o',
    scopeType: 'CLASS',
    scopeId: 's',
    source: 'ROLE_BINDING',
  };
  // A unit's name wins over the class name; without any name the text falls back to the scope
  // type.
  expect(roleScopeLabel({ ...role, organizationUnitName: '教务处', className: '初二1班' })).toBe('教务处');
  expect(roleScopeLabel({ ...role, className: '初二1班', subjectName: '数学' })).toBe('初二1班 · 数学');
  expect(roleScopeLabel(role)).toBe('授权班级范围');
  expect(roleScopeLabel({ ...role, scopeType: 'ORGANIZATION' })).toBe('全组织范围');
  expect(
    (['TEACHING_ASSIGNMENT', 'ORGANIZATION_UNIT_AUTHORIZATION', 'ROLE_BINDING'] as const).map((source) =>
      roleSourceLabel({ source }),
    ),
  ).toEqual(['教学任务', '组织单元授权', '上级角色绑定']);
});
