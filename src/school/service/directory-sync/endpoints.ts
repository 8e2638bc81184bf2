import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import { limitAndOffset } from '#service/paging.ts';
import { demandSchool } from '#service/rights.ts';
import { directorySyncApplication, directorySyncConfig } from '../../contract/sign-on.ts';
import { applyRun, listRuns, preview } from './runs.ts';
import { listSources, saveSource } from './sources.ts';

const SYNC = '/api/kelvo/v1/school-directory-sync';
const ofProvider = z.object({ providerId: z.uuid() });
const ofSource = z.object({ sourceId: z.uuid() });
const ofRun = z.object({ runId: z.uuid() });

export function directorySyncEndpoints(api: Api) {
  api.get(`${SYNC}/sources`, { access: 'account' }, ({ db, ctx }) => {
    demandSchool(ctx);
    return listSources(db, ctx.account.id);
  });
  api.put(
    `${SYNC}/sources/:providerId`,
    { access: 'account', params: ofProvider, body: directorySyncConfig },
    ({ db, ctx, params, body }) => {
      demandSchool(ctx);
      return saveSource(db, ctx, { ...body, ...params });
    },
  );
  api.post(
    `${SYNC}/sources/:sourceId/preview`,
    { access: 'account', params: ofSource, transaction: false },
    ({ db, ctx, params }) => {
      demandSchool(ctx);
      return preview(db, ctx, params.sourceId);
    },
  );
  api.get(`${SYNC}/runs`, { access: 'account', query: limitAndOffset(200, 50) }, ({ db, ctx, query }) => {
    demandSchool(ctx);
    return listRuns(db, ctx.account.id, query.limit);
  });
  api.post(
    `${SYNC}/runs/:runId/apply`,
    { access: 'account', params: ofRun, body: directorySyncApplication },
    ({ db, ctx, params, body, request }) => {
      demandSchool(ctx);
      return applyRun(db, ctx, { ...body, id: params.runId, version: ifMatchVersion(request) });
    },
  );
}
