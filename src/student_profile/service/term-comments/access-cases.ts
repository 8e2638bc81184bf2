/*
 * Lists the term comment routes with who may call them and a request for each, and makes the
 * comment that the routes with a comment id need.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { termComments } from '../tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const COMMENTS = `${DAILY_WORK}/classes/:classId/term-comments`;
const term = { academicYear: '2026-2027', termName: '第一学期' };

export const termCommentAccess: AccessCases = {
  [`GET ${COMMENTS}`]: { for: 'TEACHERS', query: `?${new URLSearchParams(term)}` },
  [`POST ${COMMENTS}`]: {
    for: 'LEADERS',
    body: { ...term, studentId: ':studentId', body: '不应生效的评语', expectedVersion: null },
  },
  [`POST ${DAILY_WORK}/term-comments/:commentId/publish`]: { for: 'LEADERS', body: { expectedVersion: 1 } },
  [`POST ${DAILY_WORK}/term-comments/:commentId/correct`]: {
    for: 'LEADERS',
    body: { expectedVersion: 1, body: '不应生效的评语', reason: '不应生效的操作' },
  },
};

/**
 * The second term keeps this comment apart from the one the POST case would begin for the first.
 * It is a fresh draft at version 1, the version the publish and correct cases expect.
 */
export async function makeCommentIds(db: Db, { classId, studentId }: MadeClass) {
  const comment = { ...term, termName: '第二学期', classId, studentId, body: '学习认真' };
  const commentId = await insertRow(db, termComments, comment);
  return { commentId };
}
