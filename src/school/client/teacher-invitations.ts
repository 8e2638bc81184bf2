/*
 * Lists teacher invitations and sends, resends or revokes them. Each call brings its own fallback
 * message, so a client is built per request. Reading turns a refusal for lack of rights into null,
 * while other failures are thrown; the writes report whether a mail went out.
 */
import { isRecord } from '#core/is-record.ts';
import { createDataClientWithResponse } from '#core/request/data-client.ts';
import { hasStatus } from '#core/request/errors.ts';
import type { InvitationContext, TeacherInvitation } from '../contract/invitations.ts';

const INVITATIONS = '/api/core/invitations';

/** The page shows in its own place what failed. */
const request = (path: string, fallback: string, init?: RequestInit) =>
  createDataClientWithResponse(fallback, () => {})(INVITATIONS + path, init);

/** null when the user may not invite anybody. */
export async function listTeacherInvitations(
  signal?: AbortSignal,
): Promise<{ contexts: InvitationContext[]; invitations: TeacherInvitation[] } | null> {
  try {
    const { data } = await request('', '暂时无法读取邀请列表', { signal });
    // An answer without usable data yields two empty lists. The entries themselves are not
    // checked.
    const { contexts, invitations } = isRecord(data) ? data : {};
    return {
      contexts: Array.isArray(contexts) ? contexts : [],
      invitations: Array.isArray(invitations) ? invitations : [],
    };
  } catch (error) {
    // Only 403 counts as "may not invite"; anything else must reach the page as an error.
    if (hasStatus(error, 403)) return null;
    throw error;
  }
}

/** Whether the mail went out; when nothing is said, it did. */
function mailWentOut({ data, emailSent }: Record<string, unknown>): boolean {
  // The flag inside `data` comes before the outer one, and values that are not boolean are passed
  // over: `'no'` inside and false outside gives false.
  const said = [isRecord(data) ? data.emailSent : undefined, emailSent].find((value) => typeof value === 'boolean');
  return said !== false;
}

const post = (path: string, body: object, fallback: string) =>
  request(path, fallback, { method: 'POST', body: JSON.stringify(body) });

export async function inviteTeacher(email: string, expiresInDays: number): Promise<boolean> {
  // Reads the whole body and not just `data`, because the flag may stand beside it.
  return mailWentOut((await post('', { email, expiresInDays }, '邀请发送失败，请稍后重试')).body);
}

export async function actOnInvitation(id: string, action: 'resend' | 'revoke'): Promise<boolean> {
  return mailWentOut((await post(`/${encodeURIComponent(id)}/${action}`, {}, '邀请操作失败，请稍后重试')).body);
}
