import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { makeCommentIds, termCommentAccess } from './term-comments/access-cases.ts';

const term = new URLSearchParams({ academicYear: '2026-2027', termName: '第一学期' });

export const studentProfileAccess: AccessCases = {
  'GET /api/kelvo/v1/student-profile/students/:studentId': { for: 'TEACHERS', query: `?${term}` },
  ...termCommentAccess,
};

/** What the cases name besides the class and its student. */
export const makeStudentProfileIds = (db: Db, made: MadeClass) => makeCommentIds(db, made);
