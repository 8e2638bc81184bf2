import { useEffect, useState } from 'react';
import { hasStatus, isAbortError, messageOf } from '#core/request/errors.ts';
import {
  fetchErrorSummary,
  fetchFeatureUsage,
  fetchFunnels,
  fetchPlatformGrowth,
  fetchRevenueSummary,
} from '../../../client/platform-api.ts';
import type { PanelState } from '../../../parts/widgets/use-panel-state.ts';

const DAYS = 30;

/** All that the overview shows. What could not be read beside the growth is null. */
export async function loadGrowthBundle(signal: AbortSignal) {
  const [growth, usage, revenue, errors, funnels] = await Promise.allSettled([
    fetchPlatformGrowth(signal),
    fetchFeatureUsage(DAYS, signal),
    fetchRevenueSummary(DAYS, signal),
    fetchErrorSummary(DAYS, signal),
    fetchFunnels({ entryDays: DAYS, completionDays: DAYS }, signal),
  ]);
  if (growth.status === 'rejected') throw growth.reason;
  return {
    growth: growth.value,
    usage: valueOrNull(usage),
    revenue: valueOrNull(revenue),
    errors: valueOrNull(errors),
    funnels: valueOrNull(funnels),
  };
}

export type GrowthBundle = Awaited<ReturnType<typeof loadGrowthBundle>>;

const valueOrNull = <Value>(result: PromiseSettledResult<Value>) =>
  result.status === 'fulfilled' ? result.value : null;

/** Read anew with each reload; what is shown stays until then. */
export function useGrowthBundle(reloads: number): PanelState<GrowthBundle> {
  const [state, setState] = useState<PanelState<GrowthBundle>>({ kind: 'loading' });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each reload reads again
  useEffect(() => {
    const request = new AbortController();
    loadGrowthBundle(request.signal).then(
      (data) => request.signal.aborted || setState({ kind: 'ready', data }),
      (error) => {
        if (request.signal.aborted || isAbortError(error)) return;
        const isForbidden = hasStatus(error, 403);
        setState(
          isForbidden ? { kind: 'forbidden' } : { kind: 'error', message: messageOf(error, '平台数据暂不可用') },
        );
      },
    );
    return () => request.abort();
  }, [reloads]);
  return state;
}
