import { and, eq } from 'drizzle-orm';
import { teacherProfiles } from '#core/service/tables.ts';
import type { BuiltTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import type { UnitAccess } from '../contract/units.ts';
import { organizationUnits, unitAuthorizations, unitClassLinks } from './tables.ts';

/** A grade with one class, which a teacher of the school may look after. */
export async function buildUnit(
  db: Db,
  { accountId, classId }: { accountId: string; classId: string },
  { userId }: Pick<BuiltTeacher, 'userId'>,
  { access = 'READ' as UnitAccess, code = 'G8' } = {},
) {
  const [unit] = await db
    .insert(organizationUnits)
    .values({ accountId, kind: 'GRADE_GROUP', code, name: '保密年级组' })
    .returning();
  const unitId = unit?.id as string;
  const [teacher] = await db
    .select({ id: teacherProfiles.id })
    .from(teacherProfiles)
    .where(and(eq(teacherProfiles.accountId, accountId), eq(teacherProfiles.principalId, userId)));
  const [grant] = await db
    .insert(unitAuthorizations)
    .values({ unitId, teacherProfileId: teacher?.id as string, access })
    .returning();
  const [link] = await db.insert(unitClassLinks).values({ unitId, classId }).returning();
  return { unitId, unitAuthorizationId: grant?.id as string, unitClassLinkId: link?.id as string };
}
