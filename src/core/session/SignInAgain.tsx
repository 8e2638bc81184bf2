import { useEffect, useState } from 'react';
import { lazy } from '#core/lazy.tsx';
import { forgetUnsavedWork } from '#core/page/unsaved-work.ts';
import { useReturn } from '#core/page/use-return.ts';
import { readFailedAgain } from '#core/request/query-client.ts';
import { onSessionOver } from '#core/request/session-over.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { probeSession } from './probe.ts';
import { type SessionUser, sessionOwnerId } from './session.ts';

const LoginDialog = lazy(async () => (await import('#core/login/LoginDialog.tsx')).LoginDialog);

/**
 * Where a sign-in ends with something unsaved on the page, its user signs in over it and goes on. Anybody else begins anew:
 * what is written there is not theirs.
 */
export function SignInAgain({ user }: { user: SessionUser }) {
  const [open, setOpen] = useState<boolean>();
  useEffect(() => onSessionOver(() => setOpen(true)), []);

  async function lookWhoIsThere() {
    const probe = await probeSession();
    if (probe.kind !== 'authenticated') return;
    if (sessionOwnerId(probe.session) !== sessionOwnerId(user)) {
      forgetUnsavedWork();
      window.location.replace('/workbench/');
      return;
    }
    setOpen(false);
    toastSuccess('登录成功，可以继续');
    readFailedAgain();
  }
  // She may have signed in in another tab.
  useReturn(() => open && void lookWhoIsThere());

  if (open === undefined) return null;
  return (
    <LoginDialog
      open={open}
      onOpenChange={setOpen}
      onSignedIn={lookWhoIsThere}
      reason="登录已过期。没有保存的内容还在页面上，用原来的账号登录后可以继续。"
    />
  );
}
