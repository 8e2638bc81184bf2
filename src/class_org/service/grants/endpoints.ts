import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { cadreGrantChange, cadreGrantRevocation, newCadreGrant } from '../../contract/cadre-grants.ts';
import { changeGrant, createGrant, listGrants, revokeGrant } from './grants.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId/cadre-grants`;
const ONE = `${DAILY_WORK}/cadre-grants/:grantId`;

const ofGrant = { ...account, params: z.object({ grantId: z.uuid() }) };

export function grantEndpoints(api: Api) {
  const query = z.object({ includeRevoked: z._default(z.enum(['true', 'false']), 'false') });
  api.get(OF_CLASS, { ...ofClass, query }, async ({ db, ctx, params, query }) => {
    await demand(db, ctx, 'MEMBER_VIEW', params);
    return listGrants(db, params.classId, query.includeRevoked === 'true');
  });
  api.post(OF_CLASS, { ...ofClass, body: newCadreGrant }, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'CLASS_WORK_MANAGE', params);
    return createGrant(db, ctx, params.classId, body);
  });
  api.patch(ONE, { ...ofGrant, body: cadreGrantChange }, ({ db, ctx, params, body }) =>
    changeGrant(db, ctx, params.grantId, body),
  );
  api.post(`${ONE}/revoke`, { ...ofGrant, body: cadreGrantRevocation }, ({ db, ctx, params, body }) =>
    revokeGrant(db, ctx, params.grantId, body),
  );
}
