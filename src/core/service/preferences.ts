import { and, eq } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { preferences } from './tables.ts';

/** What the user has set, as it was sent: whoever reads it checks it. */
export async function readPreference(db: Db, userId: number, key: string): Promise<unknown> {
  const [row] = await db
    .select({ value: preferences.value })
    .from(preferences)
    .where(and(eq(preferences.userId, userId), eq(preferences.key, key)));
  return row?.value;
}

export async function writePreference(db: Db, userId: number, key: string, value: unknown) {
  const written = { value, updatedAt: new Date() };
  await db
    .insert(preferences)
    .values({ userId, key, ...written })
    .onConflictDoUpdate({ target: [preferences.userId, preferences.key], set: written });
}
