/*
 * Turns each sample address into the list of flags that hold and compares it whole, so a case
 * fails on an extra flag as well as on a missing one.
 */
import { expect, test } from 'vitest';
import { pageKindOf } from './page-kind.ts';

test.each([
  ['/workbench/', []],
  ['/workbench/school?invitation=', []],
  ['/workbench/school?invitation=abc', ['invitation']],
  ['/workbench/Tools/Display/Authorize/', ['displayAuthorization']],
  ['/workbench/tools/display/authorize/more', []],
  ['/sso', ['singleSignOn']],
  ['/workbench/sso/qing-shan/', ['singleSignOn']],
  ['/workbench/sso/-bad', []],
  [`/workbench/sso/${'a'.repeat(101)}`, []],
  ['/workbench/ADMIN', ['operator']],
  ['/platform/users', ['operator']],
  ['/workbench/administration', []],
])('%s', (address, kinds) => {
  // The host only makes the relative address parseable; `pageKindOf` reads just the path and the
  // query.
  const page = pageKindOf(new URL(address, 'http://x'));
  expect(Object.entries(page).flatMap(([kind, holds]) => (holds ? kind : []))).toEqual(kinds);
});
