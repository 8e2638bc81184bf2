/*
 * Reads two lists about one student in one class: the follow-ups the student is linked to, and the
 * notes and closing summaries written on them. The visibility condition is awaited first, and both
 * queries carry it. Each list is cut to the requested length but comes with the count of all its
 * matches.
 */
import { and, desc, eq, gte, inArray, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { visibleFollowups } from './followups.ts';
import { followupEvents, followupStudents, followups } from './tables.ts';

/**
 * The window count is taken before the limit applies: with 12 matches and a limit of 5, each of
 * the five rows says 12.
 */
const total = sql<number>`(count(*) over ())::integer`;

/**
 * What a class has agreed upon for one student, and what was noted on it since the student was linked, as far as the asker
 * may see it: newest first. Refuses who may see nothing.
 */
export async function readStudentFollowups(
  db: Db,
  ctx: AccountContext,
  { classId, studentId }: { classId: string; studentId: string },
  most: number,
) {
  const isVisible = await visibleFollowups(db, ctx, classId);
  // Both queries join on the student as well as the follow-up, so classmates linked to the same
  // follow-up do not multiply its rows.
  const isOfStudent = and(eq(followupStudents.followupId, followups.id), eq(followupStudents.studentId, studentId));
  // An event with neither note nor summary falls back to '' in the last condition and drops out,
  // so the selected text is not null in what remains. Notes of the same instant are ordered by id.
  const [begun, noted] = await Promise.all([
    db
      .select({
        id: followups.id,
        tag: followups.tag,
        description: followups.description,
        createdAt: followups.createdAt,
        total,
      })
      .from(followups)
      .innerJoin(followupStudents, isOfStudent)
      .where(isVisible)
      .orderBy(desc(followups.createdAt))
      .limit(most),
    db
      .select({
        id: followupEvents.id,
        followupId: followups.id,
        tag: followups.tag,
        isShared: followups.isShared,
        type: followupEvents.type,
        text: sql<string>`coalesce(${followupEvents.payload} ->> 'note', ${followupEvents.payload} ->> 'summary')`,
        createdAt: followupEvents.createdAt,
        total,
      })
      .from(followupEvents)
      .innerJoin(followups, eq(followups.id, followupEvents.followupId))
      .innerJoin(followupStudents, isOfStudent)
      .where(
        and(
          isVisible,
          gte(followupEvents.createdAt, followupStudents.linkedAt),
          inArray(followupEvents.type, ['NOTE', 'COMPLETED']),
          sql`coalesce(${followupEvents.payload} ->> 'note', ${followupEvents.payload} ->> 'summary', '') <> ''`,
        ),
      )
      .orderBy(desc(followupEvents.createdAt), desc(followupEvents.id))
      .limit(most),
  ]);
  // The total travels on the rows, so an empty list has none to read and counts as 0.
  return {
    begun: { total: begun[0]?.total ?? 0, items: begun },
    noted: { total: noted[0]?.total ?? 0, items: noted },
  };
}
