/*
 * Calls the service for resources that a circle shares: listing, editing, submission, moderation,
 * reports and recommendation to the public. The paths are built in layers, from the circle to the
 * resource to its files or submissions, and each id is encoded on the way. Calls that send a body
 * pass through `send`, the others go straight to `request`. Typed answers are casts, so an answer
 * of another shape is not noticed here. File contents take another way: the browser fetches them
 * from a link.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/data-client.ts';
import type {
  CircleResource,
  CircleResourceCategory,
  CircleResourceFields,
  CircleResourceFile,
  CircleResourceModerationQueue,
  CircleResourcePage,
  CircleResourceReportReason,
  CircleResourceReuseMetrics,
  PublicRecommendation,
  PublicRecommendationFields,
} from '../contract/circle-resources.ts';

const request = createDataClient('学校圈资源服务暂不可用');
const segment = encodeURIComponent;

/**
 * Exported, so a change to this path reaches callers elsewhere as well as every call below.
 */
export const circleResourcesPath = (circleId: string) => `/api/kelvo/v2/org/circles/${segment(circleId)}/resources`;
const resourcePath = (circleId: string, resourceId: string) =>
  `${circleResourcesPath(circleId)}/${segment(resourceId)}`;

const send = (method: 'POST' | 'PATCH', path: string, body: object) =>
  request(path, { method, body: JSON.stringify(body) });
/**
 * A body is required here, so actions with nothing to say send an empty object.
 */
const post = (path: string, body: object) => send('POST', path, body);

/** What is published in the circle, a page of it. */
export async function listCircleResources(
  circleId: string,
  { keyword, category, offset = 0 }: { keyword?: string; category?: CircleResourceCategory | ''; offset?: number } = {},
  signal?: AbortSignal,
) {
  // Only filters that are set reach the query: an empty category, as a choice of "all" would give,
  // is dropped, and so is offset 0. With keyword 'a' and offset 20 the path ends in
  // `?keyword=a&offset=20`.
  const query = new URLSearchParams();
  if (keyword) query.set('keyword', keyword);
  if (category) query.set('category', category);
  if (offset > 0) query.set('offset', String(offset));
  const path = circleResourcesPath(circleId);
  // The question mark is added only when there is a query. The signal lets a caller abandon a list
  // that is no longer wanted.
  return (await request(query.size > 0 ? `${path}?${query}` : path, { signal })) as CircleResourcePage;
}

export const listMyCircleResources = async (circleId: string, signal?: AbortSignal) =>
  (await request(`${circleResourcesPath(circleId)}/mine`, { signal })) as CircleResourcePage;

/** Refused for whoever may not moderate. */
export const getCircleResourceModeration = async (circleId: string, signal?: AbortSignal) =>
  (await request(`${circleResourcesPath(circleId)}/moderation`, { signal })) as CircleResourceModerationQueue;

/**
 * The type allows only periods of 7 or 30 days, so the number goes into the query without
 * encoding.
 */
export const getCircleResourceReuseMetrics = async (circleId: string, days: 7 | 30, signal?: AbortSignal) =>
  (await request(`${circleResourcesPath(circleId)}/reuse-metrics?days=${days}`, {
    signal,
  })) as CircleResourceReuseMetrics;

export const createCircleResource = async (circleId: string, fields: CircleResourceFields) =>
  (await post(circleResourcesPath(circleId), fields)) as CircleResource;

/** Opens a returned one for changes again, also without any. */
export const updateCircleResource = (circleId: string, resourceId: string, fields: Partial<CircleResourceFields>) =>
  send('PATCH', resourcePath(circleId, resourceId), fields);

/**
 * Removes one file by its id; the resource itself has no delete call here.
 */
export const deleteCircleResourceFile = (circleId: string, resourceId: string, fileId: string) =>
  request(`${resourcePath(circleId, resourceId)}/files/${segment(fileId)}`, { method: 'DELETE' });

/**
 * The confirmation is always sent as true and not asked for here, so the caller must obtain it
 * from the user before calling.
 */
export const submitCircleResource = (circleId: string, resourceId: string) =>
  post(`${resourcePath(circleId, resourceId)}/submit`, { privacyConfirmed: true });

export const withdrawCircleResource = (circleId: string, resourceId: string) =>
  post(`${resourcePath(circleId, resourceId)}/withdraw`, {});

/** `selfReviewConfirmed`: a manager publishes her own, and answers for it. */
export const approveCircleResource = (circleId: string, resourceId: string, selfReviewConfirmed = false) =>
  post(`${resourcePath(circleId, resourceId)}/approve`, { selfReviewConfirmed });

/**
 * Rejecting and taking down both carry a reason, but they are separate actions with separate
 * paths.
 */
export const rejectCircleResource = (circleId: string, resourceId: string, reason: string) =>
  post(`${resourcePath(circleId, resourceId)}/reject`, { reason });

export const takeDownCircleResource = (circleId: string, resourceId: string, reason: string) =>
  post(`${resourcePath(circleId, resourceId)}/take-down`, { reason });

export const reportCircleResource = (
  circleId: string,
  resourceId: string,
  report: { reason: CircleResourceReportReason; description: string },
) => post(`${resourcePath(circleId, resourceId)}/reports`, report);

/**
 * A report is addressed under the circle and not under its resource, so the report's id is enough.
 * RESOLVED is the one outcome that can be sent from here.
 */
export const resolveCircleResourceReport = (circleId: string, reportId: string) =>
  post(`${circleResourcesPath(circleId)}/reports/${segment(reportId)}/resolve`, { resolution: 'RESOLVED' });

/**
 * The answer may be null, which callers have to handle. This path is singular, while creating and
 * withdrawing use the plural `public-submissions`.
 */
export const getPublicRecommendation = async (circleId: string, resourceId: string, signal?: AbortSignal) =>
  (await request(`${resourcePath(circleId, resourceId)}/public-submission`, { signal })) as PublicRecommendation | null;

export const createPublicRecommendation = async (
  circleId: string,
  resourceId: string,
  fields: PublicRecommendationFields,
) => (await post(`${resourcePath(circleId, resourceId)}/public-submissions`, fields)) as PublicRecommendation;

/**
 * Needs the id of the submission besides that of the resource, and returns the recommendation as
 * the service answers it.
 */
export const withdrawPublicRecommendation = async (circleId: string, resourceId: string, submissionId: string) =>
  (await post(
    `${resourcePath(circleId, resourceId)}/public-submissions/${segment(submissionId)}/withdraw`,
    {},
  )) as PublicRecommendation;

/** A plain link: the browser sends the session by itself. */
export const circleResourceFileUrl = (circleId: string, resourceId: string, fileId: string, download = false) =>
  `${resourcePath(circleId, resourceId)}/files/${segment(fileId)}/content${download ? '?download=1' : ''}`;

/**
 * Starts a download through a temporary link and returns at once. The caller learns neither when
 * the transfer ends nor whether it failed.
 */
export function downloadCircleResourceFile(circleId: string, resourceId: string, file: CircleResourceFile): void {
  const link = document.createElement('a');
  link.href = circleResourceFileUrl(circleId, resourceId, file.id, true);
  // Suggests the file's own name; the address ends in `/content` and would make a poor one.
  link.download = file.name;
  link.hidden = true;
  document.body.append(link);
  link.click();
  // The link is needed only for the click, so it is removed at once and repeated downloads leave
  // nothing in the page.
  link.remove();
}

/**
 * Each call gives a new key. Whoever repeats an upload under the same key has to keep the first
 * one instead of calling again.
 */
export const newUploadIdempotencyKey = () => `circle-resource-${randomUuidV4()}`;
