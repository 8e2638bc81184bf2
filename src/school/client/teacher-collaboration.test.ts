/*
 * Checks the tolerant readers of the collaboration contract directly, and the client's headers and
 * error messages through a stubbed fetch. The stub records the headers of each request in one list
 * that the tests share.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readCollaborationContext, readReceivedInvitation } from '../contract/collaboration.ts';
import { acceptCollaborationInvitation, getClassCollaborationContext } from './teacher-collaboration.ts';

/**
 * Never emptied between tests. The token test expects exactly its own two entries, so a test that
 * sends requests must not run before it.
 */
const sent: Headers[] = [];

function answerWith(body: BodyInit, status = 200) {
  vi.stubGlobal('fetch', async (_: string, { headers }: RequestInit) => {
    sent.push(new Headers(headers));
    return new Response(body, { status });
  });
}

afterEach(() => vi.unstubAllGlobals());

test('a malformed field never fails a context', () => {
  expect(readCollaborationContext(null)).toEqual({
    contractVersion: '1.0.0',
    class: { id: '', name: '', code: null, version: 1, status: '' },
    allowedActions: [],
    owner: null,
    members: [],
    invitations: [],
    teacherProfiles: [],
  });
  // The user id is text on purpose: it has to come out as the number 7.
  const member = { id: 'm', displayName: '周明远', userId: '7' };
  const { members, invitations } = readCollaborationContext({
    members: [
      member,
      { ...member, duty: 'COACH', version: '7' },
      { ...member, duty: 'SUBJECT', version: 2.5 },
      { id: 'x' },
      { id: 'n', displayName: '何悦' },
    ],
    invitations: [
      { id: 'i', status: 'PENDING', inviteMode: 'open_link' },
      { id: 'j', status: 'LOST' },
    ],
  });
  // Five members go in and four come out, since `x` has no display name. `COACH` becomes
  // ASSISTANT, version `'7'` becomes 7, and 2.5 falls back to 1 because it is no integer.
  expect(members.map(({ userId, duty, version }) => [userId, duty, version])).toEqual([
    [7, 'ASSISTANT', 1],
    [7, 'ASSISTANT', 7],
    [7, 'SUBJECT', 1],
    [Number.NaN, 'ASSISTANT', 1],
  ]);
  // Invitation `j` is gone because its status is unknown, and the lower-case mode of `i` falls
  // back to TARGETED.
  expect(invitations).toMatchObject([{ id: 'i', inviteMode: 'TARGETED', email: null, createdByUserId: null }]);
  expect(invitations[0]?.duty).toBeUndefined();
  // Unlike in the list above, a single received invitation keeps a status that is not known.
  expect(readReceivedInvitation({ status: 'LOST' }).status).toBe('LOST');
  expect(readReceivedInvitation({}).status).toBe('PENDING');
});

test('the token travels in a header, and only when there is one', async () => {
  answerWith(JSON.stringify({ ok: true, data: {} }));
  expect(await acceptCollaborationInvitation('i', 'secret')).toEqual({ classId: '', memberId: null });
  await acceptCollaborationInvitation('i', '');
  // null means that the header was absent, not that it was sent empty.
  expect(sent.map((headers) => headers.get('X-Kelvo-Invitation-Token'))).toEqual(['secret', null]);
});

// An error that is not an object and a body that is not JSON both lead to the fallback message.
test.each([
  ['{"ok":false,"error":{"message":"邀请已过期"}}', '邀请已过期'],
  ['{"ok":false,"error":"gone"}', '教师协作服务暂时不可用'],
  ['<html>', '教师协作服务暂时不可用'],
])('%s is told as it is meant', async (body, message) => {
  answerWith(body, 409);
  await expect(getClassCollaborationContext('c')).rejects.toThrow(message);
});
