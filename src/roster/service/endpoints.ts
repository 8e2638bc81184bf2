import type { Api } from '#service/endpoint.ts';
import { demand } from '#service/rights.ts';
import { newClass } from '../contract.ts';
import { createClass, listClasses } from './classes.ts';

const ROSTER = '/api/kelvo/v1/roster';

export function rosterEndpoints(api: Api) {
  api.get(`${ROSTER}/classes`, { access: 'account' }, ({ db, ctx }) => listClasses(db, ctx));
  api.post(`${ROSTER}/classes`, { access: 'account', body: newClass }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'CLASS_CREATE');
    return createClass(db, ctx, body);
  });
}
