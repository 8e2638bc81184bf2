import { setTimeout as pause } from 'node:timers/promises';
import { DrizzleQueryError } from 'drizzle-orm';
import { drizzle } from 'drizzle-orm/node-postgres';
import type { Pool } from 'pg';
import type { Db } from './db.ts';
import { EngineRefused } from './engine.ts';

const DEADLOCK = '40P01';
const SERIALIZATION_FAILURE = '40001';
const RETRY_PAUSE_MS = 50;

const causeOf = (error: unknown) => (error instanceof DrizzleQueryError ? error.cause : error);

/** The PostgreSQL error code behind a failed query, as 23505. */
export function databaseErrorCode(error: unknown): string | undefined {
  return (causeOf(error) as { code?: string } | undefined)?.code;
}

/** True when the database broke off or could not be reached; whatever was not committed is undone. */
export function isDatabaseLost(error: unknown): boolean {
  const cause = causeOf(error);
  if (cause instanceof EngineRefused) return true;
  // The driver says some of these only in words.
  const words = /^Connection terminated|connection error and is not queryable|timeout exceeded when trying to connect/;
  return (
    cause instanceof Error &&
    (/^(08|57P0|53300|ECONN|EPIPE)/.test(databaseErrorCode(error) ?? '') || words.test(cause.message))
  );
}

/** For work that only reads: does it again over a new connection when the old one broke. */
export async function withReconnect<T>(work: () => T | Promise<T>, attempts = 3): Promise<T> {
  try {
    return await work();
  } catch (error) {
    if (attempts === 1 || !isDatabaseLost(error)) throw error;
    await pause(RETRY_PAUSE_MS);
    return withReconnect(work, attempts - 1);
  }
}

/**
 * Runs the work again when two transactions stood in each other's way, or when the connection broke before the
 * commit. After it nobody can know whether the commit arrived: the browser's idempotency key settles that.
 */
export async function transaction<T>(db: Db, work: (tx: Db) => T | Promise<T>, attempts = 3): Promise<T> {
  let committing = false;
  try {
    return await onOneConnection(db, (connection) =>
      connection.transaction(async (tx) => {
        const result = await work(tx);
        committing = true;
        return result;
      }),
    );
  } catch (error) {
    const code = databaseErrorCode(error);
    const undone = code === DEADLOCK || code === SERIALIZATION_FAILURE || (!committing && isDatabaseLost(error));
    if (attempts === 1 || !undone) throw error;
    await pause(RETRY_PAUSE_MS);
    return transaction(db, work, attempts - 1);
  }
}

/** Drizzle would never give back a connection on which `begin` failed; inside a transaction there is one already. */
async function onOneConnection<T>(db: Db, work: (connection: Db) => Promise<T>): Promise<T> {
  const { $client: pool } = db as { $client?: Pool };
  if (!pool) return work(db);
  const client = await pool.connect();
  try {
    return await work(drizzle(client));
  } finally {
    client.release();
  }
}
