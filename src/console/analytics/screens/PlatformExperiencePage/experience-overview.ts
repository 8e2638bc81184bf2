/*
 * Loads the five sources of the summary at once and turns each outcome into either data or an
 * error text. One answer is enough for a result; if all five fail, the load itself is rejected, so
 * the caller can offer a retry for the whole.
 */
import { messageOf } from '#core/request/errors.ts';
import { fetchErrorSummary, fetchFeatureUsage, fetchFunnels } from '../../../client/platform-api.ts';
import { beijingToday } from '../../../model/formats.ts';
import { fetchPerformanceOverview } from '../../client/performance-api.ts';
import { fetchTrafficOverview } from '../../client/traffic-api.ts';
import type { ErrorSummary } from '../../contract/errors.ts';
import type { UsageEventAggregate } from '../../contract/features.ts';
import type { FunnelReport } from '../../contract/funnels.ts';
import type { PerformanceOverview } from '../../contract/performance.ts';
import type { TrafficOverview } from '../../contract/traffic.ts';

/** What one source says, or why it doesn't. */
export type ExperienceSource<Data> = { data: Data; error?: never } | { data?: never; error: string };

export interface ExperienceOverview {
  traffic: ExperienceSource<TrafficOverview>;
  performance: ExperienceSource<PerformanceOverview>;
  usage: ExperienceSource<UsageEventAggregate>;
  errors: ExperienceSource<ErrorSummary>;
  funnels: ExperienceSource<FunnelReport>;
}

/**
 * Gives exactly one of the two fields, which lets a reader tell the variants apart by error alone.
 * The fixed text is the fallback handed to messageOf.
 */
const sourceOf = <Data>(result: PromiseSettledResult<Data>): ExperienceSource<Data> =>
  result.status === 'fulfilled' ? { data: result.value } : { error: messageOf(result.reason, '数据源暂不可用') };

/** Five sources side by side. Only when none of them answers there is nothing to show. */
export async function loadExperienceOverview(signal: AbortSignal): Promise<ExperienceOverview> {
  // allSettled waits for all five and doesn't reject when one does. The windows differ on purpose
  // of each call: 30 days for usage and funnels, 7 for errors, today's date in Beijing for
  // performance.
  const results = await Promise.allSettled([
    fetchTrafficOverview(signal),
    fetchPerformanceOverview(beijingToday(), 0, signal),
    fetchFeatureUsage(30, signal),
    fetchErrorSummary(7, signal),
    fetchFunnels({ entryDays: 30, completionDays: 30 }, signal),
  ]);
  // Names go by position, so their order must follow that of the calls above.
  const [traffic, performance, usage, errors, funnels] = results;
  // The second condition follows from the first; it is there for the type checker, which needs it
  // before reason can be read.
  if (results.every(({ status }) => status === 'rejected') && traffic.status === 'rejected') {
    // The original error is thrown, so its status is kept. The new one steps in just when the
    // reason is null or undefined.
    throw traffic.reason ?? new Error('体验数据暂不可用');
  }
  return {
    traffic: sourceOf(traffic),
    performance: sourceOf(performance),
    usage: sourceOf(usage),
    errors: sourceOf(errors),
    funnels: sourceOf(funnels),
  };
}
