/*
 * Fixes how a return path becomes an address under the workbench base, and when a visitor already
 * stands at the target.
 */
import { expect, test } from 'vitest';
import { isThere, resolveReturnPath } from './return-path.ts';

// The prefix counts only as a whole segment, so /workbenchx is put under the base. A leading //
// goes there too and never names a host.
test.each([
  ['/resources/abc', '/resources/abc'],
  ['/workbench', '/workbench'],
  ['workbench/x', '/workbench/x'],
  ['class/roster?classId=7', '/workbench/class/roster?classId=7'],
  ['/workbenchx', '/workbench/workbenchx'],
  ['//elsewhere.example/workbench/', '/workbench//elsewhere.example/workbench/'],
])('%s leads to %s', (path, address) => {
  expect(resolveReturnPath(path, '/workbench/')).toBe(address);
});

// Path and query must both agree: ?view=c, or no query at all, is another place.
test.each([
  ['/workbench/a', true],
  ['/workbench/a?view=b', true],
  ['/workbench/a?view=c', false],
  ['/workbench', false],
])('who stands on /workbench/a?view=b need not be led to %s: %s', (target, there) => {
  expect(isThere(target, { pathname: '/workbench/a', search: '?view=b' })).toBe(there);
});
