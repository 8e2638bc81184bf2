/*
 * Registers the two read-only routes for interface figures and checks their queries before
 * anything is read. Both share one set of window fields, and the answers come straight from
 * interfaces.ts.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { INTERFACE_ORDERS, type InterfaceOrder } from '../../contract/interfaces.ts';
import { numberOf } from '../windows.ts';
import { interfaceDetail, interfaceOverview, STEPS } from './interfaces.ts';

const INTERFACES = '/api/kelvo/v1/platform/interfaces';

/**
 * The lengths come from the keys of STEPS, so the query and the trend agree on them. A time must
 * carry its offset.
 */
const window = {
  windowMinutes: numberOf([...STEPS.keys()], 60),
  until: z.iso
    .datetime({ offset: true })
    .transform((at) => new Date(at))
    .optional(),
};

export function interfaceEndpoints(api: Api) {
  // Order names are taken from the contract's own keys.
  const ranking = limitAndOffset(100, 20).extend({
    ...window,
    order: z.enum(Object.keys(INTERFACE_ORDERS) as InterfaceOrder[]).default('requests'),
  });
  api.get(`${INTERFACES}/overview`, { ...forOperators, query: ranking }, ({ db, query }) =>
    interfaceOverview(db, query),
  );

  const one = z.object({ ...window, endpointId: z.string().max(300) });
  api.get(`${INTERFACES}/detail`, { ...forOperators, query: one }, ({ db, query }) => interfaceDetail(db, query));
}
