/*
 * Removes the given students from stored officer charts: from the current assignments, the history
 * and the snapshots. It finds the charts through class memberships, locks their rows, and writes
 * each body back under a raised version.
 */
import { and, eq, inArray, sql } from 'drizzle-orm';
import { classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { documents } from '#service/tables.ts';
import type { CadreAssignments, CadreStore } from '../../model/cadre/cadre-store.ts';

export const CADRE_CHART = 'CADRE_CHART';

/** Takes students out of the charts of all classes that they were ever in. */
export async function forgetOfficers(db: Db, studentIds: string[]) {
  // Memberships of any status count. The ids become text to be compared with scopeId.
  const theirClasses = db
    .select({ id: sql`${classMemberships.classId}::text` })
    .from(classMemberships)
    .where(inArray(classMemberships.studentId, studentIds));
  // Inside the caller's transaction these locks keep any other write from slipping between this
  // read and the update below.
  const rows = await db
    .select({ id: documents.id, body: documents.body })
    .from(documents)
    .where(and(eq(documents.kind, CADRE_CHART), inArray(documents.scopeId, theirClasses)))
    .for('update');
  const isLeft = (studentId: string) => !studentIds.includes(studentId);
  // A role keeps its key when its last holder goes: 班长 with ['a'] becomes 班长 with [] once a is
  // taken out.
  const without = (assignments: CadreAssignments): CadreAssignments =>
    Object.fromEntries(Object.entries(assignments).map(([role, ids]) => [role, ids.filter(isLeft)]));
  for (const { id, body } of rows) {
    const store = body as CadreStore;
    const left: CadreStore = {
      ...store,
      assignments: without(store.assignments),
      history: store.history.filter(({ studentId }) => isLeft(studentId)),
      snapshots: store.snapshots.map((snapshot) => ({ ...snapshot, assignments: without(snapshot.assignments) })),
    };
    await db
      .update(documents)
      .set({ body: left, version: sql`${documents.version} + 1` })
      .where(eq(documents.id, id));
  }
}
