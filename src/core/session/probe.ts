/*
 * Turns one request to `/api/me` into one of four outcomes. The body is read before the status is
 * judged, because a 401 is split by its error code and a success needs a user with an integer id.
 * Whatever else happens, a thrown fetch included, becomes `unavailable`, so callers get a result
 * rather than a rejection.
 */
import { isRecord } from '#core/is-record.ts';
import { parseErrorEnvelope } from '#core/request/errors.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';
import type { SessionUser } from './session.ts';

export type SessionProbeResult =
  | { kind: 'authenticated'; session: SessionUser }
  | { kind: 'unauthenticated' }
  | { kind: 'expired' }
  | { kind: 'unavailable'; message: string };

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);

/** Asks the service who is signed in. */
export async function probeSession(): Promise<SessionProbeResult> {
  try {
    const response = await rawFetch('/api/me', {
      method: 'GET',
      credentials: 'include',
      cache: 'no-store',
      headers: { Accept: 'application/json' },
    });
    const body = await readJson(response);
    if (response.status === 401) {
      const { code } = parseErrorEnvelope(response, body, '');
      return { kind: code === 'SESSION_INVALID' ? 'expired' : 'unauthenticated' };
    }
    // A body of another shape becomes an empty user, whose missing id fails the integer check
    // below: a 200 without `ok: true` ends as `unavailable`.
    const user = isRecord(body) && body.ok === true && isRecord(body.user) ? body.user : {};
    if (!response.ok || !Number.isInteger(user.id)) {
      const { message } = parseErrorEnvelope(response, body, '暂时无法验证登录状态');
      return { kind: 'unavailable', message };
    }
    // The spread comes first so that the checked fields replace the raw ones.
    return {
      kind: 'authenticated',
      session: {
        ...user,
        id: user.id as number,
        email: text(user.email) ?? '',
        accountLabel: text(user.accountLabel),
        publicCode: text(user.publicCode) ?? null,
        gender: text(user.gender) ?? null,
      },
    };
  } catch {
    return { kind: 'unavailable', message: '暂时无法连接 Kelvo 服务' };
  }
}
