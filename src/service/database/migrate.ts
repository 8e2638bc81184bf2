import { sql } from 'drizzle-orm';
import type { Db } from './db.ts';

const files = import.meta.glob<string>('../migrations/*.sql', { query: '?raw', import: 'default', eager: true });

export const migrations = Object.entries(files)
  .map(([path, statements]) => ({ name: path.slice(path.lastIndexOf('/') + 1, -'.sql'.length), statements }))
  .sort((a, b) => (a.name < b.name ? -1 : 1));

/** The database was changed by a newer version of the service, which this one would damage. */
export class DatabaseIsNewer extends Error {}

/** Names that some files had when folders were made which are still in use. */
const FORMER_NAMES = { '0175-usage-stored-until': '0176-usage-stored-until' };

/** Brings the tables up to date: every file of `migrations` runs once, in the order of its number. */
export async function migrate(db: Db, wanted = migrations) {
  await db.transaction(async (tx) => {
    // Services that start at once on the same server take turns.
    await tx.execute(sql`select pg_advisory_xact_lock(4173)`);
    await tx.execute(
      sql`create table if not exists migrations (name text primary key, applied_at timestamptz not null default now())`,
    );
    for (const [former, name] of Object.entries(FORMER_NAMES))
      await tx.execute(sql`update migrations set name = ${name} where name = ${former}`);
    let applied = await readApplied(tx);
    const known = new Set(wanted.map(({ name }) => name));
    if ([...applied].some((name) => !known.has(name))) throw new DatabaseIsNewer();
    for (const { name, statements } of wanted) {
      if (applied.has(name)) continue;
      await tx.execute(sql.raw(statements));
      await tx.execute(sql`insert into migrations (name) values (${name})`);
      applied = await readApplied(tx); // one that repairs old tables may have asked for another to run again
    }
  });
}

async function readApplied(db: Db) {
  const { rows } = await db.execute<{ name: string }>(sql`select name from migrations`);
  return new Set(rows.map(({ name }) => name));
}
