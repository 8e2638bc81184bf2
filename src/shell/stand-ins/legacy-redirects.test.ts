/*
 * Checks where old addresses lead, with closing slashes, kept queries and paths that have no
 * successor.
 */
import { expect, test } from 'vitest';
import { legacyRedirectTarget } from './legacy-redirects.ts';

// The `toString` row proves that a name which every plain object inherits isn't taken for a known
// view.
test.each([
  ['/admin/organization', '?view=classes&tab=2', '/school/academic/classes?tab=2'],
  ['/admin/organization', '', '/school/overview'],
  ['/admin/organization/', '?view=toString', '/school/overview'],
  ['/school/friends/', '?x=1', '/community/friends?x=1'],
  ['/school/circle/abc', '', '/community/circle/abc'],
  ['/school/circle/abc/def', '', undefined],
  ['/platform/usage', '?days=7', undefined],
  ['/', '', undefined],
])('%s%s leads to %s', (path, query, target) => {
  expect(legacyRedirectTarget(path, query)).toBe(target);
});
