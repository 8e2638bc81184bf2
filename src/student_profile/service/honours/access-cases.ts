/*
 * Lists the access cases for keywords, honours and growth targets, and creates a keyword and an
 * honour for the cases that remove one. The ids come back under the names that the paths use,
 * keywordId and honorId.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { studentHonours, studentKeywords } from '../tables.ts';

const STUDENT_PROFILE = '/api/kelvo/v1/student-profile';
const STUDENT = `${STUDENT_PROFILE}/students/:studentId`;
const reason = '不应生效的操作';

/**
 * The target case expects no version because makeHonourIds creates no target, while the removals
 * name version 1, that of a record just made.
 */
export const honourAccess: AccessCases = {
  [`POST ${STUDENT}/keywords`]: { for: 'LEADERS', body: { keyword: '细心', reason } },
  [`POST ${STUDENT}/keywords/:keywordId/delete`]: { for: 'LEADERS', body: { expectedVersion: 1, reason } },
  [`POST ${STUDENT}/honors`]: {
    for: 'LEADERS',
    body: { title: '学习之星', level: 'CLASS', awardedOn: '2026-11-10', issuer: null, description: null, reason },
  },
  [`POST ${STUDENT}/honors/:honorId/archive`]: { for: 'LEADERS', body: { expectedVersion: 1, reason } },
  [`POST ${STUDENT_PROFILE}/classes/:classId/growth-dimension-targets`]: {
    for: 'LEADERS',
    body: { dimensionKey: 'MORAL', targetValue: 50, expectedVersion: null, reason },
  },
};

/**
 * Both rows belong to the student of the made class, since a removal finds nothing when record and
 * student do not match.
 */
export async function makeHonourIds(db: Db, { studentId }: MadeClass) {
  const honour = { studentId, title: '学习之星', level: 'CLASS', awardedOn: '2026-11-10' };
  const keywordId = await insertRow(db, studentKeywords, { studentId, keyword: '细心' });
  const honorId = await insertRow(db, studentHonours, honour);
  return { keywordId, honorId };
}
