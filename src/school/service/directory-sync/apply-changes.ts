import { eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { SsoProviderKind } from '../../contract/sign-on.ts';
import type { PulledDirectory, Tenant } from '../sign-on/work-chat.ts';
import type { DirectoryChanges } from './changes.ts';
import { formerSources } from './known-directory.ts';
import { directorySyncSources } from './tables.ts';

const ENTRY_SOURCES: Partial<Record<SsoProviderKind, string>> = {
  WECOM: 'WECHAT_WORK',
  DINGTALK: 'DINGTALK',
  LARK: 'FEISHU',
};

/** Changes the school's directory in a handful of statements, however many people it has. */
export async function applyChanges(db: Db, provider: Tenant, pulled: PulledDirectory, changes: DirectoryChanges) {
  await takeOver(db, provider);
  await writeDepartments(db, provider, pulled, changes);
  await writeMembers(db, provider, changes);
}

async function takeOver(db: Db, provider: Tenant) {
  for (const former of await formerSources(db, provider)) {
    for (const table of [sql.raw('organization_units'), sql.raw('directory_entries')]) {
      await db.execute(sql`
        update ${table} set provider_id = ${provider.id}
        where provider_id = ${former}
          and external_id not in (select external_id from ${table} where provider_id = ${provider.id})`);
    }
    // It would bring them all once more.
    await db
      .update(directorySyncSources)
      .set({ status: 'DISABLED', nextSyncAt: null })
      .where(eq(directorySyncSources.providerId, former));
  }
}

async function writeDepartments(
  db: Db,
  { id, accountId, providerKind }: Tenant,
  pulled: PulledDirectory,
  { departments, retiredDepartments }: DirectoryChanges,
) {
  await db.execute(sql`
    update organization_units set status = 'ARCHIVED', version = version + 1
    where id in (select value::uuid from jsonb_array_elements_text(${JSON.stringify(retiredDepartments)}::jsonb))`);
  // A code that somebody has taken here stays hers: the department gets a longer one.
  await db.execute(sql`
    insert into organization_units (account_id, kind, code, name, sort_order, provider_id, external_id)
    select ${accountId}, 'DEPARTMENT',
      case when exists (
        select from organization_units u
        where u.account_id = ${accountId} and u.status = 'ACTIVE' and u.code = ${`${providerKind}-`} || d.id
          and (u.provider_id, u.external_id) is distinct from (${id}::uuid, d.id)
      ) then ${`${providerKind}-${id.slice(0, 8)}-`} else ${`${providerKind}-`} end || d.id,
      d.name, d."sortOrder", ${id}, d.id
    from jsonb_to_recordset(${JSON.stringify(departments)}::jsonb) as d (id text, name text, "sortOrder" integer)
    on conflict (provider_id, external_id) do update
    set code = excluded.code, name = excluded.name, sort_order = excluded.sort_order, status = 'ACTIVE',
      version = organization_units.version + 1`);
  await db.execute(sql`
    update organization_units u set parent_unit_id = p.id
    from jsonb_to_recordset(${JSON.stringify(pulled.departments)}::jsonb) as d (id text, "parentId" text)
    left join organization_units p on p.provider_id = ${id} and p.external_id = d."parentId"
    where u.provider_id = ${id} and u.external_id = d.id and u.parent_unit_id is distinct from p.id`);
}

async function writeMembers(
  db: Db,
  { id, accountId, providerKind }: Tenant,
  { members, retiredMembers }: DirectoryChanges,
) {
  const written = JSON.stringify(members);
  await db.execute(sql`
    update directory_entries set status = 'INACTIVE', version = version + 1, updated_at = now()
    where id in (select value::uuid from jsonb_array_elements_text(${JSON.stringify(retiredMembers)}::jsonb))`);
  // Two may have swapped their numbers.
  await db.execute(sql`
    update directory_entries set staff_no = null
    where provider_id = ${id}
      and external_id in (select m.id from jsonb_to_recordset(${written}::jsonb) as m (id text))`);
  // Who comes back may have another entry by now that is bound to her account.
  await db.execute(sql`
    insert into directory_entries as e
      (account_id, display_name, title, staff_no, email, phone, avatar_url, source, provider_id, external_id)
    select ${accountId}, m.name, m.title, m."staffNo", m.email, m.phone, m."avatarUrl", ${ENTRY_SOURCES[providerKind]},
      ${id}, m.id
    from jsonb_to_recordset(${written}::jsonb) as m
      (id text, name text, title text, "staffNo" text, email text, phone text, "avatarUrl" text)
    on conflict (provider_id, external_id) do update
    set display_name = excluded.display_name, title = excluded.title, staff_no = excluded.staff_no,
      email = excluded.email, phone = excluded.phone, avatar_url = excluded.avatar_url, status = 'ACTIVE',
      linked_user_id = case when not exists (
        select from directory_entries o
        where o.account_id = e.account_id and o.status = 'ACTIVE' and o.linked_user_id = e.linked_user_id
          and o.id <> e.id
      ) then e.linked_user_id end,
      version = e.version + 1, updated_at = now()`);

  const places = sql`
    jsonb_to_recordset(${written}::jsonb) as m (id text, "departmentIds" jsonb)
    join directory_entries e on e.provider_id = ${id} and e.external_id = m.id`;
  await db.execute(sql`
    delete from directory_memberships
    where entry_id in (select e.id from ${places})
      and unit_id in (select id from organization_units where provider_id = ${id})`);
  await db.execute(sql`
    insert into directory_memberships (entry_id, unit_id, is_primary, sort_order)
    select e.id, u.id,
      d.place = 1 and not exists (
        select from directory_memberships own where own.entry_id = e.id and own.is_primary and own.status = 'ACTIVE'),
      d.place - 1
    from ${places}
    cross join jsonb_array_elements_text(m."departmentIds") with ordinality as d (id, place)
    join organization_units u on u.provider_id = ${id} and u.external_id = d.id`);
}
