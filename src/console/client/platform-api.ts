/*
 * Reads the platform's users, growth, usage, funnels, errors, revenue and invitations, and also
 * annotates users and exports them as CSV. Reads run through read, which puts prefix and query
 * together and casts the answer to the type its caller declares. Optional filters first pass
 * filled or chosen, which drop what chooses nothing; paging is added outside them, so that an
 * offset of 0 survives. The export has its own file client and checks the headers of the answer
 * itself.
 */
import { createDataClient, createFileClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import type { ErrorGroupDetail, ErrorSummary } from '../analytics/contract/errors.ts';
import type {
  FeatureAnalysisDetail,
  FeatureAnalysisReport,
  UsageEventAggregate,
  UsageEventDetail,
} from '../analytics/contract/features.ts';
import type { FunnelReport, FunnelStageUserPage } from '../analytics/contract/funnels.ts';
import type { ChannelAttribution, GrowthDetail, GrowthSeries, PlatformGrowth } from '../analytics/contract/growth.ts';
import type {
  LocationFilter,
  LocationUserDetail,
  LocationUserPage,
  UserLocationOverview,
} from '../analytics/contract/locations.ts';
import type { RevenueDetail, RevenueSummary } from '../analytics/contract/revenue.ts';
import type { PlatformAccess } from '../contract/access.ts';
import type { ManualTag, PlatformUserDetail, PlatformUserList, UserNote } from '../contract/people.ts';
import type { InvitationLinkPage, InvitationOverview } from '../contract/referrals.ts';

const PLATFORM = '/api/kelvo/v1/platform';
const request = createDataClient('平台数据暂不可用');
/** The page itself says what went wrong. */
const download = createFileClient('用户列表导出暂不可用', () => {});

type Parameters = Record<string, string | number | undefined>;

/**
 * An undefined value would be written out as the word 'undefined', so optional parameters have to
 * pass filled or chosen first. A space becomes a plus sign: { message: 'a b', days: 7 } gives
 * ?message=a+b&days=7.
 */
const withQuery = (path: string, parameters: Parameters) =>
  `${path}?${new URLSearchParams(Object.entries(parameters).map(([name, value]) => [name, String(value)]))}`;

/**
 * An empty parameters object would still add a bare question mark, so callers with nothing to ask
 * leave it undefined. Answer is mostly inferred from the caller's return type, and nothing
 * compares it with the data at run time.
 */
async function read<Answer = unknown>(path: string, signal?: AbortSignal, parameters?: Parameters): Promise<Answer> {
  return (await request(PLATFORM + (parameters ? withQuery(path, parameters) : path), { signal })) as Answer;
}

/** Without what says nothing. */
const filled = (parameters: Parameters): Parameters =>
  Object.fromEntries(Object.entries(parameters).filter(([, value]) => Boolean(value)));

/** The same for choices, in which "ALL" chooses nothing. */
const chosen = (choices: Parameters): Parameters =>
  Object.fromEntries(Object.entries(filled(choices)).filter(([, value]) => value !== 'ALL'));

/**
 * Keeps a value within one part of a path: '7/8' becomes 7%2F8. In userFilter the filter field of
 * the same name hides this function.
 */
const segment = encodeURIComponent;

export function fetchPlatformAccess(signal?: AbortSignal): Promise<PlatformAccess> {
  return read('/access', signal);
}

export interface PlatformUserFilter {
  query?: string;
  plan?: string;
  activation?: string;
  segment?: string;
}

/**
 * query passes only filled, because 'ALL' can be a word to search for; in the other three it means
 * no choice. With 'ALL' for both plan and query, only query=ALL remains.
 */
const userFilter = ({ query, plan, activation, segment }: PlatformUserFilter): Parameters => ({
  ...filled({ query }),
  ...chosen({ plan, activation, segment }),
});

export function listPlatformUsers(
  { limit = 50, offset = 0, ...filter }: PlatformUserFilter & { limit?: number; offset?: number } = {},
  signal?: AbortSignal,
): Promise<PlatformUserList> {
  // limit and offset join after the filtering; filled would drop the offset=0 of the first page.
  return read('/users', signal, { ...userFilter(filter), limit, offset });
}

export function fetchPlatformUser(userId: string | number, signal?: AbortSignal): Promise<PlatformUserDetail> {
  return read(`/users/${segment(userId)}`, signal);
}

/**
 * kind serves twice: 'tag' gives the path part tags and the value platform-tag for writeHeaders.
 * The two callers answer for the shape of the body.
 */
async function annotate<Answer>(userId: string | number, kind: 'tag' | 'note', body: object) {
  return (await request(`${PLATFORM}/users/${segment(userId)}/${kind}s`, {
    method: 'POST',
    headers: writeHeaders(`platform-${kind}`),
    body: JSON.stringify(body),
  })) as Answer;
}

export function setPlatformUserTag({
  userId,
  name,
  enabled,
}: {
  userId: string | number;
  name: string;
  enabled: boolean;
}): Promise<{ tag?: ManualTag; changed: boolean }> {
  return annotate(userId, 'tag', { name, enabled });
}

export function addPlatformUserNote({ userId, note }: { userId: string | number; note: string }): Promise<UserNote> {
  return annotate(userId, 'note', { note });
}

export interface PlatformUserExport {
  blob: Blob;
  filename: string;
  /**
   * As declared by the service in a header; the rows in the blob aren't counted.
   */
  rowCount: number;
}

/**
 * Takes the same filter as the user list but no paging. The type of the answer is checked first,
 * then its row count, and a failure of either throws; an unfit filename only falls back to the
 * usual one.
 */
export async function exportPlatformUsersCsv({
  columns,
  ...filter
}: PlatformUserFilter & { columns: readonly string[] }): Promise<PlatformUserExport> {
  // The prefix is added here because download bypasses read. Columns go as one value, so ['id',
  // 'name'] is sent as columns=id%2Cname.
  const path = withQuery(`${PLATFORM}/users/export`, { ...userFilter(filter), columns: columns.join(',') });
  const { file, response } = await download(path, { headers: { Accept: 'text/csv' } });
  // Without this check a JSON answer could be handed on as if it were the CSV. Only the start is
  // compared, so a charset may follow.
  if (!/^text\/csv/i.test(response.headers.get('Content-Type') ?? ''))
    throw new Error('导出服务返回了无法识别的文件格式');
  // A missing header becomes empty text, which the digits test refuses. Number('') alone would be
  // 0 and pass for an export without rows.
  const rowCount = response.headers.get('X-Exported-Rows') ?? '';
  // Digits alone rule out 1.5, -1 and 1e3; the second test rules out counts above 2^53 - 1, which
  // a number can't hold exactly. 0 is a valid count.
  if (!/^\d+$/.test(rowCount) || !Number.isSafeInteger(Number(rowCount))) throw new Error('导出结果缺少记录数');
  // A name with a space, slash or percent sign doesn't match. exec then gives null, and the empty
  // list leaves filename undefined.
  const [, filename] = /filename="([A-Za-z0-9._-]+)"/i.exec(response.headers.get('Content-Disposition') ?? '') ?? [];
  return { blob: file, filename: filename ?? 'platform-users.csv', rowCount: Number(rowCount) };
}

export const fetchPlatformGrowth = (signal?: AbortSignal) => read<PlatformGrowth>('/growth', signal);

export function fetchGrowthDetail(series: GrowthSeries, date: string, signal?: AbortSignal): Promise<GrowthDetail> {
  return read('/growth/detail', signal, { series, date });
}

/**
 * Names no answer type, so callers get unknown and have to narrow it themselves.
 */
export const fetchActivationOverview = (signal?: AbortSignal) => read('/activation', signal);

export function fetchChannelAttribution(windowDays = 30, signal?: AbortSignal): Promise<ChannelAttribution> {
  return read('/channel-attribution', signal, { windowDays });
}

export const fetchUserLocations = (signal?: AbortSignal): Promise<UserLocationOverview> => read('/locations', signal);

export function listLocationUsers(
  limit = 50,
  offset = 0,
  { province, city, region }: LocationFilter = {},
  signal?: AbortSignal,
): Promise<LocationUserPage> {
  // Places pass filled but not chosen, so 'ALL' would be sent as the name of a place.
  return read('/locations/users', signal, { limit, offset, ...filled({ province, city, region }) });
}

export function fetchLocationUser(userId: string | number, signal?: AbortSignal): Promise<LocationUserDetail> {
  return read(`/locations/users/${segment(userId)}`, signal);
}

export function fetchFeatureUsage(days: number, signal?: AbortSignal): Promise<UsageEventAggregate> {
  return read('/feature-usage', signal, { days });
}

export function fetchFeatureUsageDetail(
  eventName: string,
  days: number,
  signal?: AbortSignal,
): Promise<UsageEventDetail> {
  return read('/feature-usage/detail', signal, { eventName, days });
}

export function fetchFeatureAnalysis(days: number, signal?: AbortSignal): Promise<FeatureAnalysisReport> {
  return read('/feature-analysis', signal, { days });
}

/**
 * limit and offset have no defaults here, unlike in the user lists, so each caller sets its own
 * page size.
 */
export function fetchFeatureAnalysisDetail(
  { key, days, limit, offset }: { key: string; days: number; limit: number; offset: number },
  signal?: AbortSignal,
): Promise<FeatureAnalysisDetail> {
  return read(`/feature-analysis/features/${segment(key)}`, signal, { days, limit, offset });
}

export interface FunnelFilter {
  entryDays?: number;
  completionDays?: number;
  registrationMethod?: string;
  plan?: string;
  workspaceKind?: string;
}

/**
 * The day counts are filtered too, so 0 is the same as leaving them out: { entryDays: 0, plan:
 * 'FREE' } sends only plan=FREE.
 */
const funnelFilter = ({ entryDays, completionDays, registrationMethod, plan, workspaceKind }: FunnelFilter) =>
  chosen({ entryDays, completionDays, registrationMethod, plan, workspaceKind });

export function fetchFunnels(filter: FunnelFilter = {}, signal?: AbortSignal): Promise<FunnelReport> {
  const parameters = funnelFilter(filter);
  // An empty object is truthy, and read would turn it into '/funnels?'; undefined keeps the plain
  // path.
  return read('/funnels', signal, Object.keys(parameters).length > 0 ? parameters : undefined);
}

export function listFunnelStageUsers(
  {
    funnelKey,
    stageKey,
    outcome = 'reached',
    limit = 50,
    offset = 0,
    ...filter
  }: FunnelFilter & { funnelKey: string; stageKey: string; outcome?: string; limit?: number; offset?: number },
  signal?: AbortSignal,
): Promise<FunnelStageUserPage> {
  // Only the filter can lose fields. Both keys, the outcome and the paging are sent as given, an
  // offset of 0 included.
  return read('/funnels/users', signal, { ...funnelFilter(filter), funnelKey, stageKey, outcome, limit, offset });
}

export function fetchErrorSummary(days: number, signal?: AbortSignal): Promise<ErrorSummary> {
  return read('/errors', signal, { days });
}

export function fetchErrorDetail(
  { message, route, days }: { message: string; route?: string; days: number },
  signal?: AbortSignal,
): Promise<ErrorGroupDetail> {
  // An empty route and an absent one send the same request, while message is sent even when empty.
  return read('/errors/detail', signal, { message, days, ...filled({ route }) });
}

export function fetchRevenueSummary(days: number, signal?: AbortSignal): Promise<RevenueSummary> {
  return read('/revenue', signal, { days });
}

/**
 * date and packageCode narrow the detail independently: one, both or neither may be given.
 */
export function fetchRevenueDetail(
  { date, packageCode }: { date?: string; packageCode?: string },
  days: number,
  signal?: AbortSignal,
): Promise<RevenueDetail> {
  return read('/revenue/detail', signal, { days, ...filled({ date, packageCode }) });
}

export function fetchInvitationOverview(days = 30, signal?: AbortSignal): Promise<InvitationOverview> {
  return read('/invitations/overview', signal, { days });
}

export function listInvitationLinks(
  { days = 30, query = '', limit = 50, offset = 0 }: { days?: number; query?: string; limit?: number; offset?: number },
  signal?: AbortSignal,
): Promise<InvitationLinkPage> {
  // Nothing passes filled here, so an empty query is sent too: the defaults give
  // days=30&query=&limit=50&offset=0.
  return read('/invitations/links', signal, { days, query, limit, offset });
}
