/*
 * Checks how a remembered path becomes an address, when a visitor already stands at its target,
 * and which linked addresses are kept until sign-in. In the last group `keepLinkedPlace` writes
 * and `takeReturnPath` reads and removes, so both are tested as a pair.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { isThere, keepLinkedPlace, resolveReturnPath, takeReturnPath } from './return-path.ts';

afterEach(() => vi.unstubAllGlobals());

// A path is whole only when it equals a root or continues it with a slash. `/workbenchx` does
// neither and is put below `/workbench`, as is `//elsewhere.example/workbench/`, which would
// otherwise lead to another host.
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

test.each([
  ['/workbench/a', true],
  ['/workbench/a?view=b', true],
  ['/workbench/a?view=c', false],
  ['/workbench', false],
])('who stands on /workbench/a?view=b need not be led to %s: %s', (target, there) => {
  expect(isThere(target, { pathname: '/workbench/a', search: '?view=b' })).toBe(there);
});

test.each([
  ['/workbench/class/roster?classId=7', true],
  ['/workbench/community/circle/9', true],
  ['/workbench/data/grades?view=trends#top', true],
  ['/workbench/?classId=7', true],
  ['/workbench/?ref=ABC123', false],
  ['/workbench/class/roster', false],
  ['/workbench/class/roster?classId=demo-class-001', false],
  ['/workbench/class/collaboration?invitation=1&token=2', false],
  ['/workbench/no/such/page?classId=7', false],
])('what the link %s means is kept until after signing in: %s', (address, isKept) => {
  keepLinkedPlace(openTab(address).location);
  expect(takeReturnPath()).toBe(isKept ? address : undefined);
});
