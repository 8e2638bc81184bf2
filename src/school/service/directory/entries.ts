/*
 * Lists, creates, changes and archives the people of a school's directory. Lists and the replies
 * to creating and changing go through readEntries, so they have one shape and hide the same fields
 * from those who do not administer the school. A change first holds the entry's row, then checks
 * the fields, writes against the expected version and records the audit. These steps belong in one
 * transaction, because the row lock and the staff number lock last only as long as it does.
 */
import { and, desc, eq, inArray, ne, type SQL, sql } from 'drizzle-orm';
import type { PgColumn } from 'drizzle-orm/pg-core';
import { compareNames } from '#core/name-order.ts';
import { emailAddress } from '#core/service/identifiers.ts';
import { teacherProfiles, users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { administersSchool } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { DirectoryEntry, DirectoryEntryFields } from '../../contract/directory.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';

interface Wanted {
  q: string;
  unitId?: string;
  status: 'ACTIVE' | 'INACTIVE' | 'ARCHIVED';
  limit: number;
  offset: number;
}

/** By name. A unit holds the people of those below it, too. */
export async function listEntries(db: Db, ctx: AccountContext, { q, unitId, status, limit, offset }: Wanted) {
  const { id, displayName, title, staffNo, accountId } = directoryEntries;
  // Every match is fetched, but only its id and name, because the order comes from compareNames
  // and not from the database. Position takes % and _ literally, unlike a pattern match. Joining
  // with concat_ws skips a null title or number, and lets a query run from the name into the
  // title, as 方砚秋 年级 does for 方砚秋 年级主任.
  const found = await db
    .select({ id, displayName })
    .from(directoryEntries)
    .where(
      and(
        eq(accountId, ctx.account.id),
        eq(directoryEntries.status, status),
        q ? sql`position(lower(${q}) in lower(concat_ws(' ', ${displayName}, ${title}, ${staffNo}))) > 0` : undefined,
        unitId ? inArray(id, peopleOf(unitId)) : undefined,
      ),
    );
  // The id decides between people of the same name, so they keep their places from one page to the
  // next. Of 240 matches, offset 200 and limit 200 give the last 40.
  const page = found
    .sort((a, b) => compareNames(a.displayName, b.displayName) || a.id.localeCompare(b.id))
    .slice(offset, offset + limit)
    .map((entry) => entry.id);
  // The rows come back in no set order, so the page's own order is restored from the map.
  const entries = new Map((await readEntries(db, ctx, isOneOf(id, page))).map((entry) => [entry.id, entry]));
  // An entry that is gone by the second query is left out.
  return page.flatMap((entryId) => entries.get(entryId) ?? []);
}

/**
 * Plain union drops units already found, so the recursion ends even if parents form a loop. An
 * inactive unit is cut off with all that hangs below it, but the unit asked for counts whatever
 * its status. The school is not checked here; the account condition in listEntries does that.
 */
const peopleOf = (unitId: string) => sql`(
  with recursive below as (
    select id from organization_units where id = ${unitId}
    union select unit.id from organization_units unit join below on unit.parent_unit_id = below.id
      where unit.status = 'ACTIVE'
  )
  select entry_id from directory_memberships where unit_id in (select id from below) and status = 'ACTIVE')`;

/** A page of ids as one parameter: two hundred of them take longer to read than their rows. */
const isOneOf = (column: PgColumn, ids: string[]) => sql`${column} = any(${sql.param(ids)}::uuid[])`;

async function readEntries(db: Db, ctx: AccountContext, which: SQL): Promise<DirectoryEntry[]> {
  const canManage = administersSchool(ctx);
  // Left joins keep entries that have no active teacher profile, with linkedUserId null. The user
  // is joined through the profile and not through the entry, so no link is shown once the profile
  // has ended. What goes out is the public id.
  const rows = await db
    .select({ entry: directoryEntries, linkedUserId: users.publicId })
    .from(directoryEntries)
    // Whoever has left the school is known by her entry, and works there no longer.
    .leftJoin(
      teacherProfiles,
      and(
        eq(teacherProfiles.principalId, directoryEntries.linkedUserId),
        eq(teacherProfiles.accountId, directoryEntries.accountId),
        eq(teacherProfiles.status, 'ACTIVE'),
      ),
    )
    .leftJoin(users, eq(users.id, teacherProfiles.principalId))
    .where(and(eq(directoryEntries.accountId, ctx.account.id), which));
  // One query serves the whole page. With no rows the array is empty and matches nothing. The
  // inner join leaves out memberships in units that are no longer active.
  const memberships = await db
    .select({
      entryId: directoryMemberships.entryId,
      membershipId: directoryMemberships.id,
      organizationUnitId: organizationUnits.id,
      name: organizationUnits.name,
      isPrimary: directoryMemberships.isPrimary,
      version: directoryMemberships.version,
    })
    .from(directoryMemberships)
    .innerJoin(
      organizationUnits,
      and(eq(organizationUnits.id, directoryMemberships.unitId), eq(organizationUnits.status, 'ACTIVE')),
    )
    .where(
      and(
        isOneOf(
          directoryMemberships.entryId,
          rows.map(({ entry }) => entry.id),
        ),
        eq(directoryMemberships.status, 'ACTIVE'),
      ),
    )
    .orderBy(desc(directoryMemberships.isPrimary), directoryMemberships.sortOrder, organizationUnits.name);
  // Filtering keeps the query's order, so the main department stays first in units.
  return rows.map(({ entry, linkedUserId }) => {
    const { id, displayName, title, staffNo, email, phone, avatarUrl, source, version } = entry;
    return {
      ...{ id, displayName, title, staffNo, avatarUrl, source, linkedUserId, version },
      units: memberships.filter(({ entryId }) => entryId === id).map(({ entryId: _, ...membership }) => membership),
      email: canManage ? email : null,
      phone: canManage ? phone : null,
      allowedActions: actionsOn(entry, canManage),
    };
  });
}

/** What an outside directory says of a person is changed there. */
function actionsOn({ source, status }: typeof directoryEntries.$inferSelect, canManage: boolean): string[] {
  // Entries from outside keep MANAGE_UNITS, because their departments can still be arranged here.
  if (!canManage || status !== 'ACTIVE') return [];
  return source === 'MANUAL' ? ['UPDATE', 'ARCHIVE', 'MANAGE_UNITS'] : ['MANAGE_UNITS'];
}

async function readEntry(db: Db, ctx: AccountContext, entryId: string): Promise<DirectoryEntry> {
  const [entry] = await readEntries(db, ctx, eq(directoryEntries.id, entryId));
  return entry ?? missing();
}

const missing = () => notFound('通讯录成员');

/** An active entry of the school, held until the transaction ends. */
export async function holdEntry(db: Db, ctx: AccountContext, entryId: string, action: 'UPDATE' | 'MANAGE_UNITS') {
  // Reading and locking are one statement, so the status checked below cannot change before the
  // transaction ends, and two changes to one person run one after the other.
  const [entry] = await db
    .select()
    .from(directoryEntries)
    .where(and(eq(directoryEntries.id, entryId), eq(directoryEntries.accountId, ctx.account.id)))
    .for('update');
  if (!entry) return missing();
  if (entry.status !== 'ACTIVE') return conflict('成员已归档或停用，请刷新后查看');
  // True stands for the administrator's right, which the endpoint has already demanded. What is
  // left to decide is the source: an entry from DINGTALK is refused UPDATE but passes for
  // MANAGE_UNITS.
  if (!actionsOn(entry, true).includes(action)) {
    return conflict('这位成员的资料由外部通讯录维护，请在来源平台修改');
  }
  return entry;
}

/** Two people of a school never share a staff number. Who writes one waits for whoever is writing another. */
async function checkFields(db: Db, ctx: AccountContext, fields: DirectoryEntryFields, ownId?: string) {
  // The reason goes to the audit and not into the row.
  const { reason: _, email, staffNo, ...rest } = fields;
  // An empty address becomes null, while one that cannot be read as an address ends in a 400.
  const address = email ? (emailAddress(email) ?? fail(400, 'EMAIL_INVALID', '请输入正确的邮箱')) : null;
  if (staffNo) {
    // Without the lock two requests could both count zero for T02 and both write it. It covers the
    // whole school rather than one number and is released with the transaction, after the caller's
    // write.
    await db.execute(sql`select pg_advisory_xact_lock(hashtext(${`staff numbers ${ctx.account.id}`}))`);
    // An archived person's number may be given out again. The own id is left out, so that saving
    // an entry with its number unchanged does not clash with itself.
    const taken = await db.$count(
      directoryEntries,
      and(
        eq(directoryEntries.accountId, ctx.account.id),
        eq(directoryEntries.staffNo, staffNo),
        eq(directoryEntries.status, 'ACTIVE'),
        ownId ? ne(directoryEntries.id, ownId) : undefined,
      ),
    );
    if (taken > 0) fail(409, 'DUPLICATE', `校内工号「${staffNo}」已属于另一位成员`);
  }
  // Blank text is stored as null, so an emptied field and one never filled look alike.
  const orNull = (text: string | null) => text || null;
  return {
    displayName: rest.displayName,
    title: orNull(rest.title),
    phone: orNull(rest.phone),
    avatarUrl: orNull(rest.avatarUrl),
    staffNo: orNull(staffNo),
    email: address,
  };
}

export async function createEntry(db: Db, ctx: AccountContext, fields: DirectoryEntryFields) {
  // Has to run in the same transaction as the insert, or the lock on staff numbers would be gone
  // before the number is written.
  const values = await checkFields(db, ctx, fields);
  const id = await insertRow(db, directoryEntries, { ...values, accountId: ctx.account.id });
  await audit(db, ctx, { action: 'DIRECTORY_ENTRY_CREATED', target: id, reason: fields.reason });
  return readEntry(db, ctx, id);
}

export async function changeEntry(
  db: Db,
  ctx: AccountContext,
  entryId: string,
  expectedVersion: number,
  fields: DirectoryEntryFields,
) {
  // Comes before the version is compared, so an archived or outside entry is refused for that
  // reason even when the version is old as well.
  await holdEntry(db, ctx, entryId, 'UPDATE');
  const change = { ...(await checkFields(db, ctx, fields, entryId)), updatedAt: new Date() };
  await updateVersioned(db, directoryEntries, entryId, expectedVersion, change);
  await audit(db, ctx, { action: 'DIRECTORY_ENTRY_CHANGED', target: entryId, reason: fields.reason });
  return readEntry(db, ctx, entryId);
}

export async function archiveEntry(
  db: Db,
  ctx: AccountContext,
  entryId: string,
  expectedVersion: number,
  reason: string,
) {
  // Asks for UPDATE, since actionsOn grants ARCHIVE to exactly the same entries. Archiving twice
  // ends in a conflict here.
  await holdEntry(db, ctx, entryId, 'UPDATE');
  // Only the status changes; the memberships are left as they are.
  const change = { status: 'ARCHIVED', updatedAt: new Date() } as const;
  await updateVersioned(db, directoryEntries, entryId, expectedVersion, change);
  await audit(db, ctx, { action: 'DIRECTORY_ENTRY_ARCHIVED', target: entryId, reason });
}
