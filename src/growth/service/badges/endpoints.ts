import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { account } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { achievementSync, newExamHonour } from '../../contract/achievements.ts';
import { confirmBadges, readBook } from './badge-book.ts';
import { draftSettlement, finalizeSettlement } from './exam-honours.ts';
import { readExamSetup } from './exam-setup.ts';

const ACHIEVEMENTS = '/api/kelvo/v1/daily-work/achievements';
const ofClass = z.object({ classId: z.uuid() });

export function badgeEndpoints(api: Api) {
  const book = { ...account, query: ofClass.extend({ studentId: z.uuid().optional() }) };
  api.get(ACHIEVEMENTS, book, async ({ db, ctx, query }) => {
    await demand(db, ctx, 'POINTS_RECORD', query);
    return readBook(db, ctx, query);
  });
  // Whoever's book is open, the whole class is confirmed.
  api.post(`${ACHIEVEMENTS}/sync`, { ...account, body: achievementSync }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'POINTS_RECORD', body);
    await confirmBadges(db, ctx.account.timeZone, body.classId);
  });

  api.get(`${ACHIEVEMENTS}/exam-setup`, { ...account, query: ofClass }, async ({ db, ctx, query }) => {
    await demand(db, ctx, 'POINTS_RECORD', query);
    return readExamSetup(db, ctx, query.classId);
  });
  api.post(`${ACHIEVEMENTS}/assessments`, { ...account, body: newExamHonour }, async ({ db, ctx, body }) => {
    await demand(db, ctx, 'GROWTH_MANAGE', body);
    return draftSettlement(db, ctx, body);
  });
  const finalizing = { ...account, params: z.object({ assessmentId: z.uuid() }), body: z.object({}) };
  api.post(`${ACHIEVEMENTS}/assessments/:assessmentId/finalize`, finalizing, ({ db, ctx, params }) =>
    finalizeSettlement(db, ctx, params.assessmentId),
  );
}
