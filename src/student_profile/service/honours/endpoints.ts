import { z } from 'zod';
import { demandForStudentFile } from '#roster/service/student-rights.ts';
import type { Api } from '#service/endpoint.ts';
import { account, ofClass, ofStudent } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { growthTarget, newHonor, newKeyword, recordRemoval } from '../../contract.ts';
import { setGrowthTarget } from './growth-targets.ts';
import { addHonour, archiveHonour } from './honours.ts';
import { addKeyword, removeKeyword } from './keywords.ts';

const STUDENT_PROFILE = '/api/kelvo/v1/student-profile';
const ofKeyword = { ...account, params: z.object({ studentId: z.uuid(), keywordId: z.uuid() }), body: recordRemoval };
const ofHonour = { ...account, params: z.object({ studentId: z.uuid(), honorId: z.uuid() }), body: recordRemoval };

export function honourEndpoints(api: Api) {
  const student = `${STUDENT_PROFILE}/students/:studentId`;
  api.post(`${student}/keywords`, { ...ofStudent, body: newKeyword }, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'GROWTH_MANAGE', params.studentId);
    return addKeyword(db, ctx, params.studentId, body);
  });
  api.post(`${student}/keywords/:keywordId/delete`, ofKeyword, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'GROWTH_MANAGE', params.studentId);
    return removeKeyword(db, ctx, params, body);
  });
  api.post(`${student}/honors`, { ...ofStudent, body: newHonor }, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'GROWTH_MANAGE', params.studentId);
    return addHonour(db, ctx, params.studentId, body);
  });
  api.post(`${student}/honors/:honorId/archive`, ofHonour, async ({ db, ctx, params, body }) => {
    await demandForStudentFile(db, ctx, 'GROWTH_MANAGE', params.studentId);
    return archiveHonour(db, ctx, params, body);
  });

  const targets = `${STUDENT_PROFILE}/classes/:classId/growth-dimension-targets`;
  api.post(targets, { ...ofClass, body: growthTarget }, async ({ db, ctx, params, body }) => {
    await demand(db, ctx, 'GROWTH_MANAGE', params);
    return setGrowthTarget(db, ctx, params.classId, body);
  });
}
