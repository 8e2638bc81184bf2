/*
 * Checks how a tab keeps its account, role and class in session storage, and when a snapshot of
 * them goes stale. Tests act through the exported functions and read the outcome from
 * readRequestContext, a return value or the recorded events. Where an owner matters,
 * claimContextOwner runs before anything is selected, because a new owner wipes the selection.
 * Damaged values and hints are written to storage directly, so these tests depend on the key
 * names.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import {
  applySelectedContext,
  claimContextOwner,
  clearSelectedContext,
  hasChosenClass,
  isRequestContextCurrent,
  pickClassContext,
  readRequestContext,
  resolveStoredAccount,
  setSelectedClassId,
  storeSelectedContext,
} from './request-context.ts';

// A stubbed global lasts until it is taken back, so the cookie text of one test would reach the
// next.
afterEach(() => vi.unstubAllGlobals());

const selection = { accountId: 'school', roleContextId: 'teacher', classContextId: 'class-1' };
const personal = { id: 'me', kind: 'PERSONAL', organization: null } as const;
const school = { id: 'school', kind: 'ORGANIZATION', organization: { id: 'org-1' } } as const;

test('every change of account or role makes a snapshot stale, a change of class does not', () => {
  openTab();
  claimContextOwner('user-1');
  storeSelectedContext(selection);
  const snapshot = readRequestContext();

  setSelectedClassId('class-2');
  expect(isRequestContextCurrent(snapshot)).toBe(true);
  // The same ids again: account and role still compare equal, and it is the generation, raised
  // from 2 to 3, that makes the snapshot stale.
  storeSelectedContext(selection);
  expect(isRequestContextCurrent(snapshot)).toBe(false);
});

test('the same user keeps the selection under a new session key, another user loses it', () => {
  const tab = openTab();
  claimContextOwner('user-1');
  storeSelectedContext(selection);
  const before = readRequestContext();
  tab.events.length = 0;

  expect(claimContextOwner('user-1')).toBe(false);
  expect(readRequestContext()).toMatchObject({ accountId: 'school', roleContextId: 'teacher' });
  expect(readRequestContext().sessionKey).not.toBe(before.sessionKey);
  expect(tab.events).toEqual(['kelvo:selected-account-context-change']);

  expect(claimContextOwner('user-2')).toBe(true);
  expect(readRequestContext()).toMatchObject({ accountId: null, roleContextId: null });
});

test('the generation survives signing out and damaged values', () => {
  const tab = openTab();
  storeSelectedContext(selection);
  clearSelectedContext();
  // Storing raises it to 1 and signing out to 2. Clearing removes the owner and the session but
  // keeps the counter, so an old snapshot can't match a count that began again.
  expect(readRequestContext().generation).toBe(2);
  // In turn: negative, not a number, not whole, and infinite once converted. Each is read as 0.
  for (const damaged of ['-1', 'many', '1.5', '1e400']) {
    tab.window.sessionStorage.setItem('kelvo.selected-account-context-generation', damaged);
    expect(readRequestContext().generation).toBe(0);
  }
  storeSelectedContext(selection);
  expect(readRequestContext().generation).toBe(1);
});

// A stored id outranks the hint even when it is no longer listed, so 'gone' gives null and not
// 'school'. An unknown hint falls back to the personal account.
test.each([
  { stored: 'school', hint: null, expected: 'school' },
  { stored: 'gone', hint: 'org-1', expected: null },
  { stored: null, hint: null, expected: null },
  { stored: null, hint: 'org-1', expected: 'school' },
  { stored: null, hint: 'org-unknown', expected: 'me' },
])('account for stored $stored and hint $hint is $expected', ({ stored, hint, expected }) => {
  const tab = openTab();
  if (stored) tab.window.sessionStorage.setItem('kelvo.selected-account-context', stored);
  if (hint) tab.window.sessionStorage.setItem('kelvo.selected-workspace-context', hint);
  expect(resolveStoredAccount([personal, school])).toBe(expected);
});

test.each([
  ['nobody has chosen yet', 'a', '', '', false],
  ['by the address', 'a', '?classId=a', '', true],
  ['in this browser', 'a', '', 'kelvo-account-lin=school.b', true],
  ['in another account, or by a colleague', 'a', '', 'kelvo-account-lin=me.x; kelvo-account-zhou=school.b', false],
  ['in this tab, which a link has led here', 'b', '', '', true],
])('a class is chosen: %s', (_, shown, search, cookie, expected) => {
  openTab();
  vi.stubGlobal('document', { cookie });
  // Has to come before the class is set: a new owner removes the stored class.
  claimContextOwner('lin');
  setSelectedClassId(shown);
  // A shown 'a' proves nothing, since a tab begins with the first class; 'b' stands at index 1 and
  // so was chosen.
  expect(hasChosenClass(['a', 'b'], search)).toBe(expected);
});

test('the class comes from the address, then from storage, then from the list', () => {
  expect(pickClassContext(['a', 'b', 'c'], 'b', 'c')).toBe('b');
  expect(pickClassContext(['a', 'b', 'c'], 'x', 'c')).toBe('c');
  expect(pickClassContext(['a', 'b', 'c'], '', 'x')).toBe('a');
  expect(pickClassContext([], 'b', 'c')).toBeNull();
});

// Without a class a personal account goes to onboarding unless the page may stay, and
// returnHomeWhenReady overrides that leave to stay. An empty invitation counts as none.
test.each([
  { address: '/workbench/', classCount: 0, returnHomeWhenReady: false, target: '/workbench/onboarding/' },
  { address: '/workbench/onboarding', classCount: 0, returnHomeWhenReady: false, target: undefined },
  { address: '/workbench/onboarding/', classCount: 0, returnHomeWhenReady: true, target: '/workbench/onboarding/' },
  { address: '/workbench/class/roster', classCount: 2, returnHomeWhenReady: false, target: undefined },
  { address: '/workbench/class/roster', classCount: 2, returnHomeWhenReady: true, target: '/workbench/' },
  { address: '/workbench/school?invitation=t0k3n', classCount: 0, returnHomeWhenReady: false, target: undefined },
  {
    address: '/workbench/school?invitation=',
    classCount: 0,
    returnHomeWhenReady: false,
    target: '/workbench/onboarding/',
  },
  { address: '/workbench/grade-access/confirm?token=1', classCount: 0, returnHomeWhenReady: false, target: undefined },
  { address: '/workbench/tools/display/authorize/', classCount: 0, returnHomeWhenReady: false, target: undefined },
])('$classCount classes on $address (home: $returnHomeWhenReady) leads to $target', (given) => {
  const { location } = openTab(given.address);
  const navigate = vi.fn();
  const result = applySelectedContext({
    ...given,
    scope: { ...selection, roleContextId: null },
    accountKind: 'PERSONAL',
    pathname: location.pathname,
    search: location.search,
    homePath: '/workbench/',
    navigate,
  });
  expect(result).toBe(given.target);
  expect(navigate.mock.calls).toEqual(given.target ? [[given.target]] : []);
  // Stored in every case, whether the page moves or stays.
  expect(readRequestContext().accountId).toBe('school');
});
