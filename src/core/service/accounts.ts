import { eq, type SQLWrapper, sql } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import type { Db } from '#service/database/db.ts';
import { prepared } from '#service/database/prepared.ts';
import type { HeldAccount, RoleContext, SessionContext } from '#service/request-context.ts';
import { type ClassRole, isTaught } from '#service/rights.ts';
import type { classAccess, unitAccess } from '#service/tables.ts';
import { users } from './tables.ts';

/** What the database knows of the accounts in which a user works. */
export interface Holdings {
  own: { id: string; timeZone: string } | null;
  schools: School[] | null;
  duties: Duty[] | null;
  units: Unit[] | null;
}

interface School {
  id: string;
  timeZone: string;
  organization: NonNullable<HeldAccount['organization']>;
  membership: { id: string; roleCodes: string[] };
}

/** What a teacher is charged with in a class, apart from what a whole school gives them. */
interface Duty {
  id: string;
  accountId: string;
  joinedAccountId: string | null;
  source: (typeof classAccess.$inferSelect)['source'];
  classId: string;
  className: string;
  duty: ClassRole;
  subjectName: string | null;
}

/** A department, a grade or a subject that the user may look after. */
type Unit = typeof unitAccess.$inferSelect;

/**
 * All of it in one column of a query that has the table `users`. Of the schools only the account with this id counts, if
 * there is one: most requests name the personal account, and pay for no school.
 */
export const holdings = (accountId: SQLWrapper) => sql<Holdings>`(
  select json_build_object(
    'own', (
      select json_build_object('id', id, 'timeZone', time_zone) from accounts where owner_user_id = users.id),
    'schools', schools,
    'duties', case when schools is not null then (
      select json_agg(json_build_object('id', source_id, 'accountId', class_access.account_id,
        'joinedAccountId', joined_account_id, 'source', source, 'classId', class_id, 'className', class_name,
        'duty', role, 'subjectName', subjects.name))
      from class_access left join subjects on subjects.id = subject_id
      where user_id = users.id and ${isTaught}) end,
    'units', case when schools is not null then (
      select json_agg(json_build_object('sourceId', source_id, 'accountId', account_id, 'userId', user_id,
        'access', access, 'unitId', unit_id, 'unitName', unit_name))
      from unit_access where user_id = users.id) end)
  from (
    select json_agg(
      json_build_object('id', accounts.id, 'timeZone', time_zone,
        'organization', json_build_object('id', organizations.id, 'name', name, 'slug', slug),
        'membership', json_build_object('id', member.id, 'roleCodes', role_codes))
      order by name, accounts.id) as schools
    from organization_members member
    join organizations on organizations.id = member.organization_id
    join accounts on accounts.organization_id = organizations.id
    where user_id = users.id and member.status = 'ACTIVE' and organizations.kind = 'SCHOOL' and organizations.status = 'ACTIVE'
      and (${accountId}::text is null or accounts.id::text = ${accountId})
  ) held)`;

const ofUser = prepared((db) =>
  db
    .select({ displayName: users.displayName, avatarUrl: users.avatarUrl, held: holdings(sql`null`) })
    .from(users)
    .where(eq(users.id, sql.placeholder('userId'))),
);

/** Who asks for accounts: a session that a school's sign-on has opened holds that of the school alone. */
type Holder = Pick<SessionContext, 'confinedTo'> & { user: { id: number } };

/** The accounts in which a user may work: the personal one, then those of the schools whose member they are. */
export async function heldAccounts(db: Db, { user: { id: userId }, confinedTo }: Holder): Promise<HeldAccount[]> {
  const [user] = await ofUser(db).execute({ userId });
  return user ? accountsIn(user.held, user, confinedTo) : [];
}

export function accountsIn(
  { own, schools, duties, units }: Holdings,
  { displayName, avatarUrl }: Pick<HeldAccount, 'displayName' | 'avatarUrl'>,
  confinedTo: string | null,
): HeldAccount[] {
  const face = { displayName, avatarUrl };
  duties?.sort((a, b) => compareNames(a.className, b.className) || a.id.localeCompare(b.id));
  units?.sort((a, b) => compareNames(a.unitName, b.unitName) || a.sourceId.localeCompare(b.sourceId));
  const reached = (schools ?? []).filter(({ id }) => !confinedTo || id === confinedTo);
  const inSchools = reached.map(({ organization, membership, ...account }): HeldAccount => {
    const roles = [
      memberRole(organization.id, membership),
      ...(duties ?? [])
        .filter(
          ({ accountId, joinedAccountId }) =>
            accountId === account.id || (!confinedTo && joinedAccountId === account.id),
        )
        .map((duty) => classRole(organization.id, duty)),
      ...(units ?? [])
        .filter(({ accountId }) => accountId === account.id)
        .map((unit) => unitRole(organization.id, unit)),
    ];
    return { ...account, ...face, kind: 'ORGANIZATION', name: organization.name, roles, organization };
  });
  const personal: HeldAccount[] =
    own && !confinedTo ? [{ ...own, ...face, kind: 'PERSONAL', name: displayName, roles: [], organization: null }] : [];
  return [...personal, ...inSchools];
}

const memberRole = (organizationId: string, { id, roleCodes }: { id: string; roleCodes: string[] }): RoleContext => ({
  id,
  role: roleCodes.includes('organization_admin') ? 'ORG_ADMIN' : 'TEACHER',
  organizationId,
  scopeType: 'ORGANIZATION',
  scopeId: organizationId,
  source: 'ROLE_BINDING',
});

const DUTY_ROLES: Record<string, string> = {
  HOMEROOM: 'HOMEROOM_TEACHER',
  SUBJECT: 'SUBJECT_TEACHER',
  ASSISTANT: 'ASSISTANT_TEACHER',
};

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

const unitRole = (organizationId: string, { sourceId, access, unitId, unitName }: Unit): RoleContext => ({
  id: sourceId,
  role: access === 'MANAGE' ? 'DEPARTMENT_ADMIN' : 'DEPARTMENT_VIEWER',
  organizationId,
  scopeType: 'ORGANIZATION_UNIT',
  scopeId: unitId,
  source: 'ORGANIZATION_UNIT_AUTHORIZATION',
  organizationUnitName: unitName,
});
