import { join } from 'node:path';
import { drizzle } from 'drizzle-orm/node-postgres';
import type { ClientBase } from 'pg';
import { logError } from '../log.ts';
import type { Settings } from '../settings.ts';
import type { Db } from './db.ts';
import { type Durability, startEngine } from './engine.ts';
import { migrate } from './migrate.ts';
import { createPool } from './pool.ts';
import { vacuum } from './vacuum.ts';

export interface Database {
  db: Db;
  close(): Promise<void>;
}

/** A PostgreSQL server may spend a second on compiling a large query that runs faster without it. */
const withoutCompiling = (client: ClientBase) => client.query('set jit = off');

/** The database that the settings name, with all migrations done: a server's, or the embedded engine's. */
export async function openDatabase(
  { databaseUrl, dataDir }: Pick<Settings, 'databaseUrl' | 'dataDir'>,
  durability?: Durability,
): Promise<Database> {
  const engine = databaseUrl ? null : await startEngine(join(dataDir, 'database'), durability);
  const pool = engine?.pool ?? createPool({ connectionString: databaseUrl, max: 20, onConnect: withoutCompiling });
  const close = async () => {
    await pool.end();
    await engine?.stop();
  };
  const db = drizzle(pool);
  try {
    await migrate(db);
    await vacuum(db).catch(logError); // a full disk still lets everybody read
  } catch (error) {
    await close();
    throw error;
  }
  return { db, close };
}
