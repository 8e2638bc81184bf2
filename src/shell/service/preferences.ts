import { eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { readPreferences, writePreference } from '#core/service/preferences.ts';
import { preferences } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { ifMatchVersionIfAny } from '#service/if-match.ts';
import {
  localOnlyPreferenceKeys,
  PREFERENCES,
  type PreferenceKey,
  preferenceKeys,
  validatePreference,
} from '../preferences/model/preference-keys.ts';
import { sanitizeSeatingRules } from '../preferences/model/seating-rules.ts';
import { sealWebhook, unsealWebhook, WEBHOOK } from './webhook.ts';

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

/** Seating snapshots of many classes run to megabytes. */
const MOST_BYTES = 16 * 1024 * 1024;

const sentPreference = z.object({
  key: z.enum(preferenceKeys.filter((key) => !localOnlyPreferenceKeys.includes(key))),
  value: z.unknown(),
});

/** All of them, one, or all but one. */
const wanted = z.object({ key: z.optional(z.string()), without: z.optional(z.string()) });

async function asKept(userId: number, key: PreferenceKey, value: unknown): Promise<unknown> {
  if (key === WEBHOOK) return sealWebhook(userId, value);
  return key === 'personal.seatingRules' ? sanitizeSeatingRules(value as Record<string, unknown>) : value;
}

export function preferenceEndpoints(api: Api) {
  api.get(PREFERENCES, { access: 'session', query: wanted }, async ({ db, ctx, query: { key, without } }) => {
    const wanted = preferenceKeys.filter((name) => (key === undefined || name === key) && name !== without);
    const items = await readPreferences(db, ctx, wanted);
    const webhook = items.find((item) => item.key === WEBHOOK);
    if (webhook) webhook.value = await unsealWebhook(ctx.user.id, webhook.value);
    return { items };
  });
  api.put(
    PREFERENCES,
    { access: 'session', body: sentPreference, bodyLimit: MOST_BYTES },
    async ({ db, ctx, body, request }) => {
      const value = validatePreference(body.key, body.value);
      if (value === undefined) return fail(400, 'INVALID_PREFERENCE', '偏好值无效');
      const kept = await asKept(ctx.user.id, body.key, value);
      return { version: await writePreference(db, ctx, body.key, kept, ifMatchVersionIfAny(request)) };
    },
  );
}
