/*
 * Holds the table that decides what a teacher's preferences may contain and which value stands in
 * when nothing is stored. The small schemas above the table either refuse a value whole or tidy it
 * while parsing, so a value that passes can differ from the one given. Keys, value types, defaults
 * and the validator are derived from the table, so a new preference is added there and the rest
 * follows. The table is also held against the list of scoped preferences, and a key missing on
 * either side stops the type check.
 */
import * as z from 'zod/mini';
import { defaultLoginSecurity, loginSecurity } from '#core/account/login-security.ts';
import type { ScopedPreference } from '#core/registries/preference-scopes.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { defaultClassPositions, normalizeClassPosition } from '#roster/model/class-positions.ts';
import { calendarSourceKinds } from '../../calendar/calendar-sources.ts';
import { assignmentPreferences, defaultAssignmentPreferences } from './assignments.ts';
import { countdownCard, countdownEvents, countdownPresetDates } from './countdown-preferences.ts';
import { notificationWebhook, teachingMemo } from './notifications.ts';
import { onboardingProfile } from './onboarding-profile.ts';
import { defaultOrgManagedSubscriptions, orgManagedSubscriptions } from './org-managed-settings.ts';
import { distinct, textOrNull } from './schemas.ts';
import { teachingPreferences } from './teaching-preferences.ts';

/**
 * One list feeds both the runtime check and the type, so the two cannot drift apart.
 */
const quickActionIds = [
  'CLASS_DISPLAY',
  'QUICK_REWARD',
  'ASSIGN_TASK',
  'TEACHER_COLLABORATION',
  'BEHAVIOR_RECORD',
  'DAILY_CHECKIN',
  'RANDOM_PICKER',
] as const;
export type QuickActionId = (typeof quickActionIds)[number];

/**
 * The limit of four is checked before repeats are dropped: five ids with one repeated are refused,
 * while ['ASSIGN_TASK', 'ASSIGN_TASK'] becomes one entry. The first place of an id is the one
 * kept.
 */
const quickActions = z.pipe(
  z.array(z.enum(quickActionIds)).check(z.maxLength(4)),
  z.transform((ids) => [...new Set(ids)]),
);

/**
 * Repeats are refused here instead of being dropped. The order of the choice is lost on purpose of
 * the filter: the result follows calendarSourceKinds, so the same choice gives the same list
 * however it was ticked.
 */
const calendarSources = z.pipe(
  z.array(z.enum(calendarSourceKinds)).check(distinct()),
  z.transform((chosen) => calendarSourceKinds.filter((kind) => chosen.includes(kind))),
);

/**
 * A missing or blank short name becomes null, but one of more than 100 characters makes the entry
 * fail, and with it the whole subject list.
 */
const subjectEntry = z.object({
  code: trimmedText(100),
  name: trimmedText(100),
  shortName: textOrNull(z.maxLength(100)),
});

/**
 * The name is normalized first, so the limits of 1 to 20 characters, and the later check for
 * repeats, apply to the normalized form.
 */
const classPosition = z.pipe(
  z.pipe(z.string(), z.transform(normalizeClassPosition)),
  z.string().check(z.minLength(1), z.maxLength(20)),
);

const evaluationTag = z.object({ id: trimmedText(20), label: trimmedText(40) });
export type EvaluationDimensionTag = z.output<typeof evaluationTag>;
export const defaultEvaluationTags: EvaluationDimensionTag[] = [
  { id: '德', label: '思想品德' },
  { id: '智', label: '学业水平' },
  { id: '体', label: '身心健康' },
  { id: '美', label: '艺术素养' },
  { id: '劳', label: '劳动实践' },
];

/** By class. What is set for one is the affair of the seating page and of the service, which keep it small. */
const seatingRules = z.record(z.string(), z.unknown());

/** What is in a snapshot is the seating page's affair. */
const seatingSnapshots = z
  .record(z.string().check(z.regex(/^[0-9a-f-]{36}$/)), z.array(z.unknown()).check(z.maxLength(10)))
  .check(z.refine((byClass) => Object.keys(byClass).length <= 60));

/**
 * More than 200 entries fail the whole value, counted before cleaning. Within that limit, entries
 * that are no favourite are dropped quietly and repeats are merged.
 */
const coursewareFavorites = z.pipe(
  z.array(z.unknown()).check(z.maxLength(200)),
  z.transform((entries) => [...new Set(entries.filter(isFavorite))]),
);
/**
 * The length is measured with surrounding spaces, and the text is kept as it is, not trimmed.
 */
const isFavorite = (entry: unknown): entry is string =>
  typeof entry === 'string' && entry.trim() !== '' && entry.length <= 64;

/**
 * Ties the fallback to the output type of its schema. The fallback is not parsed here, so limits
 * such as a greatest length or no repeats must be kept by whoever writes it.
 */
const preference = <Schema extends z.core.$ZodType>(schema: Schema, fallback: z.output<Schema>) => ({
  schema,
  fallback,
});
const on = preference(z.boolean(), true);
const off = preference(z.boolean(), false);

