/*
 * Shows the sign-in page of the console: a card with a button that opens the login dialog, and a
 * link back to the main application. Whether the dialog is open is the one state here, shared by
 * the button and the dialog. Nothing on this page leads on after a sign-in; that is left to what
 * surrounds it.
 */
import { Shield } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { LoginDialog } from '#core/login/LoginDialog.tsx';
import { Brand } from '#shell/frame/Brand.tsx';

/** Where operators sign in. */
export default function PlatformAdminEntry() {
  // Open from the start, so that the dialog is there without a press; the button brings it back
  // after it was closed.
  const [isSigningIn, setSigningIn] = useState(true);
  return (
    <main
      data-page-shell="platform-admin-login"
      className="grid min-h-dvh place-content-center justify-items-center gap-6 px-4 py-12"
    >
      <Brand subtitle="平台管理后台" />
      <Sheet className="w-100 max-w-full p-6 text-center max-md:rounded-sheet max-md:border-x">
        <span className="mx-auto grid size-10 place-items-center rounded-control bg-primary-soft text-primary">
          <Shield aria-hidden="true" className="size-5" />
        </span>
        <h1 className="mt-3 font-semibold text-dialog text-ink">管理员登录</h1>
        <p className="mt-1 text-pretty text-small">使用已获后台授权的 Kelvo 账号登录，验证后进入数据看板。</p>
        <Button size="lg" block className="mt-5" onClick={() => setSigningIn(true)}>
          登录管理员后台
        </Button>
        <Link to="/" className="mt-3 inline-block text-primary text-small">
          返回教学工作台
        </Link>
      </Sheet>
      <p className="text-ink-3 text-note">仅限授权管理员访问，学校管理员权限不覆盖此后台。</p>
      <LoginDialog open={isSigningIn} onOpenChange={setSigningIn} />
    </main>
  );
}
