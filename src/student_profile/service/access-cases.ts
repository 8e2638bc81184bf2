import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { makeCommentIds, termCommentAccess } from './term-comments/access-cases.ts';

export const studentProfileAccess: AccessCases = { ...termCommentAccess };

/** What the cases name besides the class and its student. */
export const makeStudentProfileIds = (db: Db, made: MadeClass) => makeCommentIds(db, made);
