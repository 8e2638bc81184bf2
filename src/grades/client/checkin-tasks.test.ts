/*
 * These tests check what the task calls put on the wire and which answers they refuse. Each starts
 * a call without awaiting it, picks its request up from the fake tab, answers it and only then
 * awaits the result; awaiting the call first would hang, since nobody would answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import type { CheckinCollaborator } from '../contract/checkin.ts';
import { deleteCheckinTask, listTaskSubmissions, setCheckinCollaboratorAccess } from './checkin-tasks.ts';

const TASK = '/api/checkin/tasks/t';
let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => void vi.unstubAllGlobals());

const row = { studentId: 'a', version: 0, assignmentVersion: 0 };

// Each case breaks one thing and leaves the rest valid. The good `row` has versions of 0, which a
// submission may have and a task may not.
test.each([
  ['a negative version', { version: 1 }, [row, { ...row, version: -1 }]],
  ['half a version', { version: 1 }, [{ ...row, assignmentVersion: 1.5 }]],
  ['a task without a version', { version: 0 }, [row]],
  ['no list', { version: 1 }, undefined],
])('%s: the whole answer is refused, for nothing could be written back', async (_, task, submissions) => {
  const reading = listTaskSubmissions('t');
  (await tab.request(`${TASK}/submissions`)).succeed({ task, submissions });
  await expect(reading).rejects.toThrow('任务提交数据无效，请刷新后重试');
});

test('a write names what it replaces, and each one is a write of its own', async () => {
  const keys = new Set<string | null>();
  // The same version twice: `If-Match` must stay equal while the idempotency key changes, or the
  // second deletion could pass for a repeat of the first.
  for (const version of [7, 7]) {
    const deletion = deleteCheckinTask('t', version);
    const sent = await tab.request(`${TASK}/delete`);
    expect(sent.headers.get('If-Match')).toBe('"7"');
    keys.add(sent.headers.get('Idempotency-Key'));
    sent.succeed(null);
    await deletion;
  }
  expect(keys.size).toBe(2);

  const colleague = { userId: 5, authorizationId: 'g', authorizationVersion: 3 } as CheckinCollaborator;
  // With an empty authorization id the version 3 is still there, but must not be sent: the grant
  // is then `none:0`.
  for (const [change, grant] of [
    [{}, '"g:3"'],
    [{ authorizationId: '' }, '"none:0"'],
  ] as const) {
    const saving = setCheckinCollaboratorAccess('c', { ...colleague, ...change }, 'READ');
    const sent = await tab.request('/api/checkin/classes/c/collaborators/5');
    expect([sent.method, sent.headers.get('If-Match')]).toEqual(['PUT', grant]);
    sent.succeed(null);
    await saving;
  }
});
