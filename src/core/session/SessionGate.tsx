import { type ReactNode, useDeferredValue, useEffect, useLayoutEffect, useMemo, useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';
import { LoadingScreen } from '#core/LoadingScreen.tsx';
import { lazy } from '#core/lazy.tsx';
import { captureChannelAttribution } from '#core/referral/attribution.ts';
import { captureReferralCode } from '#core/referral/referral-code.ts';
import { ACCOUNT_UNAVAILABLE_EVENT } from '#core/request/transport.ts';
import type { ReadyState, SessionGateModel } from './gate.ts';
import { pageKindOf } from './page-kind.ts';
import { SessionContext } from './session.ts';
import { Unavailable } from './Unavailable.tsx';

const AccountManagement = lazy(async () => (await import('./AccountManagement.tsx')).default, <LoadingScreen />);
const LoginScreen = lazy(async () => (await import('./LoginScreen.tsx')).default, <LoadingScreen />);

/** Starts the gate for the page shown. How the visitor came is noted before: the gate hands it over. */
export function askWhoIsThere(gate: SessionGateModel): Promise<void> {
  captureReferralCode();
  captureChannelAttribution();
  return gate.bootstrap(pageKindOf(window.location));
}

/** Shows the workbench once it is known who uses it, and until then what is missing. */
export function SessionGate({ gate, children }: { gate: SessionGateModel; children: ReactNode }) {
  const latest = useSyncExternalStore(gate.subscribe, gate.getSnapshot);
  // Deferred, so that React draws the workbench in short steps; but what was shown ends at once.
  const deferred = useDeferredValue(latest);
  const snapshot = latest.state.kind === 'loading' ? latest : deferred;
  useLocation(); // a step inside the page may lead to a page of another kind
  const page = pageKindOf(window.location);
  useLayoutEffect(() => {
    if (gate.getSnapshot().page !== page) void askWhoIsThere(gate);
  }, [gate, page]);

  useEffect(() => {
    window.addEventListener(ACCOUNT_UNAVAILABLE_EVENT, gate.restartForUnavailableAccount);
    window.addEventListener('kelvo:desktop-revalidated', gate.acceptDesktopRevalidation);
    return () => {
      window.removeEventListener(ACCOUNT_UNAVAILABLE_EVENT, gate.restartForUnavailableAccount);
      window.removeEventListener('kelvo:desktop-revalidated', gate.acceptDesktopRevalidation);
    };
  }, [gate]);

  const { state, busy, errorLine } = snapshot;
  // What was decided for another kind of page admits nobody to this one.
  if (state.kind === 'loading' || snapshot.page !== page) return <LoadingScreen />;
  if (state.kind === 'ready') {
    return (
      <Admitted gate={gate} state={state}>
        {children}
      </Admitted>
    );
  }
  if (state.kind === 'unavailable') return <Unavailable gate={gate} state={state} busy={busy} errorLine={errorLine} />;
  if (state.kind === 'accountManagement') {
    return <AccountManagement gate={gate} state={state} busy={busy} errorLine={errorLine} />;
  }
  return <LoginScreen reason={state.kind} />;
}

function Admitted({ gate, state, children }: { gate: SessionGateModel; state: ReadyState; children: ReactNode }) {
  const { desktopWarning } = state;
  const value = useMemo(
    () => ({
      session: state.session,
      preview: state.preview,
      schoolContext: state.schoolContext,
      availableAccounts: state.availableAccounts,
      initialClasses: state.initialClasses,
      initialClassesAccountId: state.initialClassesAccountId,
      updateSessionProfile: gate.updateSessionProfile,
      refreshSession: gate.refreshSession,
    }),
    [gate, state],
  );
  return (
    <SessionContext value={value}>
      {desktopWarning && (
        // It may hang there all day: so small that it covers nothing of the top bar.
        <p
          role="status"
          className="pointer-events-none fixed top-0 right-4 z-70 rounded-b-control border border-warn/45 border-t-0 bg-warn-soft px-2.5 text-note text-warn"
        >
          {desktopWarning}
        </p>
      )}
      {children}
    </SessionContext>
  );
}
