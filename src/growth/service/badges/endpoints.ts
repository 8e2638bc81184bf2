/*
 * Registers the badge endpoints and ties each to its input schema, the right it needs and the
 * function that does the work. Reading and confirming badges ask for `POINTS_RECORD` in the class
 * named by the query or body; drafting a settlement asks for `GROWTH_MANAGE`.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account, inClassOf } from '#service/endpoint-options.ts';
import { achievementSync, newExamHonour } from '../../contract/achievements.ts';
import { confirmBadges, readBook } from './badge-book.ts';
import { draftSettlement, finalizeSettlement } from './exam-honours.ts';
import { readExamSetup } from './exam-setup.ts';

const ACHIEVEMENTS = '/api/kelvo/v1/daily-work/achievements';
const ofClass = z.object({ classId: z.uuid() });
const forRecorders = inClassOf('query', 'POINTS_RECORD');

export function badgeEndpoints(api: Api) {
  // Without a `studentId` the answer is the book of the class itself.
  const book = { ...forRecorders, query: ofClass.extend({ studentId: z.uuid().optional() }) };
  api.get(ACHIEVEMENTS, book, ({ db, ctx, query }) => readBook(db, ctx, query));
  // Whoever's book is open, the whole class is confirmed.
  api.post(
    `${ACHIEVEMENTS}/sync`,
    { ...inClassOf('body', 'POINTS_RECORD'), body: achievementSync },
    ({ db, ctx, body }) => confirmBadges(db, ctx.account.timeZone, body.classId),
  );

  api.get(`${ACHIEVEMENTS}/exam-setup`, { ...forRecorders, query: ofClass }, ({ db, ctx, query }) =>
    readExamSetup(db, ctx, query.classId),
  );
  api.post(
    `${ACHIEVEMENTS}/assessments`,
    { ...inClassOf('body', 'GROWTH_MANAGE'), body: newExamHonour },
    ({ db, ctx, body }) => draftSettlement(db, ctx, body),
  );
  // The request names a settlement and no class, so there is no field for `inClassOf` to check;
  // `finalizeSettlement` receives the account context along with the id.
  const finalizing = { ...account, params: z.object({ assessmentId: z.uuid() }), body: z.object({}) };
  api.post(`${ACHIEVEMENTS}/assessments/:assessmentId/finalize`, finalizing, ({ db, ctx, params }) =>
    finalizeSettlement(db, ctx, params.assessmentId),
  );
}
