/*
 * Registers the endpoints of the whole growth area on one `api`, so a new part becomes reachable
 * only once it is called here.
 */
import type { Api } from '#service/endpoint.ts';
import { badgeEndpoints } from './badges/endpoints.ts';
import { behaviorStatsEndpoints } from './behavior-stats/endpoints.ts';
import { ledgerEndpoints } from './ledger/endpoints.ts';
import { petEndpoints } from './pets/endpoints.ts';
import { shopEndpoints } from './shop/endpoints.ts';

export function growthEndpoints(api: Api) {
  ledgerEndpoints(api);
  shopEndpoints(api);
  petEndpoints(api);
  behaviorStatsEndpoints(api);
  badgeEndpoints(api);
}
