import { and, asc, eq, or, sql } from 'drizzle-orm';
import { classDuties } from '#roster/service/class-duties.ts';
import type { Db } from '#service/database/db.ts';
import type { HeldAccount, RoleContext } from '#service/request-context.ts';
import { accounts, organizationMembers, organizations, users } from './tables.ts';

/** The accounts in which a user may work: the personal one and those of the schools whose member they are. */
export async function heldAccounts(db: Db, userId: number): Promise<HeldAccount[]> {
  const rows = await db
    .select({
      id: accounts.id,
      timeZone: accounts.timeZone,
      owner: { displayName: users.displayName, avatarUrl: users.avatarUrl },
      organization: { id: organizations.id, name: organizations.name, slug: organizations.slug },
      membership: { id: organizationMembers.id, roleCodes: organizationMembers.roleCodes },
    })
    .from(accounts)
    .leftJoin(users, eq(users.id, accounts.ownerUserId))
    .leftJoin(organizations, eq(organizations.id, accounts.organizationId))
    .leftJoin(
      organizationMembers,
      and(eq(organizationMembers.organizationId, accounts.organizationId), eq(organizationMembers.userId, userId)),
    )
    .where(
      or(
        eq(accounts.ownerUserId, userId),
        and(
          eq(organizationMembers.status, 'ACTIVE'),
          eq(organizations.kind, 'SCHOOL'),
          eq(organizations.status, 'ACTIVE'),
        ),
      ),
    )
    .orderBy(sql`${accounts.kind} = 'ORGANIZATION'`, asc(organizations.name), asc(accounts.id));

  const inSchools = rows.some(({ organization }) => organization);
  const duties = inSchools ? await classDuties(db, userId) : [];

  return rows.map(({ id, timeZone, owner, organization, membership }) => {
    if (!organization) {
      const name = owner?.displayName ?? '';
      const avatarUrl = owner?.avatarUrl ?? null;
      return { id, kind: 'PERSONAL', name, displayName: name, avatarUrl, timeZone, roles: [], organization: null };
    }
    const { name } = organization;
    const roles = [
      ...(membership ? [memberRole(organization.id, membership)] : []),
      ...duties.filter(({ accountId }) => accountId === id).map((duty) => classRole(organization.id, duty)),
    ];
    return { id, kind: 'ORGANIZATION', name, displayName: name, avatarUrl: null, timeZone, roles, organization };
  });
}

function memberRole(organizationId: string, membership: { id: string; roleCodes: string[] }): RoleContext {
  return {
    id: membership.id,
    role: membership.roleCodes.includes('organization_admin') ? 'ORG_ADMIN' : 'TEACHER',
    organizationId,
    scopeType: 'ORGANIZATION',
    scopeId: organizationId,
    source: 'ROLE_BINDING',
  };
}

const DUTY_ROLES: Record<string, string> = {
  HOMEROOM: 'HOMEROOM_TEACHER',
  SUBJECT: 'SUBJECT_TEACHER',
  ASSISTANT: 'ASSISTANT_TEACHER',
};

type Duty = Awaited<ReturnType<typeof classDuties>>[number];

const classRole = (organizationId: string, { id, duty, classId, className, subjectName }: Duty): RoleContext => ({
  id,
  role: DUTY_ROLES[duty] ?? 'TEACHER',
  organizationId,
  scopeType: 'CLASS',
  scopeId: classId,
  source: 'ROLE_BINDING',
  className,
  ...(subjectName && { subjectName }),
});
