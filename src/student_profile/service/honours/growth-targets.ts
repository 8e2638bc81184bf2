/*
 * Sets the target of a class for one dimension, guarded by the version the caller last saw. A
 * value that is already stored returns its version at once, with no version check and no audit
 * entry. Otherwise the row is changed or begun, and the audit entry follows only when that
 * succeeded.
 */
import { and, eq } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type { GrowthTarget } from '../../contract.ts';
import { growthTargets } from '../tables.ts';

export async function setGrowthTarget(db: Db, ctx: AccountContext, classId: string, target: GrowthTarget) {
  const { dimensionKey, targetValue, expectedVersion, reason } = target;
  const [present] = await db
    .select()
    .from(growthTargets)
    .where(and(eq(growthTargets.classId, classId), eq(growthTargets.dimensionKey, dimensionKey)));
  // Of several targets saved one after the other a later one was refused: those before it are sent again as they were.
  if (present?.targetValue === targetValue) return { version: present.version };
  // With 50 stored at version 1, sending 60 with null is refused, while 60 with version 1 gives
  // version 2.
  const version = present
    ? await changeTarget(db, present.id, targetValue, expectedVersion)
    : await beginTarget(db, { classId, dimensionKey, targetValue }, expectedVersion);
  await audit(db, ctx, {
    action: 'GROWTH_TARGET_SET',
    target: classId,
    reason,
    details: { dimensionKey, targetValue },
  });
  return { version };
}

async function changeTarget(db: Db, id: string, targetValue: number, expectedVersion: number | null) {
  // Null says that the caller knew of no target, yet there is one she has not seen.
  if (expectedVersion === null) return versionConflict();
  const change = { targetValue, updatedAt: new Date() };
  return (await updateVersioned(db, growthTargets, id, expectedVersion, change)).version;
}

async function beginTarget(db: Db, target: typeof growthTargets.$inferInsert, expectedVersion: number | null) {
  if (expectedVersion !== null) return versionConflict();
  // Two callers may both have found no row. The one whose insert meets the other's row gets
  // nothing back, and that becomes a version conflict instead of a database error.
  const [begun] = await db.insert(growthTargets).values(target).onConflictDoNothing().returning();
  return begun?.version ?? versionConflict();
}
