/*
 * Handles the people who work together in a class: reading the context, inviting, answering
 * invitations, changing or removing members and handing over ownership. Requests share one client
 * that unwraps `data` or throws an error with a message fit to show. Writes go through `write`
 * with headers from collaborationWriteHeaders, and a receiver's token is added as a header of its
 * own. Member changes need the member as last read from the context, because its version travels
 * with the request.
 */
import { isRecord } from '#core/is-record.ts';
import { createClient } from '#core/request/data-client.ts';
import { textOf } from '#core/request/text-of.ts';
import { readJson } from '#core/request/transport.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import {
  type CollaborationMember,
  INVITATION_TOKEN_HEADER,
  type InvitationLink,
  type MemberPatch,
  readAcceptedInvitation,
  readCollaborationContext,
  readReceivedInvitation,
  readRemoval,
} from '../contract/collaboration.ts';

const COLLABORATION = '/api/teacher-collaboration';
const segment = encodeURIComponent;

/** A failure carries the service's words and nothing else; the panel shows them in its own place. */
const request = createClient(
  () => {},
  undefined,
  async (response) => {
    const body = await readJson(response);
    // A body that is no object is treated as an empty one, so the checks below need no special
    // case for it.
    const answer = isRecord(body) ? body : {};
    // Both the HTTP status and the `ok` flag must agree; a 200 answer with `ok: false` is still a
    // failure.
    if (response.ok && answer.ok === true) return answer.data;
    // With `{"ok":false,"error":{"message":"邀请已过期"}}` the error says 邀请已过期. Without a usable
    // message it gives the general text.
    throw new Error((isRecord(answer.error) && textOf(answer.error.message)) || '教师协作服务暂时不可用');
  },
);

/** `data` of the answer. */
export const teacherCollaborationRequest = (path: string, init?: RequestInit): Promise<unknown> =>
  request(COLLABORATION + path, init);

/**
 * The prefix sets these keys apart from those of other writers: `invite` becomes
 * `class-collaboration-invite`.
 */
export const collaborationWriteHeaders = (key: string, version?: number) =>
  writeHeaders(`class-collaboration-${key}`, version);

/**
 * Gives an empty object when there is no token, so that it can be spread into other headers
 * without adding an empty one.
 */
export const invitationTokenHeader = (token: string): Record<string, string> =>
  token ? { [INVITATION_TOKEN_HEADER]: token } : {};

const write = (path: string, headers: Record<string, string>, body: object, method = 'POST') =>
  teacherCollaborationRequest(path, { method, headers, body: JSON.stringify(body) });

const classPath = (classId: string) => `/classes/${segment(classId)}`;
const invitationPath = (invitationId: string) => `/invitations/${segment(invitationId)}`;

export async function getClassCollaborationContext(classId: string, signal?: AbortSignal) {
  return readCollaborationContext(await teacherCollaborationRequest(`${classPath(classId)}/context`, { signal }));
}

export async function getCollaborationInvitation(invitationId: string, token: string, signal?: AbortSignal) {
  const headers = invitationTokenHeader(token);
  return readReceivedInvitation(await teacherCollaborationRequest(invitationPath(invitationId), { headers, signal }));
}

/**
 * The answer is only asserted to be an InvitationLink; its fields are not checked here.
 */
export const createCollaborationInvitation = (classId: string) =>
  write(`${classPath(classId)}/invitations`, collaborationWriteHeaders('invite'), {
    inviteMode: 'OPEN_LINK',
  }) as Promise<InvitationLink>;

export const resendCollaborationInvitation = (classId: string, invitationId: string) =>
  write(`${classPath(classId)}${invitationPath(invitationId)}/resend`, collaborationWriteHeaders('invite-resend'), {
    reason: '负责人重新生成协作邀请链接',
  }) as Promise<InvitationLink>;

export async function revokeCollaborationInvitation(classId: string, invitationId: string): Promise<void> {
  // Joins two helpers into `/classes/{classId}/invitations/{invitationId}/revoke`. The receiver's
  // calls use the invitation path alone, without a class.
  const path = `${classPath(classId)}${invitationPath(invitationId)}/revoke`;
  await write(path, collaborationWriteHeaders('invite-revoke'), { reason: '负责人撤回协作邀请' });
}

/**
 * The receiver need not know the class beforehand: the answer names it, along with the membership
 * if there is one.
 */
export async function acceptCollaborationInvitation(invitationId: string, token: string) {
  const headers = { ...collaborationWriteHeaders('invite-accept'), ...invitationTokenHeader(token) };
  return readAcceptedInvitation(await write(`${invitationPath(invitationId)}/accept`, headers, {}));
}

export async function declineCollaborationInvitation(invitationId: string, token: string): Promise<void> {
  const headers = { ...collaborationWriteHeaders('invite-decline'), ...invitationTokenHeader(token) };
  await write(`${invitationPath(invitationId)}/decline`, headers, { reason: '教师拒绝班级协作邀请' });
}

export async function updateCollaborationMember(
  classId: string,
  { id, version }: CollaborationMember,
  patch: MemberPatch,
): Promise<void> {
  const headers = collaborationWriteHeaders('member-update', version);
  // The reason comes after the patch, so it would win over a field of the same name.
  const body = { ...patch, reason: '负责人调整协作职责' };
  await write(`${classPath(classId)}/members/${segment(id)}`, headers, body, 'PATCH');
}

/**
 * Unlike the other member changes this returns something: by what the removed person can still
 * open the class.
 */
export async function removeCollaborationMember(classId: string, { id, version }: CollaborationMember) {
  const headers = collaborationWriteHeaders('member-remove', version);
  const path = `${classPath(classId)}/members/${segment(id)}/remove`;
  return readRemoval(await write(path, headers, { reason: '负责人移除班级协作成员' }));
}

/**
 * `version` is that of the member who takes over, not of the class or the present owner. The
 * member is named in the body, since the path names only the class.
 */
export async function transferClassOwner(classId: string, { id, version }: CollaborationMember): Promise<void> {
  const headers = collaborationWriteHeaders('owner-transfer', version);
  await write(`${classPath(classId)}/owner`, headers, { targetMemberId: id, reason: '负责人转交班级负责人' });
}
