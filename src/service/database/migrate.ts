import { sql } from 'drizzle-orm';
import type { Db } from './db.ts';

const files = import.meta.glob<string>('../migrations/*.sql', { query: '?raw', import: 'default', eager: true });

const migrations = Object.entries(files)
  .map(([path, statements]) => ({ name: path.slice(path.lastIndexOf('/') + 1, -'.sql'.length), statements }))
  .sort((a, b) => (a.name < b.name ? -1 : 1));

export async function migrate(db: Db) {
  await db.execute(
    sql`create table if not exists migrations (name text primary key, applied_at timestamptz not null default now())`,
  );
  const { rows } = await db.execute<{ name: string }>(sql`select name from migrations`);
  const applied = new Set(rows.map((row) => row.name));
  for (const { name, statements } of migrations) {
    if (applied.has(name)) continue;
    await db.transaction(async (tx) => {
      await tx.execute(sql.raw(statements));
      await tx.execute(sql`insert into migrations (name) values (${name})`);
    });
  }
}
