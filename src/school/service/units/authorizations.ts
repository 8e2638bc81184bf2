/*
 * Lists, grants, changes and revokes the access of teachers to school units. An authorization has
 * no account of its own here, so each path reaches the account through the unit it belongs to.
 * Changing and revoking first hold the row and require it to be active, then update it against the
 * expected version and write the audit entry. A revoked row is kept with its status, so it can
 * still be listed.
 */
import { and, asc, eq } from 'drizzle-orm';
import { teacherProfiles, users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import { type PageQuery, pageFrom } from '#service/paging.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { UnitGrant, UnitGrantChange } from '../../contract/units.ts';
import { organizationUnits, unitAuthorizations } from '../tables.ts';
import { demandTeacher, holdUnit } from './units.ts';

export async function listAuthorizations(
  db: Db,
  ctx: AccountContext,
  unitId: string,
  query: PageQuery & { status?: 'ACTIVE' | 'REVOKED' },
) {
  const { id, teacherProfileId, access, status, version } = unitAuthorizations;
  // A unit of another account yields an empty page, not an error. Authorizations made at the same
  // moment are ordered by id, which keeps the pages stable.
  const rows = await db
    .select({
      id,
      organizationUnitId: unitAuthorizations.unitId,
      organizationUnitName: organizationUnits.name,
      teacherProfileId,
      teacherName: users.displayName,
      access,
      status,
      version,
    })
    .from(unitAuthorizations)
    .innerJoin(organizationUnits, eq(organizationUnits.id, unitAuthorizations.unitId))
    .innerJoin(teacherProfiles, eq(teacherProfiles.id, teacherProfileId))
    .innerJoin(users, eq(users.id, teacherProfiles.principalId))
    .where(
      and(
        eq(unitAuthorizations.unitId, unitId),
        eq(organizationUnits.accountId, ctx.account.id),
        query.status ? eq(status, query.status) : undefined,
      ),
    )
    .orderBy(asc(unitAuthorizations.createdAt), asc(id))
    .limit(query.limit + 1)
    .offset(query.cursor);
  const organizationId = ctx.account.organization?.id ?? '';
  // The extra row passes through the mapping as well, so pageFrom can still see whether more
  // follow.
  return pageFrom(
    rows.map((row) => ({ ...row, organizationId })),
    query,
  );
}

export async function grantUnit(
  db: Db,
  ctx: AccountContext,
  unitId: string,
  { teacherProfileId, access, reason }: UnitGrant,
) {
  // The unit is held and the teacher checked before anything is written; the teacher's name is
  // kept for the message about a duplicate.
  await holdUnit(db, ctx, unitId);
  const { displayName } = await demandTeacher(db, ctx, teacherProfileId);
  // On a conflict the insert writes nothing and returns no row. That turns a repeated grant, even
  // one made at the same time, into a readable answer instead of a database error.
  const [granted] = await db
    .insert(unitAuthorizations)
    .values({ unitId, teacherProfileId, access })
    .onConflictDoNothing()
    .returning({ id: unitAuthorizations.id });
  if (!granted) return fail(409, 'DUPLICATE', `${displayName}已有这个组织单元的授权，请刷新后查看`);
  const details = { unitId, teacherProfileId, access };
  await audit(db, ctx, { action: 'UNIT_GRANTED', target: granted.id, reason, details });
  return granted;
}

async function holdAuthorization(db: Db, ctx: AccountContext, id: string) {
  // Locks the authorization but not the joined unit. Of two requests at once, the second waits for
  // the first transaction to finish and then reads the new status, so it cannot change a grant
  // that was just revoked. The lock lasts only as long as the surrounding transaction.
  const [grant] = await db
    .select({ unitId: unitAuthorizations.unitId, status: unitAuthorizations.status })
    .from(unitAuthorizations)
    .innerJoin(organizationUnits, eq(organizationUnits.id, unitAuthorizations.unitId))
    .where(and(eq(unitAuthorizations.id, id), eq(organizationUnits.accountId, ctx.account.id)))
    .for('no key update', { of: unitAuthorizations });
  // An unknown id and an authorization in another account get the same answer.
  if (!grant) return notFound('授权');
  if (grant.status !== 'ACTIVE') return conflict('授权已撤销，请刷新后查看');
  return grant;
}

export async function changeAuthorization(
  db: Db,
  ctx: AccountContext,
  id: string,
  expectedVersion: number,
  { access, reason }: UnitGrantChange,
) {
  const { unitId } = await holdAuthorization(db, ctx, id);
  // The lock alone would let a caller overwrite a change that she has not seen; the expected
  // version guards against that. The new version is returned for her next change.
  const { version } = await updateVersioned(db, unitAuthorizations, id, expectedVersion, { access });
  await audit(db, ctx, { action: 'UNIT_GRANT_CHANGED', target: id, reason, details: { unitId, access } });
  return { id, version };
}

export async function revokeAuthorization(
  db: Db,
  ctx: AccountContext,
  id: string,
  expectedVersion: number,
  reason: string,
) {
  // Revoking twice ends here with a conflict, as the row is no longer active. The unit id is kept
  // for the audit entry.
  const { unitId } = await holdAuthorization(db, ctx, id);
  await updateVersioned(db, unitAuthorizations, id, expectedVersion, { status: 'REVOKED' });
  await audit(db, ctx, { action: 'UNIT_GRANT_REVOKED', target: id, reason, details: { unitId } });
}
