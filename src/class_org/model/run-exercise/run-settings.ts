/*
 * Defines how a class runs and reads these settings back from the browser's storage. Stored data
 * counts as unknown: `normalizeRunExerciseSettings` goes through it field by field and takes the
 * default, or an empty list, where a value doesn't fit. Lists have normalizers of their own, which
 * first drop bad entries and then keep the first one for each student or key. The lists of roles
 * and arrangements serve both as types and as the check at run time.
 */
import { type BrowserStore, browserStore } from '#core/browser-store.ts';
import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/request/text-of.ts';

export interface RunScoreItem {
  /**
   * Saved scores are found by this key. The label may change freely, but a new key cuts the item
   * off from its scores in old records.
   */
  key: string;
  label: string;
}

/**
 * A role added here must get a label below, too, and is then accepted from storage.
 */
export const runLeaderRoles = ['LEAD', 'FLAG', 'BOARD'] as const;
export type RunLeaderRole = (typeof runLeaderRoles)[number];
export const runLeaderLabels: Record<RunLeaderRole, string> = { LEAD: '领操员', FLAG: '旗手', BOARD: '举牌手' };

/** A student leads in one role at most. */
export interface RunLeader {
  studentId: string;
  role: RunLeaderRole;
}

/** Who doesn't run for a longer time. */
export interface RunExemption {
  studentId: string;
  reason: string;
  /** The last day, as 2026-09-30; null for no end. */
  until: string | null;
}

export const runArrangements = ['STUDENT_NO', 'NAME', 'RANDOM'] as const;
export type RunArrangement = (typeof runArrangements)[number];

/** How a class runs. It lives in this browser alone. */
export interface RunExerciseSettings {
  /** From 1 for Monday, ascending. None: there is no run. */
  days: number[];
  /** As 09:30. */
  startTime: string;
  endTime: string;
  location: string;
  /** Students in a row of the formation. */
  columns: number;
  scoreItems: RunScoreItem[];
  leaders: RunLeader[];
  exemptions: RunExemption[];
  /** The formation by student id, row by row. */
  order: string[];
  /** The one chosen last. */
  arrangement: RunArrangement;
  /** Of the last change; null as long as nobody has set anything up. */
  updatedAt: string | null;
}

export const LONGEST_RUN_LOCATION = 60;
export const LONGEST_RUN_REASON = 60;
export const LONGEST_SCORE_LABEL = 20;
export const MOST_SCORE_ITEMS = 12;

export const DEFAULT_RUN_SCORE_ITEMS: readonly RunScoreItem[] = [
  { key: 'attendance', label: '出勤人数' },
  { key: 'gather', label: '集合速度' },
  { key: 'order', label: '队列整齐' },
  { key: 'slogan', label: '口号响亮' },
  { key: 'uniform', label: '服装统一' },
  { key: 'exit', label: '退场秩序' },
];

/**
 * Built anew on each call, with copied items, so that a change to one class's settings can't reach
 * the shared defaults.
 */
export const defaultRunExerciseSettings = (): RunExerciseSettings => ({
  days: [1, 2, 3, 4, 5],
  startTime: '09:30',
  endTime: '10:00',
  location: '',
  columns: 6,
  scoreItems: DEFAULT_RUN_SCORE_ITEMS.map((item) => ({ ...item })),
  leaders: [],
  exemptions: [],
  order: [],
  arrangement: 'STUDENT_NO',
  updatedAt: null,
});

export const runExerciseSettingsStore = (classId: string): BrowserStore<RunExerciseSettings> =>
  browserStore(`kelvo.run-exercise.v1:${encodeURIComponent(classId)}`, normalizeRunExerciseSettings);

/**
 * Checks the form, not the calendar: 2026-02-30 passes. The fixed width matters, since days are
 * compared as texts elsewhere, and 2026-3-5 would sort after 2026-12-01.
 */
export const isDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);

const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

