/*
 * Gives administrators the addresses of the directory synchronisation: set up a source, ask for a
 * preview, list the runs, apply one. A preview comes before an application, which names the run by
 * its id and version.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { forAdmins } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import { limitAndOffset } from '#service/paging.ts';
import { directorySyncApplication, directorySyncConfig } from '../../contract/sign-on.ts';
import { applyRun, listRuns, preview } from './runs.ts';
import { listSources, saveSource } from './sources.ts';

const SYNC = '/api/kelvo/v1/school-directory-sync';
const ofProvider = z.object({ providerId: z.uuid() });
const ofSource = z.object({ sourceId: z.uuid() });
const ofRun = z.object({ runId: z.uuid() });

export function directorySyncEndpoints(api: Api) {
  api.get(`${SYNC}/sources`, forAdmins, ({ db, ctx }) => listSources(db, ctx.account.id));
  // The provider in the path is spread last and so wins over the body.
  api.put(
    `${SYNC}/sources/:providerId`,
    { ...forAdmins, params: ofProvider, body: directorySyncConfig },
    ({ db, ctx, params, body }) => saveSource(db, ctx, { ...body, ...params }),
  );
  // Without a transaction around it, a failed pull stays recorded although the request ends in an
  // error, and others see at once that a pull is running.
  api.post(
    `${SYNC}/sources/:sourceId/preview`,
    { ...forAdmins, params: ofSource, transaction: false },
    ({ db, ctx, params }) => preview(db, ctx, params.sourceId),
  );
  api.get(`${SYNC}/runs`, { ...forAdmins, query: limitAndOffset(200, 50) }, ({ db, ctx, query }) =>
    listRuns(db, ctx.account.id, query.limit),
  );
  api.post(
    `${SYNC}/runs/:runId/apply`,
    { ...forAdmins, params: ofRun, body: directorySyncApplication },
    ({ db, ctx, params, body, request }) =>
      applyRun(db, ctx, { ...body, id: params.runId, version: ifMatchVersion(request) }),
  );
}
