import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { isAbortError, KelvoApiError, messageOf } from '#core/request/errors.ts';
import { useSession } from '#core/session/session.ts';
import { grantAdminSession } from '../../client/console-management.ts';
import { fetchPlatformAccess } from '../../client/platform-api.ts';
import type { PlatformAccess } from '../../contract/access.ts';
import { ACCESS_REFRESH_EVENT } from '../../parts/platform-access.ts';

export type ConsoleGateState =
  | { kind: 'loading' }
  | { kind: 'forbidden' }
  | { kind: 'error'; message: string }
  | { kind: 'ready'; access: PlatformAccess };

const gateOf = (access: PlatformAccess): ConsoleGateState =>
  access.canRead ? { kind: 'ready', access } : { kind: 'forbidden' };

function gateOfFailure(error: unknown): ConsoleGateState {
  if (error instanceof KelvoApiError && [401, 403].includes(error.status)) return { kind: 'forbidden' };
  return { kind: 'error', message: messageOf(error, '平台后台暂不可用') };
}

/** How long until the end of the console session is looked for, at `now`; the last such look was at `lastLook`. */
export function untilNextLook(expiresAt: string, now: number, lastLook: number): number {
  // The device's clock may be hours ahead: then the end seems to lie behind, and stays there.
  return Math.max(0, Date.parse(expiresAt) - now, lastLook + 30_000 - now) + 100;
}

/** Whether the operator may enter now: read at each step, and again when her time is over. */
export function useConsoleGate() {
  const { session, preview } = useSession();
  const { pathname } = useLocation();
  const [state, setState] = useState<ConsoleGateState>({ kind: 'loading' });
  const [reads, setReads] = useState(0);
  const reading = useRef<AbortController>(null);
  const lastLook = useRef(0);
  const userId = preview ? undefined : session?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each page, and each wish, reads it again
  useEffect(() => {
    if (!userId) return;
    const run = new AbortController();
    reading.current = run;
    fetchPlatformAccess(run.signal)
      .then(gateOf, (error) => (isAbortError(error) ? null : gateOfFailure(error)))
      .then((next) => next && !run.signal.aborted && setState(next));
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
    window.addEventListener(ACCESS_REFRESH_EVENT, readAgain);
    return () => window.removeEventListener(ACCESS_REFRESH_EVENT, readAgain);
  }, []);

  const retry = useCallback(() => {
    setState({ kind: 'loading' });
    setReads((count) => count + 1);
  }, []);

  async function enter(proofToken: string) {
    const access = await grantAdminSession(proofToken);
    reading.current?.abort(); // it was asked before, and would say that the console is closed
    setState(gateOf(access));
  }

  return { state: preview ? ({ kind: 'forbidden' } as const) : state, retry, enter };
}
