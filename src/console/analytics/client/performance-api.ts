/*
 * Reads page performance for the console, for a day or for one hour of it. Both answers rank pages
 * 20 at a time, starting at the row `offset`.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type { PerformanceHourDetail, PerformanceOverview } from '../contract/performance.ts';

const PERFORMANCE = '/api/kelvo/v1/platform/performance';
const PAGES_AT_ONCE = 20;
const request = createDataClient('性能数据暂不可用');

/** Without a date it is about today. */
export async function fetchPerformanceOverview(date: string | null, offset: number, signal?: AbortSignal) {
  // A null or empty date is left out of the query altogether.
  const query = new URLSearchParams({ limit: `${PAGES_AT_ONCE}`, offset: `${offset}`, ...(date && { date }) });
  return (await request(`${PERFORMANCE}/overview?${query}`, { signal })) as PerformanceOverview;
}

/**
 * Unlike the overview this needs an explicit date, since an hour alone would not say which day is
 * meant.
 */
export async function fetchPerformanceHourDetail(date: string, hour: number, offset: number, signal?: AbortSignal) {
  const query = new URLSearchParams({ date, hour: `${hour}`, limit: `${PAGES_AT_ONCE}`, offset: `${offset}` });
  return (await request(`${PERFORMANCE}/detail?${query}`, { signal })) as PerformanceHourDetail;
}
