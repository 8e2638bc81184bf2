import type { PgColumn, PgInsertValue, PgTable } from 'drizzle-orm/pg-core';
import type { Db } from './db.ts';

/** Writes one row and gives its id. What may write nothing, as `onConflictDoNothing`, asks the database itself. */
export async function insertRow<Table extends PgTable & { id: PgColumn }>(
  db: Db,
  table: Table,
  row: PgInsertValue<Table>,
): Promise<Table['$inferSelect']['id']> {
  const [made] = await db.insert(table).values(row).returning({ id: table.id });
  return made?.id as Table['$inferSelect']['id'];
}
