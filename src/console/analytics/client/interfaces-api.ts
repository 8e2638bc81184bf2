/*
 * Reads the interface figures for the console: a ranked overview in pages of 20, and the detail of
 * one endpoint. Both describe a window by its length in minutes and its end.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type { InterfaceDetail, InterfaceOrder, InterfaceOverview } from '../contract/interfaces.ts';

const INTERFACES = '/api/kelvo/v1/platform/interfaces';
const INTERFACES_AT_ONCE = 20;
const request = createDataClient('接口监控暂不可用');

/** Without `until` the window ends now. */
export async function fetchInterfaceOverview(
  {
    windowMinutes,
    order,
    offset,
    until,
  }: { windowMinutes: number; order: InterfaceOrder; offset: number; until?: string },
  signal?: AbortSignal,
) {
  // `until` is spread in only when it is set, so the text "undefined" never reaches the query.
  const query = new URLSearchParams({
    windowMinutes: `${windowMinutes}`,
    order,
    limit: `${INTERFACES_AT_ONCE}`,
    offset: `${offset}`,
    ...(until && { until }),
  });
  return (await request(`${INTERFACES}/overview?${query}`, { signal })) as InterfaceOverview;
}

/**
 * Here `until` is required. Passing the `until` of an overview keeps the detail on the same
 * window, even if time has passed since.
 */
export async function fetchInterfaceDetail(
  { windowMinutes, until, endpointId }: { windowMinutes: number; until: string; endpointId: string },
  signal?: AbortSignal,
) {
  const query = new URLSearchParams({ windowMinutes: `${windowMinutes}`, until, endpointId });
  return (await request(`${INTERFACES}/detail?${query}`, { signal })) as InterfaceDetail;
}
