/*
 * Signs the user out in a fixed order: local webhook copies, the session, the desktop app, then
 * the selected context and a full page load. A failed cleanup does not stop the rest, but a
 * failure to end the session does, and it is shown as a toast.
 */
import { useState } from 'react';
import { signOutDesktop } from '#core/desktop/desktop.ts';
import { KelvoApiError } from '#core/errors.ts';
import { clearSelectedContext } from '#core/request-context.ts';
import { endSession } from '#core/session/end-session.ts';
import { type SessionUser, useSession } from '#core/session/session.ts';
import { toastError } from '#core/toasts.tsx';

const FAILED = '退出登录失败，请稍后重试';

export function useSignOut() {
  const { preview, session } = useSession();
  const [signingOut, setSigningOut] = useState(false);

  async function signOut(): Promise<void> {
    if (signingOut) return;
    setSigningOut(true);
    try {
      if (session) await cleanUpAfter(session).catch(() => {}); // signing out matters more
      if (!preview) await endSession(FAILED);
      // The desktop app says itself why it could not let go of its offline data.
      if (!(await signOutDesktop())) return setSigningOut(false);
      // The selection is kept until the earlier steps have succeeded, so a failed attempt leaves
      // it as it was.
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
  // A module that fails to load rejects this promise too, and the caller ignores that as well.
  const { removeWebhookCopies } = await import('../preferences/store.ts');
  await removeWebhookCopies([id, publicId]);
}
