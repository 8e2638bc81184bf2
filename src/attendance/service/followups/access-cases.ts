/*
 * Describes who may call each follow-up endpoint and creates the follow-up that the cases with
 * `:followupId` act on. The changing cases send `expectedVersion: 1`, the version of a row just
 * inserted, so a permitted caller is not turned away for a stale version.
 */
import { type AccessCases, FOR_TEACHERS, type MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { followupEvents, followupStudents, followups } from './tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const FOLLOWUP = `${DAILY_WORK}/followups/:followupId`;

/** Of a shared follow-up: a colleague reads it, its creator and the leaders change it. */
export const followupAccess: AccessCases = {
  [`GET ${DAILY_WORK}/classes/:classId/followups`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/followups`]: {
    for: 'TEACHERS',
    body: {
      classId: ':classId',
      studentIds: [':studentId'],
      description: '不应生效的操作',
      tag: null,
      dueDate: null,
      sharedWithClass: false,
    },
  },
  [`GET ${FOLLOWUP}/events`]: { for: 'TEACHERS' },
  [`POST ${FOLLOWUP}/transition`]: {
    for: 'LEADERS',
    body: { expectedVersion: 1, targetStatus: 'DONE', summary: '不应生效的操作' },
  },
  [`POST ${FOLLOWUP}/notes`]: { for: 'LEADERS', body: { expectedVersion: 1, note: '不应生效的操作' } },
  [`PATCH ${FOLLOWUP}/students`]: { for: 'LEADERS', body: { expectedVersion: 1, studentIds: [':studentId'] } },
};

export async function makeFollowup(db: Db, { classId, studentId, homeroom }: MadeClass) {
  const draft = {
    classId,
    createdBy: homeroom.userId,
    description: FOR_TEACHERS,
    dueDate: '2026-09-01',
    isShared: true,
  };
  // It has to be shared: a private one would answer 404 to everybody but its creator, the leaders
  // included.
  const followupId = await insertRow(db, followups, draft);
  // Reading a follow-up takes its first linked student as the main one, so a row without a link
  // could not be listed.
  await db.insert(followupStudents).values({ followupId, studentId, position: 0 });
  await db.insert(followupEvents).values({ followupId, type: 'NOTE', payload: { note: FOR_TEACHERS } });
  return { followupId };
}
