/*
 * Lists who may call each badge endpoint and with what request, and inserts the settlement that
 * the finalize case needs.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { examHonours } from '../tables.ts';

const ACHIEVEMENTS = '/api/kelvo/v1/daily-work/achievements';

export const badgeAccess: AccessCases = {
  [`GET ${ACHIEVEMENTS}`]: { for: 'TEACHERS', query: '?classId=:classId&studentId=:studentId' },
  [`POST ${ACHIEVEMENTS}/sync`]: { for: 'TEACHERS', body: { classId: ':classId' } },
  [`GET ${ACHIEVEMENTS}/exam-setup`]: { for: 'TEACHERS', query: '?classId=:classId' },
  [`POST ${ACHIEVEMENTS}/assessments`]: {
    for: 'LEADERS',
    body: {
      classId: ':classId',
      title: '保密荣誉',
      examIds: [':classId'],
      passingRate: 0.6,
      excellentRate: 0.85,
      comparisonAssessmentId: null,
      supersedesAssessmentId: null,
    },
  },
  [`POST ${ACHIEVEMENTS}/assessments/:assessmentId/finalize`]: { for: 'LEADERS', body: {} },
};

export async function makeBadgeIds(db: Db, { classId, homeroom }: MadeClass) {
  // No exam is created for this row: the class id fills `examIds`, while the exams and the cohort
  // stay empty, in line with a `cohortSize` of 0.
  const draft = { title: '保密荣誉', passingRate: 0.6, excellentRate: 0.85, examIds: [classId], exams: [], cohort: {} };
  const assessmentId = await insertRow(db, examHonours, {
    ...draft,
    classId,
    cohortSize: 0,
    createdBy: homeroom.userId,
  });
  // The key has the same name as the `:assessmentId` in the finalize path.
  return { assessmentId };
}
