/*
 * Lists, creates, changes and archives the organization units of a school, and offers the checks
 * that other writers of units share. The demand and hold functions refuse by throwing, so callers
 * may ignore what they return, and the locks they take last until the transaction ends. Writers
 * that set a code take the school's code lock first, then the unit's row, then the teacher's
 * profile. Rows are changed against the version the caller expects, and an audit entry follows.
 */
import { and, asc, eq, ne, sql } from 'drizzle-orm';
import { teacherProfiles, users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { type PageQuery, pageFrom } from '#service/paging.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { OrganizationUnitDraft } from '../../contract/units.ts';
import { organizationUnits } from '../tables.ts';

export async function listUnits(db: Db, ctx: AccountContext, query: PageQuery & { status?: 'ACTIVE' | 'ARCHIVED' }) {
  const { id, kind, code, name, managerProfileId, status, version, sortOrder } = organizationUnits;
  const manager = { managerTeacherProfileId: managerProfileId, managerName: users.displayName };
  // Left joins keep units that have no manager; their managerName is null. Units with equal
  // sortOrder are ordered by code, then by id, so that pages don't overlap.
  const rows = await db
    .select({ id, kind, code, name, ...manager, status, version })
    .from(organizationUnits)
    .leftJoin(teacherProfiles, eq(teacherProfiles.id, managerProfileId))
    .leftJoin(users, eq(users.id, teacherProfiles.principalId))
    .where(and(eq(organizationUnits.accountId, ctx.account.id), query.status ? eq(status, query.status) : undefined))
    .orderBy(asc(sortOrder), asc(code), asc(id))
    .limit(query.limit + 1)
    .offset(query.cursor);
  return pageFrom(rows, query);
}

/** An active unit of the school, which stays so until the transaction ends. */
export async function holdUnit(db: Db, ctx: AccountContext, unitId: string) {
  // Whoever else wants to change or archive this unit waits here. Inserting rows that refer to the
  // unit is not blocked by this kind of lock, so a writer that needs the unit to stay active must
  // call this itself.
  const [unit] = await db
    .select()
    .from(organizationUnits)
    .where(and(eq(organizationUnits.id, unitId), eq(organizationUnits.accountId, ctx.account.id)))
    .for('no key update');
  // A unit of another school gets the same answer as one that doesn't exist.
  if (!unit) return notFound('组织单元');
  if (unit.status !== 'ACTIVE') return conflict('组织单元已归档，不能再修改');
  return unit;
}

/** A teacher who works at the school now. */
export async function demandTeacher(db: Db, ctx: AccountContext, teacherProfileId: string) {
  // The profile can't change until the transaction ends, so the teacher can't leave between this
  // check and the write. The joined user row stays unlocked.
  const [teacher] = await db
    .select({ displayName: users.displayName })
    .from(teacherProfiles)
    .innerJoin(users, eq(users.id, teacherProfiles.principalId))
    .where(
      and(
        eq(teacherProfiles.id, teacherProfileId),
        eq(teacherProfiles.accountId, ctx.account.id),
        eq(teacherProfiles.status, 'ACTIVE'),
      ),
    )
    .for('share', { of: teacherProfiles });
  return teacher ?? conflict('这位教师已不在学校，请刷新后重新选择');
}

/** Two units of a school never share a code. Who writes one waits for whoever is writing another. */
async function demandFreeCode(db: Db, ctx: AccountContext, code: string, ownId?: string) {
  // A row lock can't guard a code that no row has yet, so writers queue on a lock named after the
  // school. It is released when the transaction ends, by which time the next writer can see the
  // new code. Two schools whose names hash alike would merely wait for each other.
  await db.execute(sql`select pg_advisory_xact_lock(hashtext(${`units ${ctx.account.id}`}))`);
  // Archived units don't count, so their codes can be used again. On a change, ownId leaves out
  // the unit itself, which may keep its code.
  const taken = await db.$count(
    organizationUnits,
    and(
      eq(organizationUnits.accountId, ctx.account.id),
      eq(organizationUnits.code, code),
      eq(organizationUnits.status, 'ACTIVE'),
      ownId ? ne(organizationUnits.id, ownId) : undefined,
    ),
  );
  if (taken > 0) fail(409, 'DUPLICATE', `代码「${code}」已被其他组织单元使用，请换一个`);
}

export async function createUnit(db: Db, ctx: AccountContext, { reason, ...draft }: OrganizationUnitDraft) {
  const { managerTeacherProfileId: managerProfileId, ...fields } = draft;
  await demandFreeCode(db, ctx, fields.code);
  // A unit may do without a manager, so an empty one is not looked up.
  if (managerProfileId) await demandTeacher(db, ctx, managerProfileId);
  const id = await insertRow(db, organizationUnits, { ...fields, managerProfileId, accountId: ctx.account.id });
  await audit(db, ctx, { action: 'UNIT_CREATED', target: id, reason });
  return { id };
}

export async function changeUnit(
  db: Db,
  ctx: AccountContext,
  unitId: string,
  expectedVersion: number,
  { reason, ...draft }: OrganizationUnitDraft,
) {
  const { managerTeacherProfileId: managerProfileId, ...fields } = draft;
  // The code lock comes before the unit's row. The other way round, one change could hold the row
  // and wait for the code lock while another holds that lock and waits for the row.
  await demandFreeCode(db, ctx, fields.code, unitId);
  const unit = await holdUnit(db, ctx, unitId);
  // Only a new manager is checked, so a unit can still be renamed when the profile of its present
  // one is no longer active.
  if (managerProfileId && managerProfileId !== unit.managerProfileId) await demandTeacher(db, ctx, managerProfileId);
  // The manager is written even when null, which is how a unit loses the one it had.
  const change = { ...fields, managerProfileId };
  const { version } = await updateVersioned(db, organizationUnits, unitId, expectedVersion, change);
  await audit(db, ctx, { action: 'UNIT_CHANGED', target: unitId, reason });
  return { id: unitId, version };
}

/** With it go the rights that it gives: its grants and classes stay on record and count no longer. */
export async function archiveUnit(
  db: Db,
  ctx: AccountContext,
  unitId: string,
  expectedVersion: number,
  reason: string,
) {
  // Waits for a linkClass under way on this unit and refuses a unit that is already archived, so
  // the audit holds one archiving per unit.
  await holdUnit(db, ctx, unitId);
  await updateVersioned(db, organizationUnits, unitId, expectedVersion, { status: 'ARCHIVED' });
  await audit(db, ctx, { action: 'UNIT_ARCHIVED', target: unitId, reason });
}
