/*
 * Gathers, for the access checks of the student profile, which group each endpoint is for and a
 * sample query or body. The second export creates the records whose ids those paths name.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { honourAccess, makeHonourIds } from './honours/access-cases.ts';
import { makeCommentIds, termCommentAccess } from './term-comments/access-cases.ts';

/**
 * Inside the template string below it turns into an encoded query, so the Chinese term name needs
 * no escaping by hand.
 */
const term = new URLSearchParams({ academicYear: '2026-2027', termName: '第一学期' });

const CREDENTIALS = '/api/kelvo/v1/student/students/:studentId/credentials';

/**
 * In these spreads a later entry replaces an earlier one with the same method and path.
 */
export const studentProfileAccess: AccessCases = {
  'GET /api/kelvo/v1/student-profile/students/:studentId': { for: 'TEACHERS', query: `?${term}` },
  ...termCommentAccess,
  ...honourAccess,
  [`GET ${CREDENTIALS}`]: { for: 'LEADERS' },
  [`POST ${CREDENTIALS}`]: { for: 'LEADERS', body: { parentPhone: '13800138000' } },
};

/** What the cases name besides the class and its student. */
export const makeStudentProfileIds = async (db: Db, made: MadeClass) => ({
  ...(await makeCommentIds(db, made)),
  ...(await makeHonourIds(db, made)),
});
