import { and, eq } from 'drizzle-orm';
import { integer, json, pgTable, text, timestamp } from 'drizzle-orm/pg-core';
import * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import {
  localOnlyPreferenceKeys,
  type PreferenceKey,
  type PreferenceValues,
  preferenceDefaults,
  preferenceKeys,
  validatePreference,
} from '../preferences/model/preference-keys.ts';

const preferences = pgTable('preferences', {
  userId: integer('user_id').notNull(),
  key: text('key').notNull(),
  value: json('value'),
  updatedAt: timestamp('updated_at', { withTimezone: true }).notNull().defaultNow(),
});

/** What the user has set, or what holds without it. */
export async function readPreference<Key extends PreferenceKey>(
  db: Db,
  userId: number,
  key: Key,
): Promise<PreferenceValues[Key]> {
  const [row] = await db
    .select({ value: preferences.value })
    .from(preferences)
    .where(and(eq(preferences.userId, userId), eq(preferences.key, key)));
  return validatePreference(key, row?.value) ?? preferenceDefaults[key];
}

/** Everybody who has set it. */
export async function listPreference<Key extends PreferenceKey>(db: Db, key: Key) {
  const rows = await db
    .select({ userId: preferences.userId, value: preferences.value })
    .from(preferences)
    .where(eq(preferences.key, key));
  return rows.flatMap(({ userId, value }) => {
    const valid = validatePreference(key, value);
    return valid === undefined ? [] : [{ userId, value: valid }];
  });
}

export async function writePreference<Key extends PreferenceKey>(
  db: Db,
  userId: number,
  key: Key,
  value: PreferenceValues[Key],
) {
  const written = { value, updatedAt: new Date() };
  await db
    .insert(preferences)
    .values({ userId, key, ...written })
    .onConflictDoUpdate({ target: [preferences.userId, preferences.key], set: written });
}

const PREFERENCES = '/api/kelvo/v1/preferences';
/** Seating snapshots of many classes run to megabytes. */
const MOST_BYTES = 16 * 1024 * 1024;

const sentPreference = z.object({
  key: z.enum(preferenceKeys.filter((key) => !localOnlyPreferenceKeys.includes(key))),
  value: z.unknown(),
});

export function preferenceEndpoints(api: Api) {
  api.get(PREFERENCES, { access: 'session' }, async ({ db, ctx }) => ({
    items: await db
      .select({ key: preferences.key, value: preferences.value })
      .from(preferences)
      .where(eq(preferences.userId, ctx.user.id)),
  }));
  api.put(
    PREFERENCES,
    { access: 'session', body: sentPreference, bodyLimit: MOST_BYTES },
    async ({ db, ctx, body }) => {
      const value = validatePreference(body.key, body.value);
      if (value === undefined) return fail(400, 'INVALID_PREFERENCE', '偏好值无效');
      await writePreference(db, ctx.user.id, body.key, value);
    },
  );
}
