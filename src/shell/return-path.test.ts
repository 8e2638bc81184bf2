import { expect, test } from 'vitest';
import { resolveReturnPath } from './return-path.ts';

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
