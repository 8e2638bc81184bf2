import { type SQL, sql } from 'drizzle-orm';

/** Who called the roll, and when: rows of `user_id` and `at`, one for each mark. */
export const rolls = sql`select recorded_by as user_id, updated_at as at from attendance_records`;

/** The same of these teachers. `teachers` is an array in SQL. */
export const rollsBy = (teachers: SQL) => sql`${rolls} where recorded_by = any(${teachers})`;
