/*
 * Maps the HTTP interface of public resources to the functions that do the work; the handlers hold
 * hardly any logic of their own. Marks, recommendations and the return from a login need a
 * signed-in user, while reading a resource, fetching a file and noting a visit are open to guests.
 * The plain HTML pages are registered at the end.
 */
import * as z from 'zod/mini';
import { hasDailyRoom } from '#service/daily-room.ts';
import type { Api } from '#service/endpoint.ts';
import { publicResourceMarks, publicResourceVisit, resourceAuthReturn } from '../../contract/public-resources.ts';
import { listOwnRecommendations } from '../recommendations/recommendations.ts';
import { sendPublishedFile } from './deliveries.ts';
import { listMine, markResource } from './marks.ts';
import { publicPages } from './pages.ts';
import { notPublished, readPublished } from './published.ts';
import { noteReturn, noteVisit } from './visits.ts';

export const PUBLIC_RESOURCES = '/api/kelvo/v1/public-resources';

const VISIT_BYTES = 300;
/** A school behind one address. */
const VISITS = { max: 600, timeWindow: '1 minute' };

const ofResource = { access: 'session', params: z.object({ publicResourceId: z.uuid() }) } as const;

export function publicResourceEndpoints(api: Api) {
  api.get(`${PUBLIC_RESOURCES}/mine`, { access: 'session' }, ({ db, ctx }) => listMine(db, ctx));
  api.get(`${PUBLIC_RESOURCES}/recommended`, { access: 'person' }, ({ db, ctx }) =>
    listOwnRecommendations(db, ctx.user.id),
  );
  // Without a body `markResource` changes neither flag and only notes the published revision as
  // seen.
  api.post(`${PUBLIC_RESOURCES}/:publicResourceId/seen-version`, ofResource, async ({ db, ctx, params }) => {
    await markResource(db, ctx, params.publicResourceId);
  });
  api.post(
    `${PUBLIC_RESOURCES}/:publicResourceId/marks`,
    { ...ofResource, body: publicResourceMarks },
    ({ db, ctx, params, body }) => markResource(db, ctx, params.publicResourceId, body),
  );
  api.post(`${PUBLIC_RESOURCES}/auth-return`, { access: 'session', body: resourceAuthReturn }, ({ db, ctx, body }) =>
    noteReturn(db, ctx, body),
  );

  // The router prefers fixed segments to parameters, so `/mine` and `/recommended` are not taken
  // for slugs, whatever the order of registration.
  api.get(
    `${PUBLIC_RESOURCES}/:slug`,
    { access: 'public', params: z.object({ slug: z.string() }) },
    async ({ db, params }) => (await readPublished(db, params.slug)) ?? notPublished(),
  );
  // Raw, because `sendPublishedFile` writes to the reply itself and needs the request's headers
  // and method to note the download.
  api.get(
    `${PUBLIC_RESOURCES}/files/:fileId/content`,
    { access: 'public', params: z.object({ fileId: z.uuid() }), raw: true },
    ({ db, ctx, params, request, reply }) => sendPublishedFile(db, ctx, params.fileId, { request, reply }),
  );
  api.post(
    `${PUBLIC_RESOURCES}/visits`,
    { access: 'public', body: publicResourceVisit, rateLimit: VISITS },
    async ({ db, ctx, body }) => {
      // Without room for the day the visit is dropped silently and the caller still gets a
      // success. Guests are passed as null, not as a user of their own.
      if (hasDailyRoom(ctx.user?.id ?? null, VISIT_BYTES)) await noteVisit(db, body);
    },
  );
  publicPages(api);
}
