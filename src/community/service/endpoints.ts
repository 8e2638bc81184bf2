/*
 * Registers the endpoints of circles, of their resources and of the public resources on the one
 * `api` it is given.
 */
import type { Api } from '#service/endpoint.ts';
import { circleEndpoints } from './circles/endpoints.ts';
import { publicResourceEndpoints } from './public-resources/endpoints.ts';
import { circleResourceEndpoints } from './resources/endpoints.ts';

export function communityEndpoints(api: Api) {
  circleEndpoints(api);
  circleResourceEndpoints(api);
  publicResourceEndpoints(api);
}
