/*
 * Signs the user out in steps: stored copies, the session, the desktop app's data, then the
 * selected context and a fresh page. A failure at the session or later frees the button again and
 * leaves the selection in place.
 */
import { useState } from 'react';
import { signOutDesktop } from '#core/desktop/desktop.ts';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { KelvoApiError } from '#core/request/errors.ts';
import { clearSelectedContext } from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { endSession } from '#core/session/end-session.ts';
import { useSession } from '#core/session/session.ts';
import { toastError } from '#core/toasts.tsx';
import type { OwnerId } from '../preferences/browser-copies.ts';

const FAILED = '退出登录失败，请稍后重试';

/**
 * Imported on demand, so that merely using this hook does not load the store.
 */
async function removeCopies(ownerIds: OwnerId[]) {
  const { removeWebhookCopies } = await import('../preferences/store.ts');
  await removeWebhookCopies(ownerIds);
}

export function useSignOut() {
  const { session } = useSession();
  const [signingOut, setSigningOut] = useState(false);

  async function signOut(): Promise<void> {
    // The busy check comes first, so a second click does not ask again about leaving.
    if (signingOut || !mayLeavePage({ byReload: true })) return;
    setSigningOut(true);
    try {
      // Signing out matters more than this.
      if (session) await removeCopies([session.id, session.publicId]).catch(() => {});
      if (!isDemoBuild) await endSession(FAILED);
      // The desktop app says itself why it could not let go of its offline data.
      if (!(await signOutDesktop())) return setSigningOut(false);
      // Reached only when all went well. The busy state stays on until the new page replaces this
      // one.
      clearSelectedContext();
      location.replace('/workbench/');
    } catch (error) {
      setSigningOut(false);
      // Only an API error's own message is shown; others get the general text.
      toastError(error instanceof KelvoApiError ? error.message : FAILED);
    }
  }

  return { signingOut, signOut };
}
