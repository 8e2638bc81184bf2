import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';

/** What a student was praised for in one dimension; entries without one stand by themselves. */
type Praise = {
  studentId: string;
  dimensionKey: string | null;
  times: number;
  growthValue: number;
  /** The Mondays of the weeks in which it was. */
  weeks: string[];
};

/** All praise that stands in a class. */
export async function readPraise(db: Db, timeZone: string, classId: string) {
  const { rows } = await db.execute<Praise>(sql`
    select student_id as "studentId", dimension_key as "dimensionKey", sum(times)::integer as times,
      sum(growth_value)::integer as "growthValue", array_agg(week::text) as weeks
    from (
      select student_id, dimension_key, date_trunc('week', occurred_at at time zone ${timeZone})::date as week,
        count(*) as times, sum(growth_value_delta) as growth_value
      from growth_ledger
      where class_id = ${classId} and type = 'EVALUATION'
        and (growth_value_delta > 0 or growth_value_delta = 0 and bean_delta > 0)
        and id not in (
          select reversal_of_id from growth_ledger where class_id = ${classId} and reversal_of_id is not null)
      group by student_id, dimension_key, week) by_week
    group by student_id, dimension_key`);
  return rows;
}
