import { and, eq, type InferSelectModel, sql } from 'drizzle-orm';
import type { PgColumn, PgTable, PgUpdateSetSource } from 'drizzle-orm/pg-core';
import type { Db } from './database/db.ts';
import { fail, notFound } from './fail.ts';

type VersionedTable = PgTable & { id: PgColumn; version: PgColumn };

/**
 * Changes a row if it still has the version that the writer saw, and answers it with its new version. `conflict` says to
 * who comes too late how to go on.
 */
export async function updateVersioned<Table extends VersionedTable>(
  db: Db,
  table: Table,
  id: string,
  expectedVersion: number,
  change: PgUpdateSetSource<Table>,
  conflict?: string,
): Promise<InferSelectModel<Table>> {
  const [updated] = await db
    .update(table as VersionedTable)
    .set({ ...change, version: sql`${table.version} + 1` })
    .where(and(eq(table.id, id), eq(table.version, expectedVersion)))
    .returning();
  if (updated) return updated as InferSelectModel<Table>;
  const [present] = await db
    .select({ version: table.version })
    .from(table as VersionedTable)
    .where(eq(table.id, id));
  if (!present) return notFound('记录');
  return versionConflict(conflict);
}

export function versionConflict(message = '内容已在别处更新，请核对最新内容后重试'): never {
  return fail(409, 'VERSION_CONFLICT', message);
}
