import { useEffect, useState } from 'react';
import { isRecord } from '#core/is-record.ts';
import { apiFetch } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';

/** Whether the user may invite others into at least one school or class. */
export function useInvitationAccess(): boolean {
  const isSignedIn = Boolean(useSession().session);
  const [mayInvite, setMayInvite] = useState(false);
  useEffect(() => {
    if (!isSignedIn) return;
    const leaving = new AbortController();
    readInvitationAccess(leaving.signal).then(setMayInvite, () => {});
    return () => leaving.abort();
  }, [isSignedIn]);
  return mayInvite;
}

async function readInvitationAccess(signal: AbortSignal): Promise<boolean> {
  const response = await apiFetch('/api/core/invitations', {
    credentials: 'include',
    cache: 'no-store',
    headers: { Accept: 'application/json' },
    signal,
  });
  const body: unknown = response.ok ? await response.json() : null;
  const data = isRecord(body) && body.ok === true ? body.data : null;
  return isRecord(data) && Array.isArray(data.contexts) && data.contexts.length > 0;
}
