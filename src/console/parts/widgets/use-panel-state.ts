import { useCallback, useEffect, useMemo, useState } from 'react';
import { hasStatus, isAbortError, messageOf } from '#core/request/errors.ts';

export type PanelState<Data> =
  { kind: 'loading' } | { kind: 'ready'; data: Data } | { kind: 'forbidden' } | { kind: 'error'; message: string };

export type Load<Data> = (signal: AbortSignal) => Promise<Data>;

/**
 * What came of `load` in this `run`; another run begins anew, and nothing of the one before is shown. `forbidden` are the
 * answers that say so.
 */
export function useRun<Data>(
  load: Load<Data>,
  run: object,
  { forbidden, fallback }: { forbidden: number[]; fallback: string },
): PanelState<Data> {
  const [latest, setLatest] = useState<{ run: object; state: PanelState<Data> }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new run loads, not each function that draws it
  useEffect(() => {
    const request = new AbortController();
    const keep = (state: PanelState<Data>) =>
      request.signal.aborted ||
      setLatest((before) => {
        // Read again because the page was hidden for a while: what is typed there outlives a lost connection.
        const stays = state.kind === 'error' && before?.run === run && before.state.kind === 'ready';
        return stays ? before : { run, state };
      });
    load(request.signal).then(
      (data) => keep({ kind: 'ready', data }),
      (error) => {
        if (isAbortError(error)) return;
        const isForbidden = hasStatus(error, ...forbidden);
        keep(isForbidden ? { kind: 'forbidden' } : { kind: 'error', message: messageOf(error, fallback) });
      },
    );
    return () => request.abort();
  }, [run]);

  return latest?.run === run ? latest.state : { kind: 'loading' };
}

/** Reads for a panel of the console. Each change of `dependencies`, and `reload`, shows that it loads again. */
export function usePanelState<Data>(load: Load<Data>, dependencies: readonly unknown[]) {
  const [reloads, setReloads] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the load depends on is named by the caller
  const run = useMemo(() => ({}), [...dependencies, reloads]);
  const state = useRun(load, run, { forbidden: [403], fallback: '平台数据暂不可用' });
  return { state, reload: useCallback(() => setReloads((count) => count + 1), []) };
}
