/*
 * Hands one Api to the endpoint functions of cadre, grants, leave, duty and chores; a further area
 * needs its call here to be registered.
 */
import type { Api } from '#service/endpoint.ts';
import { cadreEndpoints } from './cadre/endpoints.ts';
import { choreEndpoints } from './chores/endpoints.ts';
import { dutyEndpoints } from './duty/endpoints.ts';
import { grantEndpoints } from './grants/endpoints.ts';
import { leaveEndpoints } from './leave/endpoints.ts';

export function classOrgEndpoints(api: Api) {
  cadreEndpoints(api);
  grantEndpoints(api);
  leaveEndpoints(api);
  dutyEndpoints(api);
  choreEndpoints(api);
}
