import { and, eq } from 'drizzle-orm';
import { integer, jsonb, pgTable, text, timestamp } from 'drizzle-orm/pg-core';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';

const preferences = pgTable('preferences', {
  userId: integer('user_id').notNull(),
  key: text('key').notNull(),
  value: jsonb('value'),
  updatedAt: timestamp('updated_at', { withTimezone: true }).notNull().defaultNow(),
});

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

const PREFERENCES = '/api/kelvo/v1/preferences';
/** Seating snapshots of many classes run to megabytes. */
const MOST_BYTES = 8 * 1024 * 1024;
const Preference = z.object({ key: z.string().regex(/^personal\.[A-Za-z.]{1,80}$/), value: z.json() });

export function preferenceEndpoints(api: Api) {
  api.get(PREFERENCES, { access: 'session' }, async ({ db, ctx }) => ({
    items: await db
      .select({ key: preferences.key, value: preferences.value })
      .from(preferences)
      .where(eq(preferences.userId, ctx.user.id)),
  }));
  api.put(PREFERENCES, { access: 'session', body: Preference, bodyLimit: MOST_BYTES }, ({ db, ctx, body }) =>
    writePreference(db, ctx.user.id, body.key, body.value),
  );
}
