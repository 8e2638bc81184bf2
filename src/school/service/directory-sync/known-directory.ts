import { and, eq, inArray, ne, or, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { ssoProviders } from '../sign-on/tables.ts';
import type { Tenant } from '../sign-on/work-chat.ts';
import type { KnownDirectory } from './changes.ts';
import { directorySyncSources } from './tables.ts';

/**
 * The sources whose people this one goes on with: the school has added it for the same platform because a secret had run
 * out, and no longer signs in through the former, or no longer synchronises it.
 */
export async function formerSources(db: Db, provider: Tenant): Promise<string[]> {
  const { id, accountId, providerKind, clientId, issuerUrl } = provider;
  // 飞书 tells a school its 企业标识 only when somebody signs in: by then its app may have read the directory under a
  // wrong one.
  const isSameApp = providerKind === 'LARK' ? eq(ssoProviders.clientId, clientId) : undefined;
  const rows = await db
    .select({ id: ssoProviders.id, signsIn: ssoProviders.status, syncs: directorySyncSources.status })
    .from(ssoProviders)
    .leftJoin(directorySyncSources, eq(directorySyncSources.providerId, ssoProviders.id))
    .where(
      and(
        eq(ssoProviders.accountId, accountId),
        eq(ssoProviders.providerKind, providerKind),
        or(eq(ssoProviders.issuerUrl, issuerUrl), isSameApp),
        ne(ssoProviders.id, id),
      ),
    );
  return rows.filter(({ signsIn, syncs }) => signsIn === 'DISABLED' || syncs !== 'ACTIVE').map((row) => row.id);
}

type Row<Part extends keyof KnownDirectory> = KnownDirectory[Part][number] & Record<string, unknown>;

/** What the school's directory holds from this source and those before it, and from elsewhere. */
export async function readKnownDirectory(db: Db, provider: Tenant): Promise<KnownDirectory> {
  const sources = [provider.id, ...(await formerSources(db, provider))];
  const isOwn = (table: 'u' | 'e') => inArray(sql.raw(`${table}.provider_id`), sources);
  const { rows: departments } = await db.execute<Row<'departments'>>(sql`
    select u.external_id as id, u.id as "rowId", u.name, p.external_id as "parentId", u.sort_order as "sortOrder",
      u.status = 'ACTIVE' as "isActive"
    from organization_units u
    left join organization_units p on p.id = u.parent_unit_id
    where ${isOwn('u')}`);
  const { rows: members } = await db.execute<Row<'members'>>(sql`
    select e.external_id as id, e.id as "rowId", e.display_name as name, e.title, e.staff_no as "staffNo", e.email,
      e.phone, e.avatar_url as "avatarUrl", e.status = 'ACTIVE' as "isActive",
      coalesce(json_agg(u.external_id order by m.is_primary desc, m.sort_order) filter (where ${isOwn('u')}), '[]')
        as "departmentIds",
      coalesce(bool_or(m.is_primary and not (${isOwn('u')}) is true), false) as "hasOwnMain"
    from directory_entries e
    left join directory_memberships m on m.entry_id = e.id and m.status = 'ACTIVE'
    left join organization_units u on u.id = m.unit_id
    where ${isOwn('e')}
    group by e.id`);
  const { rows: others } = await db.execute<Row<'others'>>(sql`
    select e.staff_no as "staffNo", e.email
    from directory_entries e
    where e.account_id = ${provider.accountId} and e.status = 'ACTIVE' and (${isOwn('e')}) is not true`);
  return { departments, members, others };
}
