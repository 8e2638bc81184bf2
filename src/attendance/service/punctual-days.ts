import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';

/**
 * Who came on time on the days on which a roll was called, the oldest first: each student, and with null the class, when
 * everybody did. Leave is no reproach: such a record doesn't count.
 */
export async function punctualDays(db: Db, classId: string) {
  const { rows } = await db.execute<{ studentId: string | null; marks: boolean[] }>(sql`
    with days as (
      select student_id, attendance_date as day, bool_and(status = 'PRESENT') as is_punctual
      from attendance_records
      where class_id = ${classId} and status not in ('VOID', 'LEAVE')
      group by student_id, attendance_date)
    select student_id as "studentId", array_agg(is_punctual order by day) as marks from days group by student_id
    union all
    select null, array_agg(is_punctual order by day)
    from (select day, bool_and(is_punctual) as is_punctual from days group by day) of_class
    having count(*) > 0`);
  return rows;
}
