/*
 * Gathers the route registration of the analytics areas behind one call. The caller passes its api
 * once, and it is handed in turn to the function of each area, which adds its own routes to it.
 * Nothing is returned, so an area left out of this list has no routes by this way.
 */
import type { Api } from '#service/endpoint.ts';
import { behaviorEndpoints } from './behavior/endpoints.ts';
import { errorEndpoints } from './errors/endpoints.ts';
import { featureEndpoints } from './features/endpoints.ts';
import { funnelEndpoints } from './funnels/endpoints.ts';
import { growthEndpoints } from './growth/endpoints.ts';
import { interfaceEndpoints } from './interfaces/endpoints.ts';
import { locationsEndpoints } from './locations/endpoints.ts';
import { performanceEndpoints } from './performance/endpoints.ts';
import { revenueEndpoints } from './revenue/endpoints.ts';
import { trafficEndpoints } from './traffic/endpoints.ts';
import { visualBehaviorEndpoints } from './visual-behavior/endpoints.ts';

export function analyticsEndpoints(api: Api) {
  trafficEndpoints(api);
  growthEndpoints(api);
  revenueEndpoints(api);
  locationsEndpoints(api);
  featureEndpoints(api);
  behaviorEndpoints(api);
  funnelEndpoints(api);
  errorEndpoints(api);
  interfaceEndpoints(api);
  performanceEndpoints(api);
  visualBehaviorEndpoints(api);
}
