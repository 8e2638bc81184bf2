/*
 * Registers the routes that list, create, change and revoke the grants of class cadres. Listing
 * and creating have the class in the path, so the route options check the right. Changing and
 * revoking know only the grant id, and the service functions demand the right once they have read
 * the grant.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { account, inClass } from '#service/endpoint-options.ts';
import { cadreGrantChange, cadreGrantRevocation, newCadreGrant } from '../../contract/cadre-grants.ts';
import { changeGrant, createGrant, listGrants, revokeGrant } from './grants.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId/cadre-grants`;
const ONE = `${DAILY_WORK}/cadre-grants/:grantId`;

const ofGrant = { ...account, params: z.object({ grantId: z.uuid() }) };

export function grantEndpoints(api: Api) {
  // Query values are text, so the flag is one of two words and is compared with 'true' below. Left
  // out it means 'false'; another word fails the schema.
  const query = z.object({ includeRevoked: z._default(z.enum(['true', 'false']), 'false') });
  api.get(OF_CLASS, { ...inClass('MEMBER_VIEW'), query }, ({ db, params, query }) =>
    listGrants(db, params.classId, query.includeRevoked === 'true'),
  );
  api.post(OF_CLASS, { ...inClass('CLASS_WORK_MANAGE'), body: newCadreGrant }, ({ db, ctx, params, body }) =>
    createGrant(db, ctx, params.classId, body),
  );
  api.patch(ONE, { ...ofGrant, body: cadreGrantChange }, ({ db, ctx, params, body }) =>
    changeGrant(db, ctx, params.grantId, body),
  );
  api.post(`${ONE}/revoke`, { ...ofGrant, body: cadreGrantRevocation }, ({ db, ctx, params, body }) =>
    revokeGrant(db, ctx, params.grantId, body),
  );
}
