/*
 * Reads the behavior reports for the console: event paths, daily retention, and weekly retention
 * with the users behind it. Each function builds its address with `withQuery`, sends it through a
 * client that carries its own failure text, and casts the answer to the contract type. An optional
 * `signal` lets the caller abort.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type {
  BehaviorPathReport,
  DailyRetentionReport,
  WeeklyBasis,
  WeeklyOutcome,
  WeeklyRetentionReport,
  WeeklyRetentionUserPage,
} from '../contract/behavior.ts';

const BEHAVIOR = '/api/kelvo/v1/platform/behavior';

type Parameters = Record<string, string | number>;

/**
 * Numbers become strings and values are URL-encoded: '/retention/weekly' with basis 'registration'
 * and weeks 12 ends in `/retention/weekly?basis=registration&weeks=12`.
 */
const withQuery = (path: string, parameters: Parameters) =>
  `${BEHAVIOR}${path}?${new URLSearchParams(Object.entries(parameters).map(([name, value]) => [name, String(value)]))}`;

const requestPaths = createDataClient('行为分析暂不可用');
const requestRetention = createDataClient('行为留存分析暂不可用');
/**
 * Shared by the weekly report and its user list, so both fail with the same text.
 */
const requestWeekly = createDataClient('周留存热力图暂不可用');

export async function fetchBehaviorPaths(
  { days, depth, limit, entryEvent }: { days: number; depth: number; limit: number; entryEvent: string },
  signal?: AbortSignal,
) {
  const named = entryEvent.trim();
  // A name of blanks trims to an empty string, which is falsy; spreading it adds nothing, so the
  // parameter is left out rather than sent empty.
  const path = withQuery('/paths', { days, depth, limit, ...(named && { entryEvent: named }) });
  return (await requestPaths(path, { signal })) as BehaviorPathReport;
}

export async function fetchDailyRetention(days: number, eventName: string, signal?: AbortSignal) {
  const named = eventName.trim();
  const path = withQuery('/retention', { days, ...(named && { eventName: named }) });
  return (await requestRetention(path, { signal })) as DailyRetentionReport;
}

export async function fetchWeeklyRetention(basis: WeeklyBasis, weeks: number, signal?: AbortSignal) {
  return (await requestWeekly(withQuery('/retention/weekly', { basis, weeks }), { signal })) as WeeklyRetentionReport;
}

/**
 * `cohortWeek`, `week` and `outcome` together pick one cell of the weekly report and one side of
 * it; `limit` and `offset` page through its users.
 */
export async function listWeeklyRetentionUsers(
  basis: WeeklyBasis,
  cohortWeek: string,
  week: number,
  outcome: WeeklyOutcome,
  limit: number,
  offset: number,
  signal?: AbortSignal,
) {
  const path = withQuery('/retention/weekly/users', { basis, cohortWeek, week, outcome, limit, offset });
  return (await requestWeekly(path, { signal })) as WeeklyRetentionUserPage;
}
