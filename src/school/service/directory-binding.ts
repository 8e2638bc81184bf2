import { and, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { directoryEntries } from './tables.ts';

/** Who has deleted her account may come again. */
const isFree = sql`not exists (
  select from users where users.id = ${directoryEntries.linkedUserId} and users.status <> 'DELETED')`;

/**
 * Tells whose account a directory entry belongs to: the one named, or the one with an address that she has proved to be
 * hers. Without such an entry, or when she or it is bound already, everything stays.
 */
export async function bindDirectoryEntry(
  db: Db,
  { accountId, userId }: { accountId: string; userId: number },
  entry: { id: string } | { provedEmail: string },
) {
  const isMeant =
    'id' in entry
      ? eq(directoryEntries.id, entry.id)
      : sql`lower(${directoryEntries.email}) = ${entry.provedEmail.toLowerCase()}`;
  const ofAccount = and(eq(directoryEntries.accountId, accountId), eq(directoryEntries.status, 'ACTIVE'));
  const isBound = await db.$count(directoryEntries, and(ofAccount, eq(directoryEntries.linkedUserId, userId)));
  if (isBound > 0) return;
  const meant = await db
    .select({ id: directoryEntries.id })
    .from(directoryEntries)
    .where(and(ofAccount, isMeant, isFree))
    .for('update');
  const [only] = meant;
  if (!only || meant.length > 1) return; // an address that two share tells nobody
  await db
    .update(directoryEntries)
    .set({ linkedUserId: userId, version: sql`${directoryEntries.version} + 1`, updatedAt: new Date() })
    .where(eq(directoryEntries.id, only.id));
}
