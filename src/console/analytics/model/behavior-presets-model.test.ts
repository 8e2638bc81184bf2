/*
 * Checks the search over the event catalogue, the rates with their rounding, and the naming of
 * recorded routes. The route cases use the real route registry for the lookup, so they depend on
 * its labels too.
 */
import { expect, test } from 'vitest';
import { findRouteByPath } from '#core/registries/routes.ts';
import {
  formatUsageCount,
  reachRate,
  searchUsageEvents,
  usageEventNames,
  usageRouteLabel,
} from './behavior-presets-model.ts';

test('actions are found by name, label and description, in the order of the catalogue', () => {
  expect(searchUsageEvents('  ', 'all')).toEqual(usageEventNames);
  expect(searchUsageEvents('STUDENT_IMPORT', 'all')).toHaveLength(5);
  // Group and text must both match: the five import events belong to another group.
  expect(searchUsageEvents('STUDENT_IMPORT', '考勤评价')).toEqual([]);
  expect(searchUsageEvents('成绩', 'all')).toEqual(['grade_imported', 'grade_entered']);
});

test('a rate without a base is none', () => {
  expect([reachRate(5, 0), reachRate(null, 40)]).toEqual([null, null]);
  // 23 of 80 is 28.75, which is rounded to 28.8 only when it is formatted.
  expect([reachRate(1, 3), reachRate(23, 80)].map(formatUsageCount)).toEqual(['33.3', '28.8']);
  expect([formatUsageCount(null), formatUsageCount(12345.67)]).toEqual(['—', '12,345.7']);
});

test.each([
  ['/workbench/class/attendance?classId=1#top', '考勤点名'],
  ['/class/attendance', '考勤点名'],
  ['/class/roster/:id', '学生档案'],
  ['/workbench', '工作台'],
  ['/workbench/', '工作台'],
  ['/workbenches', '其他已记录页面'],
  ['/no/such/page', '其他已记录页面'],
  ['', '其他已记录页面'],
])('%s is the page %s', (route, label) => {
  expect(usageRouteLabel(route, findRouteByPath)).toBe(label);
});
