/*
 * Reads traffic for the console: an overview without parameters, and the detail of one hour in
 * pages of 20.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type { TrafficHourDetail, TrafficOverview } from '../contract/traffic.ts';

const TRAFFIC = '/api/kelvo/v1/platform/traffic';
const PAGES_AT_ONCE = 20;
const request = createDataClient('访问流量暂不可用');

export async function fetchTrafficOverview(signal?: AbortSignal) {
  return (await request(`${TRAFFIC}/overview`, { signal })) as TrafficOverview;
}

/**
 * `offset` counts rows, so the third page starts at 40. Date and hour must both be given.
 */
export async function fetchTrafficHourDetail(date: string, hour: number, offset: number, signal?: AbortSignal) {
  const query = new URLSearchParams({ date, hour: `${hour}`, limit: `${PAGES_AT_ONCE}`, offset: `${offset}` });
  return (await request(`${TRAFFIC}/detail?${query}`, { signal })) as TrafficHourDetail;
}
