/*
 * Joins the access cases of exams and check-ins into one table, and builds the records whose ids
 * fill the parameters in their routes.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { checkinAccess, checkinIds } from './checkin/access-cases.ts';
import { examAccess } from './exam-access.ts';
import { buildGrades } from './testing.ts';

export const gradesAccess: AccessCases = { ...examAccess, ...checkinAccess };

export const gradesIds = async (db: Db, made: MadeClass) => ({
  ...(await buildGrades(db, made)),
  ...(await checkinIds(db, made)),
});
