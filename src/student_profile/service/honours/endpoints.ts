/*
 * Binds the routes for keywords, honours and growth targets to their functions. Each route names
 * the right it needs and the schema of its body, and its handler only passes on the database, the
 * account context, the ids and the parsed body.
 */
import { z } from 'zod';
import { inStudentFile } from '#roster/service/student-rights.ts';
import type { Api } from '#service/endpoint.ts';
import { inClass } from '#service/endpoint-options.ts';
import { growthTarget, newHonor, newKeyword, recordRemoval } from '../../contract.ts';
import { setGrowthTarget } from './growth-targets.ts';
import { addHonour, archiveHonour } from './honours.ts';
import { addKeyword, removeKeyword } from './keywords.ts';

const STUDENT_PROFILE = '/api/kelvo/v1/student-profile';
const forManagers = inStudentFile('GROWTH_MANAGE');
/**
 * The spread stands first so that the params given here win over any it brings; studentId
 * therefore has to be named again.
 */
const ofKeyword = {
  ...forManagers,
  params: z.object({ studentId: z.uuid(), keywordId: z.uuid() }),
  body: recordRemoval,
};
const ofHonour = { ...forManagers, params: z.object({ studentId: z.uuid(), honorId: z.uuid() }), body: recordRemoval };

export function honourEndpoints(api: Api) {
  const student = `${STUDENT_PROFILE}/students/:studentId`;
  api.post(`${student}/keywords`, { ...forManagers, body: newKeyword }, ({ db, ctx, params, body }) =>
    addKeyword(db, ctx, params.studentId, body),
  );
  // Both ids are handed on, because the removal also checks that the keyword belongs to this
  // student.
  api.post(`${student}/keywords/:keywordId/delete`, ofKeyword, ({ db, ctx, params, body }) =>
    removeKeyword(db, ctx, params, body),
  );
  api.post(`${student}/honors`, { ...forManagers, body: newHonor }, ({ db, ctx, params, body }) =>
    addHonour(db, ctx, params.studentId, body),
  );
  api.post(`${student}/honors/:honorId/archive`, ofHonour, ({ db, ctx, params, body }) =>
    archiveHonour(db, ctx, params, body),
  );

  // A target belongs to a class and not to a student, so the right is asked for the class.
  const targets = `${STUDENT_PROFILE}/classes/:classId/growth-dimension-targets`;
  api.post(targets, { ...inClass('GROWTH_MANAGE'), body: growthTarget }, ({ db, ctx, params, body }) =>
    setGrowthTarget(db, ctx, params.classId, body),
  );
}
