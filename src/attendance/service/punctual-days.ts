import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { type MarkableStatus, markableStatuses } from '../model/attendance-status.ts';

/** null: such a mark doesn't count. Leave is no reproach. */
const PUNCTUAL: Record<MarkableStatus, boolean | null> = { PRESENT: true, LATE: false, LEAVE: null, ABSENT: false };
const statusesOf = (...isPunctual: (boolean | null)[]) =>
  sql`any(${sql.param(markableStatuses.filter((status) => isPunctual.includes(PUNCTUAL[status])))}::text[])`;

/**
 * Who came on time on the days on which a roll was called, the oldest first: each student, and with null the class, when
 * everybody did.
 */
export async function punctualDays(db: Db, classId: string) {
  const { rows } = await db.execute<{ studentId: string | null; marks: boolean[] }>(sql`
    with days as (
      select student_id, attendance_date as day, bool_and(status = ${statusesOf(true)}) as is_punctual
      from attendance_records
      where class_id = ${classId} and status = ${statusesOf(true, false)}
      group by student_id, attendance_date)
    select student_id as "studentId", array_agg(is_punctual order by day) as marks from days group by student_id
    union all
    select null, array_agg(is_punctual order by day)
    from (select day, bool_and(is_punctual) as is_punctual from days group by day) of_class
    having count(*) > 0`);
  return rows;
}