/** Every preference of a teacher: what its value may be, and what holds without one. */
const preferences = {
  'personal.appearance': preference(z.object({ mode: z.enum(['system', 'light']) }), { mode: 'light' }),
  'personal.language': preference(z.literal('zh-CN'), 'zh-CN'),
  'personal.notifications.webhook': preference(z.nullable(notificationWebhook), null),
  'personal.notifications.teachingMemo': preference(teachingMemo, {
    enabled: false,
    leadMinutes: 10,
    digestEnabled: false,
    digestTime: '07:30',
  }),
  'personal.dashboard.quickActions': preference(quickActions, [
    'QUICK_REWARD',
    'ASSIGN_TASK',
    'TEACHER_COLLABORATION',
    'BEHAVIOR_RECORD',
  ]),
  'personal.dashboard.calendarSources': preference(calendarSources, [...calendarSourceKinds]),
  'personal.weekStartDay': preference(z.enum(['SUNDAY', 'MONDAY']), 'SUNDAY'),
  'personal.timetable.showWeekends': off,
  'personal.timetable.showSaturday': off,
  'personal.timetable.showSunday': off,
  'personal.timetable.showNonCurrentWeek': on,
  'personal.timetable.showDateInHeader': on,
  'personal.timetable.showDayPartSeparators': on,
  'personal.timetable.showTeacherNames': off,
  'personal.subjectList': preference(z.array(subjectEntry), []),
  'personal.orgManagedSettingsSubscriptions': preference(orgManagedSubscriptions, defaultOrgManagedSubscriptions),
  'personal.onboardingProfile': preference(onboardingProfile, { identity: null, gradeRange: null, gradeDetail: null }),
  'personal.assignments': preference(assignmentPreferences, defaultAssignmentPreferences),
  'personal.commonComments': preference(z.array(trimmedText(500)).check(z.maxLength(200), distinct()), []),
  'personal.teachingPreferences': preference(teachingPreferences, teachingPreferences.parse({})),
  'personal.seatingRules': preference(seatingRules, {}),
  'personal.loginSecurity': preference(loginSecurity, defaultLoginSecurity),
  'personal.followups.tags': preference(z.array(trimmedText(40)).check(z.maxLength(50), distinct()), [
    '作业跟进',
    '学生谈话',
    '学生事件',
    '家校沟通',
  ]),
  'personal.classPositions': preference(
    z.array(classPosition).check(z.maxLength(100), distinct()),
    defaultClassPositions,
  ),
  'personal.evaluation.tags': preference(
    z.array(evaluationTag).check(z.maxLength(20), distinct('id')),
    defaultEvaluationTags,
  ),
  'personal.countdownEvents': preference(countdownEvents, []),
  'personal.countdownPresetDates': preference(countdownPresetDates, {}),
  'personal.countdownCard': preference(countdownCard, { enabled: false, source: null, daysOnly: false }),
  'personal.seatingSnapshots': preference(seatingSnapshots, {}),
  'personal.coursewareFavorites': preference(coursewareFavorites, []),
} satisfies Record<ScopedPreference, unknown>;

export type PreferenceKey = keyof typeof preferences;
/**
 * Output types, that is, what a value looks like after its schema has tidied it.
 */
export type PreferenceValues = { [Key in PreferenceKey]: z.output<(typeof preferences)[Key]['schema']> };

/** In the order of the table, which loads and messages follow. */
export const preferenceKeys = Object.keys(preferences) as PreferenceKey[];

/** These stay in the browser that they were made in. */
export const localOnlyPreferenceKeys: readonly PreferenceKey[] = [
  'personal.countdownEvents',
  'personal.countdownPresetDates',
  'personal.countdownCard',
];

/** Too large for every start of a page: whoever shows one reads it by its key. */
export const preferencesReadAlone: readonly PreferenceKey[] = ['personal.seatingSnapshots'];

export const PREFERENCES = '/api/kelvo/v1/preferences';
/**
 * The array turns into text joined by commas, so with its one key the address ends in
 * ?without=personal.seatingSnapshots.
 */
export const PREFERENCES_AT_START = `${PREFERENCES}?without=${preferencesReadAlone}`;

/**
 * These are the fallback objects themselves, not copies. Changing a list or record taken from here
 * would change the default for the rest of the page, so build a new one instead.
 */
export const preferenceDefaults = Object.fromEntries(
  preferenceKeys.map((key) => [key, preferences[key].fallback]),
) as PreferenceValues;

/** The value as it is stored, or undefined when it is none for this key. */
export function validatePreference<Key extends PreferenceKey>(
  key: Key,
  value: unknown,
): PreferenceValues[Key] | undefined {
  // safeParse reports failure instead of throwing, and data is then undefined. Compare the result
  // with undefined, not for truth: false and null are valid values of some keys.
  return preferences[key].schema.safeParse(value).data as PreferenceValues[Key] | undefined;
}
