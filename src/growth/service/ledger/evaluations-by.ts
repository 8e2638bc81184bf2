import { type SQL, sql } from 'drizzle-orm';

/** Who evaluated a student, and when: rows of `user_id` and `at`. */
export const evaluations = sql`select created_by as user_id, created_at as at from growth_ledger
  where type = 'EVALUATION' and reversal_of_id is null`;

/** The same of these teachers. `teachers` is an array in SQL. */
export const evaluationsBy = (teachers: SQL) => sql`${evaluations} and created_by = any(${teachers})`;
