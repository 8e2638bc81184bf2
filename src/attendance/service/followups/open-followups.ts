import { and, asc, eq, lte, sql } from 'drizzle-orm';
import { todayIn } from '#core/service/catalogue.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { visibleFollowups } from './followups.ts';
import { followupStudents, followups } from './tables.ts';

interface OpenFollowup {
  id: string;
  description: string;
  dueDate: string | null;
  studentIds: string[];
  /** Today or before. */
  isDue: boolean;
  updatedAt: Date;
}

/** What is still to be done in the class, as far as the asker may see it: what is due first. Refuses who may see nothing. */
export async function openFollowups(db: Db, ctx: AccountContext, classId: string): Promise<OpenFollowup[]> {
  const isVisible = await visibleFollowups(db, ctx, classId);
  return db
    .select({
      id: followups.id,
      description: followups.description,
      dueDate: followups.dueDate,
      studentIds: sql<string[]>`array_agg(${followupStudents.studentId}::text)`,
      isDue: sql<boolean>`coalesce(${lte(followups.dueDate, todayIn(ctx.account.timeZone))}, false)`,
      updatedAt: followups.updatedAt,
    })
    .from(followups)
    .innerJoin(followupStudents, eq(followupStudents.followupId, followups.id))
    .where(and(isVisible, eq(followups.status, 'IN_PROGRESS')))
    .groupBy(followups.id)
    .orderBy(asc(followups.dueDate), followups.id);
}