/** The first of each student, or of each key. */
function firstOfEach<Item>(items: Item[], keyOf: (item: Item) => string): Item[] {
  // A Map keeps the order of insertion, so the entries that remain stay in their order.
  const found = new Map<string, Item>();
  for (const item of items) if (!found.has(keyOf(item))) found.set(keyOf(item), item);
  return [...found.values()];
}

/** One odd value spoils none of the others. */
export function normalizeRunExerciseSettings(stored: unknown): RunExerciseSettings {
  // With nothing stored, each field falls back by itself. An empty list of days is kept, as it
  // means no run, whereas a missing one gives Monday to Friday.
  const value = isRecord(stored) ? stored : {};
  const defaults = defaultRunExerciseSettings();
  // 9:30 without the leading zero doesn't fit and gives the fallback.
  const timeOr = (time: unknown, fallback: string) => (/^\d{2}:\d{2}$/.test(textOf(time)) ? textOf(time) : fallback);
  // A text such as 8 is read as a number. A missing value gives NaN, which fails the integer check
  // below and leads to the default of 6.
  const columns = Number(value.columns);
  return {
    days: Array.isArray(value.days)
      ? [1, 2, 3, 4, 5, 6, 7].filter((day) => (value.days as unknown[]).includes(day))
      : defaults.days,
    startTime: timeOr(value.startTime, defaults.startTime),
    endTime: timeOr(value.endTime, defaults.endTime),
    location: textOf(value.location).trim().slice(0, LONGEST_RUN_LOCATION),
    columns: Number.isInteger(columns) && columns >= 2 && columns <= 20 ? columns : defaults.columns,
    scoreItems: normalizeRunScoreItems(value.scoreItems),
    leaders: normalizeRunLeaders(value.leaders),
    exemptions: normalizeRunExemptions(value.exemptions),
    order: Array.isArray(value.order) ? [...new Set(value.order.map(textOf).filter(Boolean))] : [],
    arrangement: runArrangements.find((known) => known === value.arrangement) ?? defaults.arrangement,
    updatedAt: typeof value.updatedAt === 'string' ? value.updatedAt : null,
  };
}

export function normalizeRunScoreItems(stored: unknown): RunScoreItem[] {
  // An item with too long a label is dropped, not shortened.
  const items = recordsOf(stored)
    .map((item) => ({ key: textOf(item.key).trim(), label: textOf(item.label).trim() }))
    .filter(({ key, label }) => key && label && label.length <= LONGEST_SCORE_LABEL);
  // Cut after the duplicates are gone, so that they don't use up any of the 12 places.
  const accepted = firstOfEach(items, ({ key }) => key).slice(0, MOST_SCORE_ITEMS);
  // There is always something to score: if no item remains, the default ones return.
  return accepted.length > 0 ? accepted : defaultRunExerciseSettings().scoreItems;
}

export function normalizeRunLeaders(stored: unknown): RunLeader[] {
  // Unknown roles go before the duplicates do. A student stored first as COOK and then as FLAG
  // thus still becomes FLAG.
  const leaders = recordsOf(stored).flatMap(({ studentId, role }) => {
    const known = runLeaderRoles.find((one) => one === role);
    return typeof studentId === 'string' && known ? [{ studentId, role: known }] : [];
  });
  return firstOfEach(leaders, ({ studentId }) => studentId);
}

export function normalizeRunExemptions(stored: unknown): RunExemption[] {
  // An entry needs a student and a reason that isn't blank. An end that is no day becomes null, so
  // the exemption then runs without end.
  const exemptions = recordsOf(stored)
    .map(({ studentId, reason, until }) => ({
      studentId: textOf(studentId),
      reason: textOf(reason).trim().slice(0, LONGEST_RUN_REASON),
      until: isDay(until) ? until : null,
    }))
    .filter(({ studentId, reason }) => studentId && reason);
  // The first valid entry of a student wins, even if a later one ends on another day.
  return firstOfEach(exemptions, ({ studentId }) => studentId);
}
