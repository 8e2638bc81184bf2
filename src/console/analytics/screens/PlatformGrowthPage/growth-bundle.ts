/*
 * Loads the five reports of the overview side by side under one abort signal, each but the growth
 * report over the same 30 days. Growth is required; the others may fail one by one.
 */
import {
  fetchErrorSummary,
  fetchFeatureUsage,
  fetchFunnels,
  fetchPlatformGrowth,
  fetchRevenueSummary,
} from '../../../client/platform-api.ts';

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
  // allSettled never rejects, so the failure of the growth request has to be thrown on by hand.
  // Otherwise the caller would not learn of it.
  if (growth.status === 'rejected') throw growth.reason;
  return {
    growth: growth.value,
    usage: valueOrNull(usage),
    revenue: valueOrNull(revenue),
    errors: valueOrNull(errors),
    funnels: valueOrNull(funnels),
  };
}

/**
 * Derived from the function, so a report added there is part of the type at once.
 */
export type GrowthBundle = Awaited<ReturnType<typeof loadGrowthBundle>>;

const valueOrNull = <Value>(result: PromiseSettledResult<Value>) =>
  result.status === 'fulfilled' ? result.value : null;
