import { DrizzleQueryError } from 'drizzle-orm';
import type { Db } from './db.ts';

/** The PostgreSQL error code behind a failed query, as 23505, or that of the lost connection, as ECONNRESET. */
export function databaseErrorCode(error: unknown): string | undefined {
  const cause = error instanceof DrizzleQueryError ? error.cause : error;
  return (cause as { code?: string } | undefined)?.code;
}

const DEADLOCK = '40P01';
const SERIALIZATION_FAILURE = '40001';

/** Runs the work again when the server asks for it, because two transactions stood in each other's way. */
export async function transaction<T>(db: Db, work: (tx: Db) => Promise<T>, attempts = 3): Promise<T> {
  try {
    return await db.transaction(work);
  } catch (error) {
    const code = databaseErrorCode(error);
    if (attempts > 1 && (code === DEADLOCK || code === SERIALIZATION_FAILURE)) {
      return transaction(db, work, attempts - 1);
    }
    throw error;
  }
}
