/*
 * Registers the two traffic routes for reading, both under the operators' rule; the detail route
 * also hands its query on to choose hour and pages.
 */
import type { Api } from '#service/endpoint.ts';
import { forOperators } from '../../../service/rights.ts';
import { hourAndPages } from '../windows.ts';
import { trafficHour, trafficOverview } from './traffic.ts';

const TRAFFIC = '/api/kelvo/v1/platform/traffic';

export function trafficEndpoints(api: Api) {
  api.get(`${TRAFFIC}/overview`, forOperators, ({ db }) => trafficOverview(db));
  api.get(`${TRAFFIC}/detail`, { ...forOperators, query: hourAndPages }, ({ db, query }) => trafficHour(db, query));
}
