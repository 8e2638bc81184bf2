/*
 * Lists a school's departments and puts people into them or takes them out. Joining and leaving
 * both hold the person's entry first, so changes to one person's departments wait for each other.
 * A membership that ends is marked as detached and not deleted, and each change is recorded in the
 * audit under the person's id.
 */
import { and, asc, eq, sql } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { DirectoryUnit, NewDirectoryMembership } from '../../contract/directory.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';
import { holdUnit } from '../units/units.ts';
import { holdEntry } from './entries.ts';

export function listDirectoryUnits(db: Db, ctx: AccountContext): Promise<DirectoryUnit[]> {
  const { id, parentUnitId, sortOrder, name, accountId, status } = organizationUnits;
  // The list is flat, and the tree follows from parentUnitId. A parent that is not active is
  // missing from it, so a unit may name a parent the reader does not get.
  return db
    .select({ id, parentUnitId, sortOrder, name })
    .from(organizationUnits)
    .where(and(eq(accountId, ctx.account.id), eq(status, 'ACTIVE')))
    .orderBy(asc(sortOrder), asc(name), asc(id));
}

/** A new main department takes the place of the former one, in which the person stays. */
export async function joinUnit(
  db: Db,
  ctx: AccountContext,
  entryId: string,
  { organizationUnitId: unitId, isPrimary, sortOrder, reason }: NewDirectoryMembership,
) {
  // Holding the entry keeps two joins for one person from each making a main department at the
  // same time.
  await holdEntry(db, ctx, entryId, 'MANAGE_UNITS');
  const unit = await holdUnit(db, ctx, unitId);
  if (isPrimary) {
    // The former main department gives way before the new one is inserted. Its version rises, so
    // whoever still holds the old one gets a conflict on detaching it.
    await db
      .update(directoryMemberships)
      .set({ isPrimary: false, version: sql`${directoryMemberships.version} + 1` })
      .where(and(eq(directoryMemberships.entryId, entryId), eq(directoryMemberships.isPrimary, true)));
  }
  const [joined] = await db
    .insert(directoryMemberships)
    .values({ entryId, unitId, isPrimary, sortOrder })
    .onConflictDoNothing()
    .returning({ id: directoryMemberships.id });
  // A conflicting insert returns no row, which is how a repeated membership is noticed.
  if (!joined) return fail(409, 'DUPLICATE', `成员已在「${unit.name}」，请刷新后查看`);
  await audit(db, ctx, { action: 'DIRECTORY_UNIT_JOINED', target: entryId, reason, details: { unitId } });
  return joined;
}

export async function leaveUnit(
  db: Db,
  ctx: AccountContext,
  membershipId: string,
  expectedVersion: number,
  reason: string,
) {
  // The school is checked through the entry, so a membership of another school gets the same
  // answer as an unknown id.
  const [membership] = await db
    .select({ entryId: directoryEntries.id, unitId: directoryMemberships.unitId, status: directoryMemberships.status })
    .from(directoryMemberships)
    .innerJoin(directoryEntries, eq(directoryEntries.id, directoryMemberships.entryId))
    .where(and(eq(directoryMemberships.id, membershipId), eq(directoryEntries.accountId, ctx.account.id)));
  if (!membership) return notFound('部门归属');
  const { entryId, unitId, status } = membership;
  // The entry to hold is known only from the membership, which is therefore read before the lock.
  // A change made in between shows up as a different version in updateVersioned.
  await holdEntry(db, ctx, entryId, 'MANAGE_UNITS');
  if (status !== 'ACTIVE') return conflict('部门归属已移除，请刷新后查看');
  // Leaving the main department promotes no other, so a person may be left without one.
  const change = { status: 'DETACHED', isPrimary: false } as const;
  await updateVersioned(db, directoryMemberships, membershipId, expectedVersion, change);
  await audit(db, ctx, { action: 'DIRECTORY_UNIT_LEFT', target: entryId, reason, details: { unitId } });
}
