import { and, eq, gt, isNull, or, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/pg-core';
import type { Db } from '#service/database/db.ts';
import { growthLedger } from '../tables.ts';

/** Whatever each student of a class was praised for, by dimension: how often, for how much, and in which weeks. */
export async function readPraise(db: Db, timeZone: string, classId: string) {
  const reversal = alias(growthLedger, 'reversal');
  const { growthValueDelta, beanDelta, occurredAt } = growthLedger;
  return db
    .select({
      studentId: growthLedger.studentId,
      dimensionKey: growthLedger.dimensionKey,
      times: sql<number>`count(*)::integer`,
      growthValue: sql<number>`sum(${growthValueDelta})::integer`,
      /** The Mondays. */
      weeks: sql<
        string[]
      >`array_agg(distinct to_char(date_trunc('week', ${occurredAt} at time zone ${timeZone}), 'YYYY-MM-DD'))`,
    })
    .from(growthLedger)
    .leftJoin(reversal, eq(reversal.reversalOfId, growthLedger.id))
    .where(
      and(
        eq(growthLedger.classId, classId),
        eq(growthLedger.type, 'EVALUATION'),
        isNull(reversal.id),
        or(gt(growthValueDelta, 0), and(eq(growthValueDelta, 0), gt(beanDelta, 0))),
      ),
    )
    .groupBy(growthLedger.studentId, growthLedger.dimensionKey);
}
