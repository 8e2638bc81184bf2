import { and, desc, eq, inArray, type SQL } from 'drizzle-orm';
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core';
import type { Db } from './database/db.ts';

/**
 * For what is kept only until its maker confirms it, as a checked list of students: of a person's the newest few stay,
 * or one could fill the disk before the day is over.
 */
export async function keepNewest(
  db: Db,
  table: PgTable & { id: PgColumn; createdAt: PgColumn },
  { maker, userId, isOpen, kept = 5 }: { maker: PgColumn; userId: number; isOpen?: SQL; kept?: number },
) {
  const own = db
    .select({ id: table.id })
    .from(table)
    .where(and(eq(maker, userId), isOpen));
  await db.delete(table).where(inArray(table.id, own.orderBy(desc(table.createdAt)).offset(kept)));
}
