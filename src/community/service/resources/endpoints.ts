/*
 * Binds the routes for a circle's resources, their files and their public recommendations to the
 * functions that do the work. Each route asks for a person and has its ids checked as UUIDs before
 * a handler sees them. The reading routes for lists, moderation and metrics check the standing in
 * the circle right here, because the functions they call get no session; most changes leave that
 * check to the function called.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import type { Api } from '#service/endpoint.ts';
import { FileBody } from '#service/receive-file.ts';
import {
  moderationReason,
  publicRecommendationFields,
  resourceCategories,
  resourceFields,
  resourceFileTypes,
  resourceLimits,
  resourceReport,
} from '../../contract/circle-resources.ts';
import { CIRCLES } from '../circles/endpoints.ts';
import { demandManager, demandMember } from '../circles/standing.ts';
import { readRecommendation, recommendResource, withdrawRecommendation } from '../recommendations/recommendations.ts';
import {
  approveResource,
  createResource,
  rejectResource,
  reportResource,
  resolveReport,
  submitResource,
  takeDownResource,
  updateResource,
  withdrawResource,
} from './change-resources.ts';
import { listOwn, listPublished, readModeration, readReuse } from './read-resources.ts';
import { demandUpload, removeFile, sendResourceFile, storeFile } from './resource-files.ts';

/**
 * Shared route options, spread and extended with a query or body where needed. The const assertion
 * keeps access as the literal 'person' instead of a plain string.
 */
const ofCircle = { access: 'person', params: z.object({ circleId: z.uuid() }) } as const;
const resourceIds = { circleId: z.uuid(), resourceId: z.uuid() };
const ofResource = { access: 'person', params: z.object(resourceIds) } as const;
const ofFile = { access: 'person', params: z.object({ ...resourceIds, fileId: z.uuid() }) } as const;

const text = z.optional(trimmedText(resourceLimits.search, 0));
/**
 * An offset that is missing, negative, fractional or above a million becomes 0 instead of failing
 * the request: -5 and 1000001 both start from the top. A category outside the list is an error,
 * though.
 */
const search = z.object({
  keyword: text,
  category: z.optional(z.enum(resourceCategories)),
  offset: z.catch(z.coerce.number().check(z.int(), z.minimum(0), z.maximum(1_000_000)), 0),
});
/**
 * Has no fallback, unlike the offset: without days, or with 0 or 367, the request is refused.
 */
const window = z.object({ days: z.coerce.number().check(z.int(), z.minimum(1), z.maximum(366)) });
const contentQuery = z.object({ download: z.optional(z.string()) });
/**
 * Only a literal true passes, so a submission without the confirmation is stopped before
 * submitResource, which doesn't look at it.
 */
const privacy = z.object({ privacyConfirmed: z.literal(true) });
/**
 * Left out, it counts as false, which approveResource accepts for the work of others but not for
 * the manager's own.
 */
const selfReview = z.object({ selfReviewConfirmed: z._default(z.boolean(), false) });
const resolution = z.object({ resolution: z.literal('RESOLVED') });

