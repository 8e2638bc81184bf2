import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type PollerOptions, visibilityPoller } from '../../client/visibility-poller.ts';
import { failureState, type PanelState } from '../../parts/widgets/use-panel-state.ts';

/**
 * What `load` says, read anew every minute while the page is seen. `question` names what is asked for: with another one
 * nothing of the last is shown. `onReset` hears of a failure or a new day, which end what was selected.
 */
export function usePolledState<Answer>(
  load: (signal: AbortSignal) => Promise<Answer>,
  question: string,
  {
    fallback,
    onReset,
    followsToday = false,
    dayOf,
  }: PollerOptions<Answer> & { fallback: string; onReset?: (reason: 'failure' | 'day') => void },
) {
  const [latest, setLatest] = useState<{ question: string; state: PanelState<Answer> }>();
  const [isRefreshing, setRefreshing] = useState(false);
  const poller = useRef<ReturnType<typeof visibilityPoller>>(undefined);

  const read = useEffectEvent(load);
  const reset = useEffectEvent((reason: 'failure' | 'day') => onReset?.(reason));
  const keep = useEffectEvent((state: PanelState<Answer>) => {
    setRefreshing(false);
    setLatest({ question, state });
  });
  const fail = useEffectEvent((failure: unknown) => {
    keep(failureState(failure, { forbidden: [401, 403], fallback }));
    reset('failure');
  });
  const day = useEffectEvent((answer: Answer) => dayOf?.(answer) ?? '');
  const hasDay = Boolean(dayOf);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question needs a poller of its own
  useEffect(() => {
    const current = visibilityPoller<Answer>(
      (signal) => read(signal),
      {
        onLoading: () => setRefreshing(true),
        onData: (data) => keep({ kind: 'ready', data }),
        onError: (failure) => fail(failure),
        onDayChange: () => {
          setLatest(undefined);
          reset('day');
        },
      },
      { followsToday, dayOf: hasDay ? (answer) => day(answer) : undefined },
    );
    poller.current = current;
    return current.stop;
  }, [question, followsToday, hasDay]);

  const state: PanelState<Answer> = latest?.question === question ? latest.state : { kind: 'loading' };
  return { state, isRefreshing, refresh: useCallback(() => poller.current?.refresh(), []) };
}
