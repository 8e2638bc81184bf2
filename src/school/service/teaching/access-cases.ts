/*
 * Pairs the routes of teacher profiles and teaching assignments with those who may call them, and
 * gathers the ids their paths and bodies need. `teachingIds` looks up the homeroom teacher's
 * profile, a subject and the current term in the class's account, then inserts an assignment for
 * the route that ends one. The keys it returns are the names that the cases write as placeholders,
 * such as `:termId`.
 */
import { and, eq } from 'drizzle-orm';
import { termOf } from '#core/service/catalogue.ts';
import { subjects, teacherProfiles } from '#core/service/tables.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { teachingAssignments } from '../tables.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';

export const teachingAccess: AccessCases = {
  [`GET ${FOUNDATION}/teacher-profiles`]: { for: 'ANYONE', inEveryRole: true },
  [`GET ${FOUNDATION}/teaching-assignments`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${FOUNDATION}/teaching-assignments`]: {
    for: 'SCHOOL',
    body: {
      teacherProfileId: ':profileId',
      classId: ':classId',
      academicYearId: ':yearId',
      termId: ':termId',
      subjectId: ':subjectId',
      duty: 'SUBJECT',
      startsOn: '2026-09-01',
      reason: '测试权限',
    },
  },
  [`POST ${FOUNDATION}/teaching-assignments/:assignmentId/end`]: {
    for: 'SCHOOL',
    headers: { 'if-match': '"1"' },
    body: { expectedVersion: 1, reason: '测试权限' },
  },
};

export async function teachingIds(db: Db, { accountId, classId, homeroom }: MadeClass) {
  const [profile] = await db
    .select()
    .from(teacherProfiles)
    .where(and(eq(teacherProfiles.accountId, accountId), eq(teacherProfiles.principalId, homeroom.userId)));
  const [subject] = await db.select().from(subjects).where(eq(subjects.accountId, accountId));
  const now = await termOf(db, accountId, shanghaiToday());
  // The casts assume that the account already has all of these. Without a term for today `yearId`
  // and `termId` would be undefined, and their columns take no null; `subjectId` may be null.
  const ids = {
    profileId: profile?.id as string,
    subjectId: subject?.id as string,
    yearId: now?.year.id as string,
    termId: now?.term.id as string,
  };
  const { profileId: teacherProfileId, yearId: academicYearId, ...rest } = ids;
  const relation = { ...rest, accountId, classId, teacherProfileId, academicYearId };
  // An ASSISTANT, while the case that creates an assignment asks for SUBJECT, so the two differ in
  // duty.
  const assignmentId = await insertRow(db, teachingAssignments, {
    ...relation,
    duty: 'ASSISTANT',
    startsOn: '2026-09-01',
  });
  return { ...ids, assignmentId };
}
