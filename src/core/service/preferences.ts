import { and, eq, inArray } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import type { SessionContext } from '#service/request-context.ts';
import { preferences } from './tables.ts';

/** Whose settings are asked for, in which kind of session, and in which account the page works. */
export type PreferenceOwner = Pick<SessionContext, 'confinedTo' | 'accountId'> & { user: { id: number } };

/**
 * How the workbench looks and counts. Everything else can name people or reach others: what somebody sets who has signed
 * in through her school stays at that school, and what she has set elsewhere stays out of it.
 */
const SAME_EVERYWHERE = [
  'personal.appearance',
  'personal.language',
  'personal.notifications.teachingMemo',
  'personal.dashboard.quickActions',
  'personal.dashboard.calendarSources',
  'personal.weekStartDay',
  'personal.timetable.showWeekends',
  'personal.timetable.showSaturday',
  'personal.timetable.showSunday',
  'personal.timetable.showNonCurrentWeek',
  'personal.timetable.showDateInHeader',
  'personal.timetable.showDayPartSeparators',
  'personal.timetable.showTeacherNames',
  'personal.subjectList',
  'personal.orgManagedSettingsSubscriptions',
  'personal.onboardingProfile',
  'personal.assignments',
  'personal.teachingPreferences',
  'personal.classPositions',
  'personal.evaluation.tags',
];

const keyAt = (key: string, accountId: string) => `${key}@${accountId}`;

/** What the user has set, as it was sent: whoever reads it checks it. Where both are there, her own comes first. */
export async function readPreferences(
  db: Db,
  { user, confinedTo, accountId }: PreferenceOwner,
  keys: readonly string[],
): Promise<{ key: string; value: unknown }[]> {
  const school = confinedTo ?? accountId;
  const own = confinedTo ? keys.filter((key) => SAME_EVERYWHERE.includes(key)) : keys;
  const rows = await db
    .select({ key: preferences.key, value: preferences.value })
    .from(preferences)
    .where(
      and(
        eq(preferences.userId, user.id),
        inArray(preferences.key, [...own, ...(school ? keys.map((key) => keyAt(key, school)) : [])]),
      ),
    );
  const found = new Map(rows.map(({ key, value }) => [key, value]));
  return keys.flatMap((key) => {
    const kept = [key, school ? keyAt(key, school) : key].find((name) => found.has(name));
    return kept ? [{ key, value: found.get(kept) }] : [];
  });
}

export async function readPreference(db: Db, owner: PreferenceOwner, key: string): Promise<unknown> {
  const [found] = await readPreferences(db, owner, [key]);
  return found?.value;
}

export async function writePreference(db: Db, { user, confinedTo }: PreferenceOwner, key: string, value: unknown) {
  const written = { value, updatedAt: new Date() };
  const isOfSchool = confinedTo && !SAME_EVERYWHERE.includes(key);
  await db
    .insert(preferences)
    .values({ userId: user.id, key: isOfSchool ? keyAt(key, confinedTo) : key, ...written })
    .onConflictDoUpdate({ target: [preferences.userId, preferences.key], set: written });
}
