import { type SQL, sql } from 'drizzle-orm';

/** When these teachers called the roll: rows of `user_id` and `at`, one for each mark. `teachers` is an array in SQL. */
export const rollsBy = (teachers: SQL) =>
  sql`select recorded_by as user_id, updated_at as at from attendance_records where recorded_by = any(${teachers})`;
