import { useState } from 'react';
import { signOutDesktop } from '#core/desktop/desktop.ts';
import { KelvoApiError, throwApiError } from '#core/errors.ts';
import { isRecord } from '#core/is-record.ts';
import { clearSelectedContext } from '#core/request-context.ts';
import { type SessionUser, useSession } from '#core/session/session.ts';
import { toastError } from '#core/toasts.tsx';
import { rawFetch, readJson } from '#core/transport.ts';

const FAILED = '退出登录失败，请稍后重试';

export function useSignOut() {
  const { preview, session } = useSession();
  const [signingOut, setSigningOut] = useState(false);

  async function signOut(): Promise<void> {
    if (signingOut) return;
    setSigningOut(true);
    try {
      if (session) await cleanUpAfter(session).catch(() => {}); // signing out matters more
      if (!preview) await endSession();
      // The desktop app says itself why it could not let go of its offline data.
      if (!(await signOutDesktop())) return setSigningOut(false);
      clearSelectedContext();
      location.replace('/workbench/');
    } catch (error) {
      setSigningOut(false);
      toastError(error instanceof KelvoApiError ? error.message : FAILED);
    }
  }

  return { signingOut, signOut };
}

async function cleanUpAfter({ id, publicId }: SessionUser): Promise<void> {
  const { removeWebhookCopies } = await import('../preferences/store.ts');
  await removeWebhookCopies([id, publicId]);
}

async function endSession(): Promise<void> {
  const response = await rawFetch('/api/logout', {
    method: 'POST',
    credentials: 'include',
    headers: { Accept: 'application/json' },
  });
  const body = await readJson(response);
  if (!response.ok || (isRecord(body) && body.ok === false)) throwApiError(response, body, FAILED);
}
