import { and, desc, eq, inArray, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isVisibleTo } from './followups.ts';
import { followupEvents, followupStudents, followups } from './tables.ts';

const total = sql<number>`(count(*) over ())::integer`;

/** What a class has agreed upon for one student, and what was noted on it, as far as the asker may see it: newest first. */
export async function readStudentFollowups(
  db: Db,
  ctx: AccountContext,
  { classId, studentId }: { classId: string; studentId: string },
  most: number,
) {
  const isOfStudent = and(
    eq(followups.classId, classId),
    isVisibleTo(ctx),
    inArray(
      followups.id,
      db
        .select({ id: followupStudents.followupId })
        .from(followupStudents)
        .where(eq(followupStudents.studentId, studentId)),
    ),
  );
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
      .where(isOfStudent)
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
      .where(
        and(
          isOfStudent,
          inArray(followupEvents.type, ['NOTE', 'COMPLETED']),
          sql`coalesce(${followupEvents.payload} ->> 'note', ${followupEvents.payload} ->> 'summary', '') <> ''`,
        ),
      )
      .orderBy(desc(followupEvents.createdAt), desc(followupEvents.id))
      .limit(most),
  ]);
  return {
    begun: { total: begun[0]?.total ?? 0, items: begun },
    noted: { total: noted[0]?.total ?? 0, items: noted },
  };
}
