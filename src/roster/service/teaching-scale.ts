import { type SQL, sql } from 'drizzle-orm';

/**
 * How many classes and students these teachers have today, without those that they only look after for a school. A row
 * of `user_id`, `classes`, `students`, `class_at` and `ten_students_at`, since when there were any and ten of them, for
 * each who has a class. `teachers` is an array in SQL.
 */
export const teachingScale = (teachers: SQL) => sql`
  select taught.user_id, cardinality(class_ids) as classes, members.students, class_at, members.ten_students_at
  from (
    select a.user_id, array_agg(distinct a.class_id) as class_ids, min(c.created_at) as class_at
    from class_access a join classes c on c.id = a.class_id
    where a.user_id = any(${teachers}) and a.class_status = 'ACTIVE' and a.role in ('HOMEROOM', 'SUBJECT', 'ASSISTANT')
    group by a.user_id
  ) taught
  cross join lateral (
    select count(*)::int as students, max(since) filter (where n = 10) as ten_students_at
    from (
      select min(joined_at) as since, row_number() over (order by min(joined_at)) as n
      from class_memberships where class_id = any(class_ids) and status = 'ACTIVE' group by student_id
    ) students
  ) members`;
