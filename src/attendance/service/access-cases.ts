/*
 * Lists, by method and path, who may call each attendance endpoint and what request to send, and
 * makes the rows those requests point at. Placeholders such as `:recordId` in a path or body
 * correspond to the keys that `makeAttendanceIds` returns, so a new placeholder needs a row and a
 * key there. The cases and rows of follow-ups and campaigns are merged in from their own folders.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { followupAccess, makeFollowup } from './followups/access-cases.ts';
import { guardianCampaignAccess, makeCampaign } from './guardian-campaigns/access-cases.ts';
import { attendanceRecords } from './tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

const DAY = '2026-09-01';
const oneClass = `${DAILY_WORK}/classes/:classId`;

const rollAccess: AccessCases = {
  [`GET ${oneClass}/attendance`]: { for: 'TEACHERS', query: `?date=${DAY}&sessionKey=morning` },
  [`POST ${DAILY_WORK}/attendance::batch`]: {
    for: 'TEACHERS',
    body: {
      classId: ':classId',
      date: DAY,
      sessionKey: 'evening',
      rows: [{ studentId: ':studentId', status: 'PRESENT', expectedVersion: 0 }],
    },
  },
  [`POST ${DAILY_WORK}/attendance/:recordId/void`]: { for: 'TEACHERS', body: { expectedVersion: 1, reason: '记错了' } },
  [`GET ${oneClass}/attendance-sessions`]: { for: 'TEACHERS', query: `?date=${DAY}` },
  [`GET ${oneClass}/attendance-exceptions`]: { for: 'TEACHERS', query: `?date=${DAY}` },
  [`GET ${oneClass}/attendance-health`]: { for: 'TEACHERS', query: `?startDate=${DAY}&endDate=${DAY}` },
  [`GET ${oneClass}/attendance-attention`]: { for: 'TEACHERS' },
  [`GET ${oneClass}/attendance-attention/:studentId`]: { for: 'TEACHERS' },
};

/**
 * Spread into one object: if two groups had the same method and path, the later entry would
 * replace the earlier one silently.
 */
export const attendanceAccess: AccessCases = {
  [`GET ${DAILY_WORK}/context`]: { for: 'ANYONE' },
  ...rollAccess,
  ...followupAccess,
  ...guardianCampaignAccess,
};

/** What the cases name besides the class and its student. */
export async function makeAttendanceIds(db: Db, made: MadeClass) {
  const { classId, studentId, homeroom } = made;
  const record = { classId, studentId, date: DAY, sessionKey: 'morning', recordedBy: homeroom.userId };
  // This row is for the morning, while the batch case writes the evening with `expectedVersion:
  // 0`, so the two do not meet on one record.
  const recordId = await insertRow(db, attendanceRecords, { ...record, status: 'ABSENT' });
  return { recordId, ...(await makeFollowup(db, made)), ...(await makeCampaign(db, made)) };
}
