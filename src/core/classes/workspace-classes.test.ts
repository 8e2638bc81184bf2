/*
 * Checks how the class list is read, shared, kept for a while and forgotten. Each test starts a
 * read, picks its request out of the imitated tab and answers it by hand, which lets answers
 * arrive late or in the wrong order. An answered request no longer counts in `tab.sent`, so its
 * length tells whether a new one went out.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setGuestPreview } from '#core/guest/guest-preview.ts';
import { claimContextOwner, storeSelectedContext } from '#core/request/request-context.ts';
import { openTab } from '#core/testing.ts';
import {
  clearClassListCache,
  lastReadClasses,
  listWorkspaceClasses,
  normalizeClassRecord,
} from './workspace-classes.ts';

const PATH = '/api/kelvo/v1/roster/classes';
const classOne = { id: '1', name: '高一（1）班' };
const classTwo = { id: '2', name: '高一（2）班' };
let tab: ReturnType<typeof openTab>;

beforeEach(() => {
  // The cache outlives a single test, so a list from the one before would otherwise be served
  // here.
  clearClassListCache();
  tab = openTab();
  claimContextOwner('user-1');
});
afterEach(() => {
  setGuestPreview(false);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Reduces a result to the class names, or to the message when the read failed.
 */
const names = async (result: ReturnType<typeof listWorkspaceClasses>) => {
  const list = await result;
  return list.kind === 'ready' ? list.classes.map((item) => item.name) : list.message;
};

test('screens share one read, and its result serves for 15 seconds', async () => {
  // Only the clock is imitated; real timers and promises keep running, so awaiting the requests
  // still works.
  vi.useFakeTimers({ toFake: ['Date'] });
  const both = [listWorkspaceClasses(), listWorkspaceClasses()];
  expect(tab.sent).toHaveLength(1);
  // The row without a name is left out of the result.
  (await tab.request(PATH)).succeed([classOne, { id: 'nameless' }, classTwo]);
  for (const result of both) expect(await names(result)).toEqual(['高一（1）班', '高一（2）班']);

  vi.advanceTimersByTime(14_999);
  await listWorkspaceClasses();
  expect(tab.sent).toHaveLength(0);
  // At 15,000 ms exactly the list is too old, and the next call sends a request.
  vi.advanceTimersByTime(1);
  void listWorkspaceClasses();
  expect(tab.sent).toHaveLength(1);
});

test('the classes last read stand in for the next read, but not where a newer class is asked for', async () => {
  void listWorkspaceClasses();
  (await tab.request(PATH)).succeed([classOne]);
  await listWorkspaceClasses();
  expect(lastReadClasses(null)).toMatchObject([classOne]);
  expect(lastReadClasses('1')).toMatchObject([classOne]);
  // Class 2 may have been added since, so the old list must not suggest that it doesn't exist.
  expect(lastReadClasses('2')).toBeUndefined();
});

test('a read started before a write never stands for the list after it', async () => {
  const before = listWorkspaceClasses();
  const oldRead = await tab.request(PATH);
  // What a write to the classes has to do: the open read is no longer shared, and the next call
  // sends its own.
  clearClassListCache();
  const after = listWorkspaceClasses();
  (await tab.request(PATH)).succeed([classOne, classTwo]);
  expect(await names(after)).toEqual(['高一（1）班', '高一（2）班']);
  // The older answer comes last. Its own caller still gets it, but it must not replace the newer
  // list, as the final read shows.
  oldRead.succeed([classOne]);
  expect(await names(before)).toEqual(['高一（1）班']);
  expect(await names(listWorkspaceClasses())).toEqual(['高一（1）班', '高一（2）班']);
});

// Both callers wait for one request, so one giving up must not cancel it for the other.
test('an abort frees its caller only', async () => {
  const controller = new AbortController();
  const left = listWorkspaceClasses(controller.signal);
  const stayed = listWorkspaceClasses();
  controller.abort();
  await expect(left).rejects.toMatchObject({ name: 'AbortError' });
  (await tab.request(PATH)).succeed([classOne]);
  expect(await names(stayed)).toEqual(['高一（1）班']);
});

test('a failure is a result and is asked for again', async () => {
  const refused = listWorkspaceClasses();
  (await tab.request(PATH)).refuse(503, 'BUSY', '稍后再试');
  // A refusal resolves with its details instead of throwing, so callers have to look at `kind`.
  expect(await refused).toEqual({ kind: 'unavailable', message: '稍后再试', httpStatus: 503, code: 'BUSY' });

  // The refusal was not kept: this call sends a new request.
  const stale = listWorkspaceClasses();
  const read = await tab.request(PATH);
  // The account changes while the read is open, so the answer belongs to the old account. It turns
  // into a failure and isn't kept either, which is why the last call asks again.
  storeSelectedContext({ accountId: 'school', roleContextId: null, classContextId: null });
  read.succeed([classOne]);
  expect(await names(stale)).toBe('账号上下文已变化，已忽略过期响应');
  void listWorkspaceClasses();
  expect(tab.sent).toHaveLength(1);
});

// The signal is aborted from the start, yet the demo class comes back and no request is sent.
test('a guest has the demo class, whatever the signal says', async () => {
  setGuestPreview(true);
  expect(await names(listWorkspaceClasses(AbortSignal.abort()))).toEqual(['高一（1）班']);
  expect(tab.sent).toHaveLength(0);
});

// Numbers may arrive as text. Unreadable counts become 0, a version of 0 or "x" becomes 1, and an
// archived count of null stays null. The type is matched exactly: "CLUB" is kept, "club" falls
// back to "CLASS".
test.each([
  [
    { student_count: '48', version: '3', archived_student_count: '2' },
    { studentCount: 48, version: 3, archivedStudentCount: 2 },
  ],
  [
    { version: 0, archived_student_count: null, type: 'club' },
    { studentCount: 0, version: 1, archivedStudentCount: null, type: 'CLASS' },
  ],
  [
    { student_count: 'many', version: 'x', type: 'CLUB' },
    { studentCount: 0, version: 1, type: 'CLUB', status: 'ACTIVE' },
  ],
])('reads the row %o', (row, record) => {
  expect(normalizeClassRecord({ ...classOne, ...row })).toMatchObject(record);
});
