/*
 * Removes students from the stored behaviour statistics by rewriting the document of each class
 * they have a membership in. The classes are found through those memberships, so this has to run
 * before the memberships are deleted.
 */
import { and, eq, inArray, sql } from 'drizzle-orm';
import { classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { documents } from '#service/tables.ts';
import type { BehaviorStatsState } from '../../contract/behavior-stats.ts';
import type { BehaviorCountMap } from '../../model/behavior-counts.ts';
import { BEHAVIOR_STATS } from './endpoints.ts';

/** Takes students out of the statistics of all classes that they were ever in. */
export async function forgetBehaviorOf(db: Db, studentIds: string[]) {
  // Memberships of any status count, which brings in former classes. The id is cast because
  // `scopeId` holds text.
  const theirClasses = db
    .select({ id: sql`${classMemberships.classId}::text` })
    .from(classMemberships)
    .where(inArray(classMemberships.studentId, studentIds));
  // Locked until the end of the transaction, so that a save in between is not overwritten with an
  // older body.
  const rows = await db
    .select({ id: documents.id, body: documents.body })
    .from(documents)
    .where(and(eq(documents.kind, BEHAVIOR_STATS), inArray(documents.scopeId, theirClasses)))
    .for('update');
  for (const { id, body } of rows) {
    const state = withoutStudents(body as BehaviorStatsState, new Set(studentIds));
    // The higher version makes a save based on the old state fail instead of restoring the
    // students.
    await db
      .update(documents)
      .set({ body: state, version: sql`${documents.version} + 1` })
      .where(eq(documents.id, id));
  }
}

function withoutStudents(state: BehaviorStatsState, gone: ReadonlySet<string>): BehaviorStatsState {
  const isLeft = ({ studentId }: { studentId: string }) => !gone.has(studentId);
  // A day stays even when nobody is left on it: {day: {a: …}} without a becomes {day: {}}.
  const countsLeft = (counts: BehaviorCountMap): BehaviorCountMap =>
    Object.fromEntries(
      Object.entries(counts).map(([day, ofDay]) => [
        day,
        Object.fromEntries(Object.entries(ofDay).filter(([studentId]) => !gone.has(studentId))),
      ]),
    );
  return {
    ...state,
    records: countsLeft(state.records),
    revoked: countsLeft(state.revoked),
    events: state.events.filter(isLeft),
    followups: state.followups.filter(isLeft),
  };
}
