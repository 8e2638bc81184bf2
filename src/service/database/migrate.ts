import { sql } from 'drizzle-orm';
import type { Db } from './db.ts';

const files = import.meta.glob<string>('../migrations/*.sql', { query: '?raw', import: 'default', eager: true });

export const migrations = Object.entries(files)
  .map(([path, statements]) => ({ name: path.slice(path.lastIndexOf('/') + 1, -'.sql'.length), statements }))
  .sort((a, b) => (a.name < b.name ? -1 : 1));

/** The database was changed by a newer version of the service, which this one would damage. */
export class DatabaseIsNewer extends Error {}

/** Brings the tables up to date: every file of `migrations` runs once, in the order of its number. */
export async function migrate(db: Db, wanted = migrations) {
  await db.transaction(async (tx) => {
    // Services that start at once on the same server take turns.
    await tx.execute(sql`select pg_advisory_xact_lock(4173)`);
    await tx.execute(
      sql`create table if not exists migrations (name text primary key, applied_at timestamptz not null default now())`,
    );
    const { rows } = await tx.execute<{ name: string }>(sql`select name from migrations`);
    const applied = new Set(rows.map((row) => row.name));
    const known = new Set(wanted.map(({ name }) => name));
    if (rows.some(({ name }) => !known.has(name))) throw new DatabaseIsNewer();
    for (const { name, statements } of wanted) {
      if (applied.has(name)) continue;
      await tx.execute(sql.raw(statements));
      await tx.execute(sql`insert into migrations (name) values (${name})`);
    }
  });
}
