import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { termOfComments } from '../../contract/term-comments.ts';
import { readPanorama } from './panorama.ts';

const STUDENT_PROFILE = '/api/kelvo/v1/student-profile';

export function panoramaEndpoints(api: Api) {
  const ofStudent = { access: 'account', params: z.object({ studentId: z.uuid() }) } as const;
  api.get(
    `${STUDENT_PROFILE}/students/:studentId`,
    { ...ofStudent, query: termOfComments },
    ({ db, ctx, params, query }) => readPanorama(db, ctx, params.studentId, query),
  );
}
