/*
 * Answers a GET for one student with the profile that readPanorama gathers; the term in the query
 * picks which term comment the profile's comment section reports.
 */
import type { Api } from '#service/endpoint.ts';
import { ofStudent } from '#service/endpoint-options.ts';
import { termOfComments } from '../../contract/term-comments.ts';
import { STUDENT_PROFILE } from '../../contract.ts';
import { readPanorama } from './panorama.ts';

export function panoramaEndpoints(api: Api) {
  api.get(
    `${STUDENT_PROFILE}/students/:studentId`,
    { ...ofStudent, query: termOfComments },
    ({ db, ctx, params, query }) => readPanorama(db, ctx, params.studentId, query),
  );
}
