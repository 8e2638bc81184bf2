/*
 * Decides what an address of the console shows. Without a session the entry page is let through,
 * and other pages lead to a redirect that remembers the address; with one, the entry gives way to
 * the dashboard and `Gate` takes over. `Gate` follows `useConsoleGate`: as long as the operator is
 * not inside, `ClosedGate` explains why or asks for a verification. A frame that she had already
 * entered stays mounted but hidden meanwhile, so that her work there outlasts the interruption.
 */
import { Activity, type ReactNode, useEffect, useState } from 'react';
import { Link, Navigate, Outlet, useLocation } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { Brand } from '#shell/frame/Brand.tsx';
import { ReturnToRedirect } from '#shell/ReturnToRedirect.tsx';
import { PlatformReauthDialog } from '../../parts/PlatformReauthDialog.tsx';
import { PlatformAccessContext } from '../../parts/platform-access.ts';
import { PlatformFrame, SUBTITLE } from './PlatformFrame.tsx';
import { useConsoleGate } from './use-console-gate.ts';
import { useKeptReads } from './use-kept-reads.ts';

/** The operators' console: who may enter, and its frame. */
export default function PlatformAdminLayout() {
  const { session } = useSession();
  const { pathname, search } = useLocation();
  useConsoleTitle();

  // Matches `/admin` and `/admin/`, but not `/admin/data-dashboard`; otherwise the redirect below
  // would lead to itself.
  const isEntry = /^\/admin\/?$/.test(pathname);
  // A demo build passes without a session and is then told by the gate that entry is forbidden.
  if (!session && !isDemoBuild) return isEntry ? <Outlet /> : <ReturnToRedirect returnTo={pathname + search} />;
  // Keyed by the account: another id mounts a new gate, and with it go the old access and the
  // hidden page.
  return isEntry ? <Navigate to="/admin/data-dashboard" replace /> : <Gate key={session?.id} />;
}

/**
 * Gives the tab its title while the layout is mounted, and puts the earlier one back afterwards.
 * It is called before the early returns, as hooks must be, so the entry page has this title too.
 */
function useConsoleTitle() {
  useEffect(() => {
    const before = document.title;
    document.title = '课岚网·管理后台';
    return () => {
      document.title = before;
    };
  }, []);
}

function Gate() {
  const gate = useConsoleGate();
  // True just while a page entered earlier is kept hidden.
  useKeptReads(gate.entered !== null && !gate.isInside);
  return (
    <>
      {gate.isInside ? null : <ClosedGate {...gate} />}
      {gate.entered ? (
        <Activity mode={gate.isInside ? 'visible' : 'hidden'}>
          <PlatformAccessContext value={gate.entered}>
            <PlatformFrame />
          </PlatformAccessContext>
        </Activity>
      ) : null}
    </>
  );
}

/** What stands in place of the console. */
function ClosedGate({ state, retry, enter }: ReturnType<typeof useConsoleGate>) {
  if (state.kind === 'loading') {
    return (
      <BarePage>
        <StatusPanel tone="loading" title="正在验证后台权限" description="正在确认当前账号的后台访问权限。" />
      </BarePage>
    );
  }
  // Covers missing rights as well as the answers 401 and 403. They look alike here; the gate tells
  // them apart to decide whether the hidden page is kept.
  if (state.kind === 'forbidden') {
    return (
      <BarePage>
        <StatusPanel
          tone="permission"
          title="无权进入平台后台"
          description="该后台仅对已获后台授权的成员开放，学校管理员权限不覆盖这里。"
          action={
            <Link to="/" className={buttonLook('secondary')}>
              返回教学工作台
            </Link>
          }
        />
      </BarePage>
    );
  }
  if (state.kind === 'error') {
    return (
      <BarePage>
        <StatusPanel
          tone="error"
          title="暂时无法验证后台权限"
          description={state.message}
          action={
            <Button variant="secondary" onClick={retry}>
              重试
            </Button>
          }
        />
      </BarePage>
    );
  }
  // Left over is `ready` without an active console session: she may read, but has to prove who she
  // is first.
  return <Verification onVerified={enter} />;
}

/**
 * `onVerified` is the gate's `enter`. When the grant opens the console, the gate's state changes
 * and this page goes away along with its dialog; when the grant fails, the promise rejects towards
 * the dialog.
 */
function Verification({ onVerified }: { onVerified: (proofToken: string) => Promise<void> }) {
  const [isVerifying, setVerifying] = useState(false);
  return (
    <BarePage>
      <StatusPanel
        tone="permission"
        title="请验证后台访问"
        description="后台授权已到期或尚未开通，请验证当前账号后继续。教学端登录不受影响。"
        action={<Button onClick={() => setVerifying(true)}>验证并进入后台</Button>}
      />
      <Link to="/" className="mt-4 block text-center text-primary text-small">
        返回教学工作台
      </Link>
      {isVerifying ? (
        <PlatformReauthDialog
          action="platform.security.grant"
          target="current"
          onVerified={onVerified}
          onClose={() => setVerifying(false)}
        />
      ) : null}
    </BarePage>
  );
}

function BarePage({ children }: { children: ReactNode }) {
  return (
    <main className="mx-auto flex min-h-dvh w-full max-w-120 flex-col justify-center px-4 py-12">
      <div className="mb-6 self-center">
        <Brand subtitle={SUBTITLE} />
      </div>
      {children}
    </main>
  );
}
