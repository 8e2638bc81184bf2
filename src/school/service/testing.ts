/*
 * Builds a school unit for tests, together with an authorization for one teacher and a link to one
 * class. The ids of the three rows are returned, so a caller can address each of them.
 */
import { and, eq } from 'drizzle-orm';
import { teacherProfiles } from '#core/service/tables.ts';
import type { BuiltTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { UnitAccess } from '../contract/units.ts';
import { organizationUnits, unitAuthorizations, unitClassLinks } from './tables.ts';

/** A grade with one class, which a teacher of the school may look after. */
export async function buildUnit(
  db: Db,
  { accountId, classId }: { accountId: string; classId: string },
  { userId }: Pick<BuiltTeacher, 'userId'>,
  { access = 'READ' as UnitAccess, code = 'G8' } = {},
) {
  const unitId = await insertRow(db, organizationUnits, { accountId, kind: 'GRADE_GROUP', code, name: '保密年级组' });
  // An authorization names a profile rather than a user, so the user must already have a profile
  // in this account.
  const [teacher] = await db
    .select({ id: teacherProfiles.id })
    .from(teacherProfiles)
    .where(and(eq(teacherProfiles.accountId, accountId), eq(teacherProfiles.principalId, userId)));
  const unitAuthorizationId = await insertRow(db, unitAuthorizations, {
    unitId,
    teacherProfileId: teacher?.id as string,
    access,
  });
  const unitClassLinkId = await insertRow(db, unitClassLinks, { unitId, classId });
  // The names match the parameters in the paths of the unit endpoints, which lets the access cases
  // use this object as it is.
  return { unitId, unitAuthorizationId, unitClassLinkId };
}
