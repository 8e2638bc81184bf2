import { type SQL, sql } from 'drizzle-orm';

/**
 * How many classes and students these teachers have today, without those that they only look after for a school. A row
 * of `user_id`, `classes`, `students`, `class_at` and `students_at`, since when there were any, for each who has a class.
 * `teachers` is an array in SQL.
 */
export const teachingScale = (teachers: SQL) => sql`
  select taught.user_id, count(distinct taught.class_id)::int as classes, count(distinct m.student_id)::int as students,
    min(c.created_at) as class_at, min(m.joined_at) as students_at
  from class_access taught
  join classes c on c.id = taught.class_id
  left join class_memberships m on m.class_id = taught.class_id and m.status = 'ACTIVE'
  where taught.user_id = any(${teachers}) and taught.class_status = 'ACTIVE'
    and taught.role in ('HOMEROOM', 'SUBJECT', 'ASSISTANT')
  group by taught.user_id`;
