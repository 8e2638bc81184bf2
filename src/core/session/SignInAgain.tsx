import { useState } from 'react';
import { LoginDialog } from '#core/login/LoginDialog.tsx';
import { forgetUnsavedWork } from '#core/page/unsaved-work.ts';
import { useReturn } from '#core/page/use-return.ts';
import { tellServiceBack } from '#core/request/connection.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { probeSession } from './probe.ts';
import { type SessionUser, sessionOwnerId } from './session.ts';

/**
 * Where a sign-in ends on a page that stays, its user signs in over it and goes on. Anybody else begins anew:
 * what is written there is not theirs.
 */
export default function SignInAgain({ user, timesOver }: { user: SessionUser; timesOver: number }) {
  const [answered, setAnswered] = useState(0);
  const open = answered < timesOver;
  const close = () => setAnswered(timesOver);

  async function lookWhoIsThere() {
    const probe = await probeSession();
    if (probe.kind !== 'authenticated') return;
    if (sessionOwnerId(probe.session) !== sessionOwnerId(user)) {
      forgetUnsavedWork();
      window.location.replace('/workbench/');
      return;
    }
    close();
    toastSuccess('登录成功，可以继续');
    tellServiceBack();
  }
  // She may have signed in in another tab.
  useReturn(() => open && void lookWhoIsThere());

  return (
    <LoginDialog
      open={open}
      onOpenChange={close}
      onSignedIn={lookWhoIsThere}
      reason="登录已过期。页面上的内容都还在，用原来的账号登录后可以继续。"
    />
  );
}
