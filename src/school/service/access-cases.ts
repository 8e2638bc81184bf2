/*
 * Gathers the access cases of the school's areas into one table and adds those for the foundation
 * and organization routes. Each key is a method and a path, and its value says whom the route is
 * for and what to send. `schoolIds` is the counterpart: it awaits each area's ids in turn on the
 * same database and class and merges them, so a name given twice keeps the later value.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { clubAccess, clubIds } from './clubs/access-cases.ts';
import { collaborationAccess, collaborationIds } from './collaboration/access-cases.ts';
import { directoryAccess, directoryIds } from './directory/access-cases.ts';
import { schoolInvitationAccess, schoolInvitationIds } from './invitations/access-cases.ts';
import { memberAccess, memberIds } from './members/access-cases.ts';
import { signOnAccess, signOnIds } from './sign-on/access-cases.ts';
import { taskCollectionAccess, taskCollectionIds } from './task-collections/access-cases.ts';
import { teachingAccess, teachingIds } from './teaching/access-cases.ts';
import { unitAccess, unitIds } from './units/access-cases.ts';

/**
 * The two prefixes are joined into the keys below, so a changed route has to be changed here too,
 * or its case would sit under the old path.
 */
const FOUNDATION = '/api/kelvo/v2/school-foundation';
const ORGANIZATIONS = '/api/kelvo/v2/org';

/**
 * The order counts if a key occurs twice: the later entry replaces the earlier without any error.
 * The cases written out here come last and so win over those spread in from the areas.
 */
export const schoolAccess: AccessCases = {
  ...collaborationAccess,
  ...clubAccess,
  ...taskCollectionAccess,
  ...teachingAccess,
  ...unitAccess,
  ...memberAccess,
  ...directoryAccess,
  ...schoolInvitationAccess,
  ...signOnAccess,
  [`GET ${FOUNDATION}/catalog`]: { for: 'TEACHERS', query: '?classId=:classId' },
  // Every member of a school knows its classes by name.
  [`GET ${FOUNDATION}/classes`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${ORGANIZATIONS}/organizations`]: {
    for: 'ANYONE',
    body: { name: '新学校', slug: 'founded-by-:visitorId' },
  },
  [`GET ${ORGANIZATIONS}/regions`]: { for: 'ANYONE', query: '?level=province' },
  [`GET ${ORGANIZATIONS}/schools`]: { for: 'ANYONE', query: `?province=${encodeURIComponent('浙江省')}&keyword=xx` },
};

/** What the cases name besides the class and its student. */
export const schoolIds = async (db: Db, made: MadeClass) => ({
  ...(await collaborationIds(db, made)),
  ...(await clubIds(db, made)),
  ...(await taskCollectionIds(db, made)),
  ...(await teachingIds(db, made)),
  ...(await signOnIds(db, made)),
  ...(await unitIds(db, made)),
  ...(await memberIds(db, made)),
  ...(await directoryIds(db, made)),
  ...(await schoolInvitationIds(db, made)),
});