export function circleResourceEndpoints(api: Api) {
  const resources = `${CIRCLES}/:circleId/resources`;
  api.get(resources, { ...ofCircle, query: search }, async ({ db, ctx, params, query }) => {
    await demandMember(db, params.circleId, ctx.user.id);
    return listPublished(db, params.circleId, query);
  });
  // Membership is demanded here, too, so somebody who has left the circle can't list her resources
  // by this route.
  api.get(`${resources}/mine`, ofCircle, async ({ db, ctx, params }) => {
    await demandMember(db, params.circleId, ctx.user.id);
    return listOwn(db, params.circleId, ctx.user.id);
  });
  // Open reports and submissions are for managers, so plain membership isn't enough.
  api.get(`${resources}/moderation`, ofCircle, async ({ db, ctx, params }) => {
    await demandManager(db, params.circleId, ctx.user.id);
    return readModeration(db, params.circleId);
  });
  api.get(`${resources}/reuse-metrics`, { ...ofCircle, query: window }, async ({ db, ctx, params, query }) => {
    await demandManager(db, params.circleId, ctx.user.id);
    return readReuse(db, params.circleId, query.days);
  });
  api.post(resources, { ...ofCircle, body: resourceFields }, ({ db, ctx, params, body }) =>
    createResource(db, ctx, params.circleId, body),
  );
  // The body only has to say RESOLVED; the handler passes on the ids alone, and resolveReport
  // checks that the report belongs to this circle.
  api.post(
    `${resources}/reports/:reportId/resolve`,
    { access: 'person', params: z.object({ circleId: z.uuid(), reportId: z.uuid() }), body: resolution },
    ({ db, ctx, params }) => resolveReport(db, ctx, params),
  );

  const resource = `${resources}/:resourceId`;
  // Partial, so a client may send just the fields that change. Even an edit of one field puts the
  // resource back to DRAFT.
  api.patch(resource, { ...ofResource, body: z.partial(resourceFields) }, ({ db, ctx, params, body }) =>
    updateResource(db, ctx, params, body),
  );
  api.post(`${resource}/submit`, { ...ofResource, body: privacy }, ({ db, ctx, params }) =>
    submitResource(db, ctx, params),
  );
  api.post(`${resource}/withdraw`, ofResource, ({ db, ctx, params }) => withdrawResource(db, ctx, params));
  api.post(`${resource}/approve`, { ...ofResource, body: selfReview }, ({ db, ctx, params, body }) =>
    approveResource(db, ctx, params, body.selfReviewConfirmed),
  );
  api.post(`${resource}/reject`, { ...ofResource, body: moderationReason }, ({ db, ctx, params, body }) =>
    rejectResource(db, ctx, params, body.reason),
  );
  api.post(`${resource}/take-down`, { ...ofResource, body: moderationReason }, ({ db, ctx, params, body }) =>
    takeDownResource(db, ctx, params, body.reason),
  );
  api.post(`${resource}/reports`, { ...ofResource, body: resourceReport }, ({ db, ctx, params, body }) =>
    reportResource(db, ctx, params, body),
  );

  // FileBody carries the size limit and the accepted types for circle files; recommending one to
  // the public applies further limits later.
  api.post(
    `${resource}/files`,
    {
      ...ofResource,
      body: new FileBody(resourceLimits.fileBytes, resourceFileTypes),
      // storeFile gets no session, so whether this person may upload here has to be settled by
      // demandUpload.
      right: ({ db, ctx, params, request }) => demandUpload(db, ctx, params, request),
      isRepeatable: () => true,
    },
    ({ db, params, body, request }) => storeFile(db, params, body, request),
  );
  // Deleting must work on a full disk, as it is a way to free space.
  api.delete(`${resource}/files/:fileId`, { ...ofFile, evenIfDiskIsFull: true }, removeFile);
  // Only download=1 asks for a download; any other value, or none, does not. The reply is handed
  // on because the file is sent through it, not returned as data.
  api.get(
    `${resource}/files/:fileId/content`,
    { ...ofFile, query: contentQuery, raw: true },
    ({ db, ctx, params, query, reply }) =>
      sendResourceFile(db, ctx, params, { reply, download: query.download === '1' }),
  );

  api.get(`${resource}/public-submission`, ofResource, ({ db, ctx, params }) => readRecommendation(db, ctx, params));
  // Runs without the endpoint's own transaction: recommendResource opens two short ones and reads
  // the file between them, which would otherwise keep a transaction open for the whole check.
  api.post(
    `${resource}/public-submissions`,
    { ...ofResource, body: publicRecommendationFields, transaction: false, heavy: true },
    ({ db, ctx, params, body, request }) =>
      recommendResource(db, ctx, params, { body, filesFolder: request.server.filesFolder }),
  );
  // The submission's id travels with those of circle and resource, and withdrawRecommendation
  // matches it against the resource.
  api.post(
    `${resource}/public-submissions/:submissionId/withdraw`,
    { access: 'person', params: z.object({ ...resourceIds, submissionId: z.uuid() }) },
    ({ db, ctx, params }) => withdrawRecommendation(db, ctx, params),
  );
}
