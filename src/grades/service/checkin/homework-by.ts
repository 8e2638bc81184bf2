import { type SQL, sql } from 'drizzle-orm';

/** Who published homework, and when: rows of `user_id` and `at`. */
export const homework = sql`select created_by as user_id, created_at as at from checkin_tasks
  where task_type = 'ASSIGNMENT' and lifecycle_status <> 'DRAFT'`;

/** The same of these teachers. `teachers` is an array in SQL. */
export const homeworkBy = (teachers: SQL) => sql`${homework} and created_by = any(${teachers})`;
