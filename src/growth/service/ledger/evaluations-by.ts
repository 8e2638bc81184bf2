import { type SQL, sql } from 'drizzle-orm';

/** When these teachers evaluated a student: rows of `user_id` and `at`. `teachers` is an array in SQL. */
export const evaluationsBy = (teachers: SQL) =>
  sql`select created_by as user_id, created_at as at from growth_ledger
    where created_by = any(${teachers}) and type = 'EVALUATION' and reversal_of_id is null`;
