/*
 * Reads the location overview while it is shown and keeps the last result for a minute. Hiding the
 * page or raising `reloads` aborts a running request, and the effect then decides between the kept
 * result and a new read.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { fetchUserLocations } from '../../../client/platform-api.ts';
import type { UserLocationOverview } from '../../contract/locations.ts';

export type UserLocationsState =
  { kind: 'loading' } | { kind: 'ready'; overview: UserLocationOverview } | { kind: 'error'; message: string };

const FRESH_MS = 60_000;

/** Where the teachers are, read while it `isShown`: at most once a minute, unless the page `forget`s what it knows. */
export function useUserLocations(isShown: boolean, reloads: number) {
  const known = useRef<{ overview: UserLocationOverview; at: number }>(null);
  const [state, setState] = useState<UserLocationsState>({ kind: 'loading' });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each reload asks again
  useEffect(() => {
    if (!isShown) return;
    // A raised `reloads` alone still gets the kept result within the minute; only after `forget`
    // does it ask the server again.
    if (known.current && Date.now() - known.current.at < FRESH_MS) {
      setState({ kind: 'ready', overview: known.current.overview });
      return;
    }
    const request = new AbortController();
    setState({ kind: 'loading' });
    fetchUserLocations(request.signal).then(
      (overview) => {
        // A late answer must not overwrite the state or the kept result of a newer run.
        if (request.signal.aborted) return;
        known.current = { overview, at: Date.now() };
        setState({ kind: 'ready', overview });
      },
      (error) => {
        if (request.signal.aborted || isAbortError(error)) return;
        setState({ kind: 'error', message: messageOf(error, '用户分布暂时无法读取') });
      },
    );
    return () => request.abort();
  }, [isShown, reloads]);

  // Starts no read itself: the state stays 'loading' until `isShown` or `reloads` changes, so the
  // caller has to change one of them too.
  const forget = useCallback(() => {
    known.current = null;
    setState({ kind: 'loading' });
  }, []);
  return { state, forget };
}
