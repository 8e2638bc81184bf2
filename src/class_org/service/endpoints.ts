import type { Api } from '#service/endpoint.ts';
import { grantEndpoints } from './grants/endpoints.ts';
import { leaveEndpoints } from './leave/endpoints.ts';

export function classOrgEndpoints(api: Api) {
  grantEndpoints(api);
  leaveEndpoints(api);
}
