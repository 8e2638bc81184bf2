/*
 * Adds honours to a student and archives them. Archiving stamps the row and does not delete it,
 * and later lookups pass over stamped rows. Both functions write their audit entry after the
 * change, under the student and with the given reason.
 */
import { and, eq, isNull } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { NewHonor, RecordRemoval } from '../../contract.ts';
import { studentHonours } from '../tables.ts';

/**
 * The reason is split off because it belongs to the audit entry and not to the stored honour.
 */
export async function addHonour(db: Db, ctx: AccountContext, studentId: string, { reason, ...honour }: NewHonor) {
  const [added] = await db
    .insert(studentHonours)
    .values({ studentId, ...honour })
    .returning();
  await audit(db, ctx, { action: 'STUDENT_HONOUR_ADDED', target: studentId, reason });
  return { id: added?.id, version: added?.version };
}

export async function archiveHonour(
  db: Db,
  ctx: AccountContext,
  { studentId, honorId }: { studentId: string; honorId: string },
  { expectedVersion, reason }: RecordRemoval,
) {
  // A wrong student, an unknown id and an honour already archived all end in the same 404.
  const [live] = await db
    .select({ id: studentHonours.id })
    .from(studentHonours)
    .where(
      and(eq(studentHonours.id, honorId), eq(studentHonours.studentId, studentId), isNull(studentHonours.archivedAt)),
    );
  if (!live) fail(404, 'NOT_FOUND', '没有找到这项荣誉，可能已被归档');
  const archived = { archivedAt: new Date(), updatedAt: new Date() };
  // The lookup compares no versions; that is left to this call. If it throws, no audit entry is
  // written.
  const { version } = await updateVersioned(db, studentHonours, honorId, expectedVersion, archived);
  await audit(db, ctx, { action: 'STUDENT_HONOUR_ARCHIVED', target: studentId, reason });
  return { id: honorId, version };
}
