/*
 * Checks which page a notice leads to, once the account's classes have been read through a faked
 * request.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { listWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { claimContextOwner } from '#core/request/request-context.ts';
import { openTab } from '#core/testing.ts';
import { noticePage } from './notice-page.ts';

afterEach(() => vi.unstubAllGlobals());

test('a notice leads to what it is about, but not into a class that the account in use lacks', async () => {
  // The list is asked for first and awaited last: the request must be pending before it can be
  // answered, and awaiting it earlier would never end.
  const tab = openTab();
  claimContextOwner('user-1');
  const classes = listWorkspaceClasses();
  (await tab.request('/api/kelvo/v1/roster/classes')).succeed([{ id: 'c1', name: '初二3班' }]);
  await classes;

  // No path comes out for a class outside the list, homework without a class, a kind without a
  // page, or no payload.
  const pathOf = (payload?: Record<string, unknown>) => noticePage({ payload })?.path;
  const followup = { kind: 'followup', followupId: 'f1', classGroupId: 'c1' };
  expect(pathOf(followup)).toBe('/class/followups?classId=c1&focusId=f1');
  expect(pathOf({ kind: 'homework', classId: 'c1' })).toBe('/tasks/assignments?classId=c1');
  expect(pathOf({ kind: 'circle_resource', circleId: 'x' })).toBe('/community/circle/x?view=resources');
  for (const other of [
    { ...followup, classGroupId: 'c2' },
    { kind: 'homework' },
    { kind: 'display_reminder' },
    undefined,
  ])
    expect(pathOf(other)).toBeUndefined();
});
