/*
 * Checks the breadcrumb trail and the guest redirects as tables of addresses with their expected
 * results.
 */
import { expect, test } from 'vitest';
import { breadcrumbItems } from './breadcrumb-items.ts';
import { guestTarget } from './guest-target.ts';

// In the last row the name is only a space and no route matches, so one fallback crumb remains,
// and being first it links to '/'.
test.each([
  ['/', '青禾实验学校', ['青禾实验学校 /', '工作台 /']],
  ['/class/attendance', '青禾实验学校', ['青禾实验学校 /', '班级 /class/roster', '考勤点名 /class/attendance']],
  ['/no/such/page', ' ', ['当前页面 /']],
])('%s lies at', (path, workspace, trail) => {
  expect(breadcrumbItems(path, workspace).map((item) => `${item.text} ${item.path}`)).toEqual(trail);
});

// Undefined means the guest stays. '/class/roster/abc' leads to the page it lies under,
// '/growth/behavior' to the first navigation page of its domain, and an unknown path to '/'.
test.each([
  ['/class/roster', '?classId=demo-class-001', '', undefined],
  ['/', '', '', undefined],
  ['/tools/duty', '?resource=r-1&revision=2', '', undefined],
  ['/resources', '?downloadFile=1&resource=r-1', '', undefined],
  ['/resources', '?openResource=r-1', '', undefined],
  ['/profile-access/confirm', '?token=1', '', undefined],
  ['/class/roster/abc', '', '', '/class/roster'],
  ['/tools/timer', '?tab=x', '', '/tools/timer'],
  ['/tools/timer', '', '#laps', '/tools/timer'],
  ['/settings', '', '', '/'],
  ['/growth/behavior', '', '', '/growth/evaluate'],
  ['/no/such/page', '', '', '/'],
])('a guest at %s%s%s is led to %s', (pathname, search, hash, target) => {
  expect(guestTarget({ pathname, search, hash })).toBe(target);
});
