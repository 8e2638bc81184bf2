import { isRecord } from '#core/is-record.ts';
import { apiFetch, readJson } from '#core/request/transport.ts';
import type { InvitationContext, TeacherInvitation } from '../contract/invitations.ts';

const INVITATIONS = '/api/core/invitations';

async function request(path: string, fallback: string, init: RequestInit = {}) {
  const headers = { Accept: 'application/json', ...(init.body && { 'Content-Type': 'application/json' }) };
  const response = await apiFetch(INVITATIONS + path, { credentials: 'include', cache: 'no-store', ...init, headers });
  const answer = await readJson(response);
  const body = isRecord(answer) ? answer : {};
  if (response.ok && body.ok === true) return { status: response.status, body };
  if (response.status === 403 && !init.method) return { status: 403, body };
  const message = isRecord(body.error) ? body.error.message : null;
  throw new Error(typeof message === 'string' && message ? message : fallback);
}

/** null when the user may not invite anybody. */
export async function listTeacherInvitations(
  signal?: AbortSignal,
): Promise<{ contexts: InvitationContext[]; invitations: TeacherInvitation[] } | null> {
  const { status, body } = await request('', '暂时无法读取邀请列表', { signal });
  if (status === 403) return null;
  const { contexts, invitations } = isRecord(body.data) ? body.data : {};
  return {
    contexts: Array.isArray(contexts) ? contexts : [],
    invitations: Array.isArray(invitations) ? invitations : [],
  };
}

/** Whether the mail went out; when nothing is said, it did. */
function mailWentOut({ data, emailSent }: Record<string, unknown>): boolean {
  const said = [isRecord(data) ? data.emailSent : undefined, emailSent].find((value) => typeof value === 'boolean');
  return said !== false;
}

const post = (path: string, body: object, fallback: string) =>
  request(path, fallback, { method: 'POST', body: JSON.stringify(body) });

export async function inviteTeacher(email: string, expiresInDays: number): Promise<boolean> {
  return mailWentOut((await post('', { email, expiresInDays }, '邀请发送失败，请稍后重试')).body);
}

export async function actOnInvitation(id: string, action: 'resend' | 'revoke'): Promise<boolean> {
  return mailWentOut((await post(`/${encodeURIComponent(id)}/${action}`, {}, '邀请操作失败，请稍后重试')).body);
}
