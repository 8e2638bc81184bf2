/*
 * Reads error groups of one day, and single log entries by filter, for the console. Page sizes are
 * fixed here, so callers pass only an `offset`, which counts rows and not pages.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type { ErrorDayPage, ErrorLogFilters, ErrorLogPage } from '../contract/errors.ts';

const ERRORS = '/api/kelvo/v1/platform/errors';
const GROUPS_AT_ONCE = 20;
const LOGS_AT_ONCE = 50;

const requestDay = createDataClient('错误明细暂不可用');
const requestLogs = createDataClient('受控错误日志暂不可用');

export async function fetchErrorDay(date: string, offset: number, signal?: AbortSignal) {
  // The date is part of the path, not of the query, hence its own encoding. The second page has
  // offset 20.
  const path = `${ERRORS}/days/${encodeURIComponent(date)}?limit=${GROUPS_AT_ONCE}&offset=${offset}`;
  return (await requestDay(path, { signal })) as ErrorDayPage;
}

export async function fetchErrorLogs(
  { days, resolution, offset, route, message }: ErrorLogFilters,
  signal?: AbortSignal,
) {
  const query = new URLSearchParams({ days: `${days}`, resolution, limit: `${LOGS_AT_ONCE}`, offset: `${offset}` });
  // An empty route or message is treated like a missing one and does not narrow the search.
  if (route) query.set('route', route);
  if (message) query.set('message', message);
  return (await requestLogs(`${ERRORS}/logs?${query}`, { signal })) as ErrorLogPage;
}
