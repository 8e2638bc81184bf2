/*
 * Shows its children to a signed-in user and a request to sign in to anyone else. The decision
 * follows the session, so the children replace the panel as soon as a session appears, without any
 * callback from the dialog.
 */
import { UserRound } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { LoginDialog } from '#core/login/LoginDialog.tsx';
import { keepReturnPath } from '#core/session/return-path.ts';
import { useSession } from '#core/session/session.ts';

/** Asks a visitor to sign in, who is led back to `path` afterwards. */
export function SignedInOnly({ path, reason, children }: { path: string; reason: string; children: ReactNode }) {
  const { session } = useSession();
  const [isSigningIn, setSigningIn] = useState(false);
  // Storing the path is a side effect, so it waits until after rendering; it runs again when the
  // path changes or the session ends.
  useEffect(() => {
    if (!session) keepReturnPath(path);
  }, [session, path]);
  if (session) return children;
  return (
    <div className="mx-auto max-w-120 py-12 max-md:px-4">
      <StatusPanel
        title="请先登录"
        description={reason}
        illustration={<UserRound className="size-10 text-ink-3" />}
        action={<Button onClick={() => setSigningIn(true)}>登录 / 注册</Button>}
      />
      <LoginDialog open={isSigningIn} onOpenChange={setSigningIn} />
    </div>
  );
}
