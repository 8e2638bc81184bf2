import { useId, useRef, useState } from 'react';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';

export type PanelState<Data> =
  | { kind: 'loading' }
  | { kind: 'ready'; data: Data }
  | { kind: 'forbidden'; error: unknown; message: string }
  | { kind: 'error'; error: unknown; message: string };

export type Load<Data> = (signal: AbortSignal) => Promise<Data>;

interface Failures {
  /** The answers that say that she may not read it. */
  forbidden?: number[];
  /** Said when the failure has no words of its own. */
  fallback?: string;
}

export const failureState = (
  error: unknown,
  { forbidden = [403], fallback = '平台数据暂不可用' }: Failures,
): PanelState<never> => ({
  kind: hasStatus(error, ...forbidden) ? 'forbidden' : 'error',
  error,
  message: messageOf(error, fallback),
});

/**
 * Reads for a panel of the console. Each change of `dependencies`, and `reload`, shows that it loads again; with
 * `staysMeanwhile` what came of the last reading stays until the next is done.
 */
export function usePanelState<Data>(
  load: Load<Data>,
  dependencies: readonly unknown[],
  { staysMeanwhile = false, ...failures }: Failures & { staysMeanwhile?: boolean } = {},
) {
  const [reloads, setReloads] = useState(0);
  const { data, error } = useLoad([useId(), reloads, ...dependencies], load);
  const shown = useRef<PanelState<Data>>({ kind: 'loading' });

  const failure = error && failureState(error, failures);
  // Read again because the page was hidden for a while: what is typed there outlives a lost connection.
  if (data !== undefined && failure?.kind !== 'forbidden') shown.current = { kind: 'ready', data };
  else if (failure) shown.current = failure;
  else if (!staysMeanwhile) shown.current = { kind: 'loading' };
  return { state: shown.current, reload: () => setReloads((count) => count + 1) };
}
