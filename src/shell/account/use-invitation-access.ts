import { useEffect, useState } from 'react';
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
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

const request = createDataClient('', () => {}); // nobody hears of a failure

async function readInvitationAccess(signal: AbortSignal): Promise<boolean> {
  const data = await request('/api/core/invitations', { signal });
  return isRecord(data) && Array.isArray(data.contexts) && data.contexts.length > 0;
}
