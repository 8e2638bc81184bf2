import { type SQL, sql } from 'drizzle-orm';

/** When these teachers published homework: rows of `user_id` and `at`. `teachers` is an array in SQL. */
export const homeworkBy = (teachers: SQL) =>
  sql`select created_by as user_id, created_at as at from checkin_tasks
    where created_by = any(${teachers}) and task_type = 'ASSIGNMENT' and lifecycle_status <> 'DRAFT'`;
