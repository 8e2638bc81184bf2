/*
 * Registers the routes of the student profile on the Api it is given, one call for each group of
 * endpoints.
 */
import type { Api } from '#service/endpoint.ts';
import { honourEndpoints } from './honours/endpoints.ts';
import { panoramaEndpoints } from './panorama/endpoints.ts';
import { studentLoginEndpoints } from './student-logins/endpoints.ts';
import { termCommentEndpoints } from './term-comments/endpoints.ts';

export function studentProfileEndpoints(api: Api) {
  panoramaEndpoints(api);
  termCommentEndpoints(api);
  honourEndpoints(api);
  studentLoginEndpoints(api);
}
