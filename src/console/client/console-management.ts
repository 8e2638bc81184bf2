/*
 * Manages the console's members, security policy, admin sessions and audit list, and carries out
 * the proof steps its changes need. A verified challenge is first bound to one action, which gives
 * a proof token; the caller then hands that token to grantAdminSession or to a change, which sends
 * it in the body. The proof steps judge the envelope here, while the rest goes through the shared
 * data client.
 */
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { throwApiError } from '#core/request/errors.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';
import type { ActionProofBinding, ConsoleRole, PlatformAccess } from '../contract/access.ts';
import type {
  AdminSessionGrantList,
  ConsoleAuditEventList,
  ConsoleMemberList,
  ConsoleSecurityPolicy,
  SessionHours,
} from '../contract/management.ts';

const PLATFORM = '/api/kelvo/v1/platform';
const PAGE = 25;

/** Outside the guarded transport: a failure is shown in the dialog that asked. */
async function verify<Answer>(path: string, body: object): Promise<Answer> {
  // With no-store the browser keeps the answer, which can hold a proof token, out of its HTTP
  // cache.
  const answer = await rawFetch(PLATFORM + path, {
    method: 'POST',
    credentials: 'include',
    cache: 'no-store',
    headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
    body: JSON.stringify(body),
  });
  const envelope = await readJson(answer);
  // A good HTTP status isn't enough: a 200 whose envelope says ok false still ends as an error.
  // The fields inside data aren't checked, so Answer is the caller's claim.
  if (answer.ok && isRecord(envelope) && envelope.ok === true && isRecord(envelope.data))
    return envelope.data as Answer;
  return throwApiError(answer, envelope, '后台操作验证暂不可用');
}

/** Makes of a verified challenge the proof for one action on one target. */
export async function bindActionProof(binding: ActionProofBinding): Promise<string> {
  return (await verify<{ proofToken: string }>('/reauth/bind', binding)).proofToken;
}

/** Opens the console in this browser. */
export const grantAdminSession = (proofToken: string) => verify<PlatformAccess>('/security/grant', { proofToken });

const request = createDataClient('后台管理暂不可用');

/**
 * The answer is awaited and dropped, so a caller learns only that the change went through or why
 * it failed.
 */
const send = async (method: 'POST' | 'PATCH' | 'DELETE', path: string, body: object) => {
  await request(PLATFORM + path, { method, body: JSON.stringify(body) });
};

export async function listConsoleMembers(
  { query, offset, candidates = false }: { query: string; offset: number; candidates?: boolean },
  signal?: AbortSignal,
): Promise<ConsoleMemberList> {
  // An empty query is sent as well. Offset 50 asks for the third page of 25.
  const page = new URLSearchParams({ query, offset: String(offset), limit: String(PAGE) });
  return (await request(`${PLATFORM}/members${candidates ? '/candidates' : ''}?${page}`, {
    signal,
  })) as ConsoleMemberList;
}

export function saveConsoleMember({
  userId,
  role,
  proofToken,
  add,
}: {
  userId: number;
  role: ConsoleRole;
  proofToken: string;
  add: boolean;
}): Promise<void> {
  // A new member is named by userId in the body, an existing one in the path, so the PATCH body
  // has only role and proof.
  return add
    ? send('POST', '/members', { userId, role, proofToken })
    : send('PATCH', `/members/${userId}`, { role, proofToken });
}

export function removeConsoleMember(userId: number, proofToken: string): Promise<void> {
  return send('DELETE', `/members/${userId}`, { proofToken });
}

export async function fetchConsoleSecurityPolicy(signal?: AbortSignal): Promise<ConsoleSecurityPolicy> {
  return (await request(`${PLATFORM}/security`, { signal })) as ConsoleSecurityPolicy;
}

export function updateConsoleSecurityPolicy(sessionHours: SessionHours, proofToken: string): Promise<void> {
  return send('PATCH', '/security', { sessionHours, proofToken });
}

export async function listAdminSessionGrants(offset: number, signal?: AbortSignal): Promise<AdminSessionGrantList> {
  return (await request(`${PLATFORM}/security/sessions?limit=${PAGE}&offset=${offset}`, {
    signal,
  })) as AdminSessionGrantList;
}

/**
 * The id is a string here, unlike the numeric user ids above, and is therefore escaped for the
 * path.
 */
export function revokeAdminSessionGrant(id: string, proofToken: string): Promise<void> {
  return send('DELETE', `/security/sessions/${encodeURIComponent(id)}`, { proofToken });
}

export async function listConsoleAuditEvents(offset: number, signal?: AbortSignal): Promise<ConsoleAuditEventList> {
  return (await request(`${PLATFORM}/security/audit?limit=${PAGE}&offset=${offset}`, {
    signal,
  })) as ConsoleAuditEventList;
}
