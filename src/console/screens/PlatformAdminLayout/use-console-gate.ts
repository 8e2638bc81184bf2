import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { forgetUnsavedWork, hasUnsavedWork, useUnsavedWork } from '#core/page/unsaved-work.ts';
import { onServiceBack } from '#core/request/connection.ts';
import { hasStatus, isAbortError, messageOf } from '#core/request/errors.ts';
import { CONSOLE_CLOSED_EVENT, isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { useLatest } from '#core/use-latest.ts';
import { grantAdminSession } from '../../client/console-management.ts';
import { fetchPlatformAccess } from '../../client/platform-api.ts';
import type { PlatformAccess } from '../../contract/access.ts';
import { ACCESS_REFRESH_EVENT } from '../../parts/platform-access.ts';

export type ConsoleGateState =
  | { kind: 'loading' }
  /** `mayReturn`: only her sign-in has ended. */
  | { kind: 'forbidden'; mayReturn?: boolean }
  | { kind: 'error'; message: string }
  | { kind: 'ready'; access: PlatformAccess };

const gateOf = (access: PlatformAccess): ConsoleGateState =>
  access.canRead ? { kind: 'ready', access } : { kind: 'forbidden' };

function gateOfFailure(error: unknown): ConsoleGateState {
  if (hasStatus(error, 401, 403)) {
    return { kind: 'forbidden', mayReturn: error.status === 401 };
  }
  return { kind: 'error', message: messageOf(error, '平台后台暂不可用') };
}

const isOpen = (state: ConsoleGateState): state is { kind: 'ready'; access: PlatformAccess } =>
  state.kind === 'ready' && state.access.adminSessionActive === true;

/** How long until the end of the console session is looked for, at `now`; the last such look was at `lastLook`. */
export function untilNextLook(expiresAt: string, now: number, lastLook: number): number {
  // The device's clock may be hours ahead: then the end seems to lie behind, and stays there.
  return Math.max(0, Date.parse(expiresAt) - now, lastLook + 30_000 - now) + 100;
}

/** Whether the operator may enter now: read at each step, and again when her time is over. */
export function useConsoleGate() {
  const { session } = useSession();
  const { pathname } = useLocation();
  const [state, setState] = useState<ConsoleGateState>({ kind: 'loading' });
  const [reads, setReads] = useState(0);
  /** Her access when she was last inside: the page that she had there stays, hidden, until she may go on. */
  const [entered, setEntered] = useState<PlatformAccess | null>(null);
  const [holdsWork, setHoldsWork] = useState(false);
  const reading = useRef<AbortController>(null);
  const lastLook = useRef(0);
  const userId = isDemoBuild ? undefined : session?.id;

  const isInside = !isDemoBuild && isOpen(state);
  useUnsavedWork(holdsWork && entered !== null && !isInside);

  const follow = useLatest((next: ConsoleGateState) => {
    const access = isOpen(next) ? next.access : null;
    if (access?.userId && entered && !isInside && access.userId !== userId) {
      // Another operator has signed in in this browser: what is written there is not hers.
      forgetUnsavedWork();
      window.location.reload();
      return;
    }
    setHoldsWork(hasUnsavedWork());
    if (access) setEntered(access);
    else if (next.kind === 'forbidden' && !next.mayReturn) setEntered(null);
    setState(next);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each page, and each wish, reads it again
  useEffect(() => {
    if (!userId) return;
    const run = new AbortController();
    reading.current = run;
    fetchPlatformAccess(run.signal)
      .then(gateOf, (error) => (isAbortError(error) ? null : gateOfFailure(error)))
      .then((next) => next && !run.signal.aborted && follow(next));
    return () => run.abort();
  }, [userId, pathname, reads]);

  useEffect(() => {
    const expiresAt = state.kind === 'ready' && state.access.adminSessionExpiresAt;
    if (!expiresAt) return;
    const look = () => {
      lastLook.current = Date.now();
      setReads((count) => count + 1);
    };
    const timer = setTimeout(look, untilNextLook(expiresAt, Date.now(), lastLook.current));
    return () => clearTimeout(timer);
  }, [state]);

  useEffect(() => {
    const readAgain = () => setReads((count) => count + 1);
    const events = [ACCESS_REFRESH_EVENT, CONSOLE_CLOSED_EVENT];
    for (const event of events) window.addEventListener(event, readAgain);
    const stopWaiting = onServiceBack(readAgain);
    return () => {
      for (const event of events) window.removeEventListener(event, readAgain);
      stopWaiting();
    };
  }, []);

  const retry = useCallback(() => {
    setState({ kind: 'loading' });
    setReads((count) => count + 1);
  }, []);

  async function enter(proofToken: string) {
    const access = await grantAdminSession(proofToken);
    reading.current?.abort(); // it was asked before, and would say that the console is closed
    follow(gateOf(access));
  }

  return { state: isDemoBuild ? ({ kind: 'forbidden' } as const) : state, isInside, entered, retry, enter };
}
