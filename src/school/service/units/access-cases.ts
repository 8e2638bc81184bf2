import { eq } from 'drizzle-orm';
import { teacherProfiles } from '#core/service/tables.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { organizationUnits, unitAuthorizations, unitClassLinks } from '../tables.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const UNITS = `${FOUNDATION}/organization-units`;
const UNIT = `${UNITS}/:unitId`;
const AUTHORIZATION = `${FOUNDATION}/organization-unit-authorizations/:unitAuthorizationId`;

const reason = '不应生效的操作';
const draft = { kind: 'TEAM', code: 'NEW', name: '新工作组', managerTeacherProfileId: null, reason };
const atFirst = { 'if-match': '"1"' };
const end = { for: 'SCHOOL', body: { expectedVersion: 1, reason }, headers: atFirst } as const;

export const unitAccess: AccessCases = {
  [`GET ${UNITS}`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${UNITS}`]: { for: 'SCHOOL', body: draft },
  [`PATCH ${UNIT}`]: { for: 'SCHOOL', body: { ...draft, code: 'OTHER' }, headers: atFirst },
  [`GET ${UNIT}/authorizations`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${UNIT}/authorizations`]: {
    for: 'SCHOOL',
    body: { teacherProfileId: ':profileId', access: 'MANAGE', reason },
  },
  [`PATCH ${AUTHORIZATION}`]: { for: 'SCHOOL', body: { access: 'MANAGE', reason }, headers: atFirst },
  [`POST ${AUTHORIZATION}/revoke`]: end,
  [`GET ${UNIT}/classes`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${UNIT}/classes`]: { for: 'SCHOOL', body: { classId: ':classId', reason } },
  [`POST ${FOUNDATION}/organization-unit-class-links/:unitClassLinkId/detach`]: end,
  [`POST ${UNIT}/archive`]: end,
};

/** A department with a grant and a class. */
export async function unitIds(db: Db, { accountId, classId, homeroom }: MadeClass) {
  const [unit] = await db
    .insert(organizationUnits)
    .values({ accountId, kind: 'GRADE_GROUP', code: 'G8', name: '保密年级组' })
    .returning();
  const unitId = unit?.id as string;
  const [teacher] = await db.select().from(teacherProfiles).where(eq(teacherProfiles.principalId, homeroom.userId));
  const teacherProfileId = teacher?.id as string;
  const [grant] = await db.insert(unitAuthorizations).values({ unitId, teacherProfileId, access: 'READ' }).returning();
  const [link] = await db.insert(unitClassLinks).values({ unitId, classId }).returning();
  return { unitId, unitAuthorizationId: grant?.id as string, unitClassLinkId: link?.id as string };
}
