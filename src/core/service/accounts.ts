import { and, asc, eq } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import type { Db } from '#service/database/db.ts';
import type { HeldAccount, RoleContext } from '#service/request-context.ts';
import { isTaught } from '#service/rights.ts';
import { classAccess, unitAccess } from '#service/tables.ts';
import { accounts, organizationMembers, organizations, subjects, users } from './tables.ts';

/** The accounts in which a user may work: the personal one, then those of the schools whose member they are. */
export async function heldAccounts(db: Db, userId: number): Promise<HeldAccount[]> {
  return [...(await personalAccount(db, userId)), ...(await schoolAccounts(db, userId))];
}

/** One of them, by default the personal one. Most requests name that, and pay for no school. */
export async function heldAccount(db: Db, userId: number, accountId?: string): Promise<HeldAccount | undefined> {
  const [own] = await personalAccount(db, userId);
  if (!accountId || own?.id === accountId) return own;
  return (await schoolAccounts(db, userId)).find(({ id }) => id === accountId);
}

async function personalAccount(db: Db, userId: number): Promise<HeldAccount[]> {
  const rows = await db
    .select({ id: accounts.id, timeZone: accounts.timeZone, name: users.displayName, avatarUrl: users.avatarUrl })
    .from(accounts)
    .innerJoin(users, eq(users.id, accounts.ownerUserId))
    .where(eq(accounts.ownerUserId, userId));
  return rows.map((row) => ({ ...row, kind: 'PERSONAL', displayName: row.name, roles: [], organization: null }));
}

async function schoolAccounts(db: Db, userId: number): Promise<HeldAccount[]> {
  const rows = await db
    .select({
      id: accounts.id,
      timeZone: accounts.timeZone,
      displayName: users.displayName,
      avatarUrl: users.avatarUrl,
      organization: { id: organizations.id, name: organizations.name, slug: organizations.slug },
      membership: { id: organizationMembers.id, roleCodes: organizationMembers.roleCodes },
    })
    .from(organizationMembers)
    .innerJoin(users, eq(users.id, organizationMembers.userId))
    .innerJoin(organizations, eq(organizations.id, organizationMembers.organizationId))
    .innerJoin(accounts, eq(accounts.organizationId, organizations.id))
    .where(
      and(
        eq(organizationMembers.userId, userId),
        eq(organizationMembers.status, 'ACTIVE'),
        eq(organizations.kind, 'SCHOOL'),
        eq(organizations.status, 'ACTIVE'),
      ),
    )
    .orderBy(asc(organizations.name), asc(accounts.id));
  const duties = rows.length > 0 ? await classDuties(db, userId) : [];
  const units = rows.length > 0 ? await heldUnits(db, userId) : [];

  return rows.map(({ organization, membership, ...account }) => {
    const roles = [
      memberRole(organization.id, membership),
      ...duties
        .filter(({ accountId, joinedAccountId }) => [accountId, joinedAccountId].includes(account.id))
        .map((duty) => classRole(organization.id, duty)),
      ...units.filter(({ accountId }) => accountId === account.id).map((unit) => unitRole(organization.id, unit)),
    ];
    return { ...account, kind: 'ORGANIZATION', name: organization.name, roles, organization };
  });
}

const memberRole = (organizationId: string, { id, roleCodes }: { id: string; roleCodes: string[] }): RoleContext => ({
  id,
  role: roleCodes.includes('organization_admin') ? 'ORG_ADMIN' : 'TEACHER',
  organizationId,
  scopeType: 'ORGANIZATION',
  scopeId: organizationId,
  source: 'ROLE_BINDING',
});

/** What a teacher is charged with in each class, apart from what a whole school gives them. */
async function classDuties(db: Db, userId: number) {
  const duties = await db
    .select({
      id: classAccess.sourceId,
      accountId: classAccess.accountId,
      joinedAccountId: classAccess.joinedAccountId,
      source: classAccess.source,
      classId: classAccess.classId,
      className: classAccess.className,
      duty: classAccess.role,
      subjectName: subjects.name,
    })
    .from(classAccess)
    .leftJoin(subjects, eq(subjects.id, classAccess.subjectId))
    .where(and(eq(classAccess.userId, userId), isTaught));
  return duties.sort((a, b) => compareNames(a.className, b.className) || a.id.localeCompare(b.id));
}

const DUTY_ROLES: Record<string, string> = {
  HOMEROOM: 'HOMEROOM_TEACHER',
  SUBJECT: 'SUBJECT_TEACHER',
  ASSISTANT: 'ASSISTANT_TEACHER',
};

type Duty = Awaited<ReturnType<typeof classDuties>>[number];

const classRole = (
  organizationId: string,
  { id, duty, source, classId, className, subjectName }: Duty,
): RoleContext => ({
  id,
  role: DUTY_ROLES[duty] ?? 'TEACHER',
  organizationId,
  scopeType: 'CLASS',
  scopeId: classId,
  source: source === 'TEACHING_ASSIGNMENT' ? source : 'ROLE_BINDING',
  className,
  ...(subjectName && { subjectName }),
});

/** The departments, grades and subjects that the user may look after. */
async function heldUnits(db: Db, userId: number) {
  const units = await db.select().from(unitAccess).where(eq(unitAccess.userId, userId));
  return units.sort((a, b) => compareNames(a.unitName, b.unitName) || a.sourceId.localeCompare(b.sourceId));
}

const unitRole = (
  organizationId: string,
  { sourceId, access, unitId, unitName }: typeof unitAccess.$inferSelect,
): RoleContext => ({
  id: sourceId,
  role: access === 'MANAGE' ? 'DEPARTMENT_ADMIN' : 'DEPARTMENT_VIEWER',
  organizationId,
  scopeType: 'ORGANIZATION_UNIT',
  scopeId: unitId,
  source: 'ORGANIZATION_UNIT_AUTHORIZATION',
  organizationUnitName: unitName,
});
