import { and, eq, inArray, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { SessionContext } from '#service/request-context.ts';
import { versionConflict } from '#service/versioned-update.ts';
import { holdsEverywhere } from '../registries/preference-scopes.ts';
import { preferences } from './tables.ts';

/** Whose settings are asked for, in which kind of session, and in which account the page works. */
export type PreferenceOwner = Pick<SessionContext, 'confinedTo' | 'accountId'> & { user: { id: number } };

const keyAt = (key: string, accountId: string) => `${key}@${accountId}`;

/** The name under which this session stores the setting. */
const writtenKey = ({ confinedTo }: Pick<PreferenceOwner, 'confinedTo'>, key: string) =>
  confinedTo && !holdsEverywhere(key) ? keyAt(key, confinedTo) : key;

interface StoredPreference {
  key: string;
  value: unknown;
  /** The version that a write has to name; 0 when nothing is stored yet. */
  version: number;
}

/** What the user has set, as it was sent: whoever reads it checks it. Where both are there, her own comes first. */
export async function readPreferences(
  db: Db,
  { user, confinedTo, accountId }: PreferenceOwner,
  keys: readonly string[],
): Promise<StoredPreference[]> {
  const school = confinedTo ?? accountId;
  const own = confinedTo ? keys.filter(holdsEverywhere) : keys;
  const rows = await db
    .select({ key: preferences.key, value: preferences.value, version: preferences.version })
    .from(preferences)
    .where(
      and(
        eq(preferences.userId, user.id),
        inArray(preferences.key, [...own, ...(school ? keys.map((key) => keyAt(key, school)) : [])]),
      ),
    );
  const found = new Map(rows.map((row) => [row.key, row]));
  return keys.flatMap((key) => {
    const kept = found.get(key) ?? (school && found.get(keyAt(key, school)));
    const version = found.get(writtenKey({ confinedTo }, key))?.version ?? 0;
    return kept ? [{ key, value: kept.value, version }] : [];
  });
}

export async function readPreference(db: Db, owner: PreferenceOwner, key: string): Promise<unknown> {
  const [found] = await readPreferences(db, owner, [key]);
  return found?.value;
}

/** With the `expected` version it replaces only what that writer has read. Returns the new one. */
export async function writePreference(
  db: Db,
  owner: PreferenceOwner,
  key: string,
  value: unknown,
  expected?: number,
): Promise<number> {
  const [written] = await db
    .insert(preferences)
    .values({ userId: owner.user.id, key: writtenKey(owner, key), value })
    .onConflictDoUpdate({
      target: [preferences.userId, preferences.key],
      set: { value, updatedAt: new Date(), version: sql`${preferences.version} + 1` },
      setWhere: expected === undefined ? undefined : eq(preferences.version, expected),
    })
    .returning({ version: preferences.version });
  return written ? written.version : versionConflict();
}
