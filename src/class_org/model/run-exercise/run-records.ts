/*
 * Keeps what was noted on each run day, by class, in the browser's storage, and turns it into
 * counts, totals and readable dates. Whatever is read from storage passes
 * `normalizeRunExerciseRecord`, which drops bad marks and scores one by one and rejects a record
 * just for a bad date. Scores go through `readRunScore` both on reading and on adding up, so that
 * the same limits hold in both places.
 */
import { type BrowserStore, browserStore } from '#core/browser-store.ts';
import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/request/text-of.ts';
import { mondayFirstWeekdayNames, splitCalendarDate } from '#core/time/school-dates.ts';
import { isDay, type RunExerciseSettings } from './run-settings.ts';

/**
 * The order here is also the order of the figures in `runRecordFacts`. A new status needs a label
 * and a count in `countRunRoll`, too; their types demand both.
 */
export const runRollStatuses = ['PRESENT', 'LATE', 'LEAVE', 'EXEMPT'] as const;
export type RunRollStatus = (typeof runRollStatuses)[number];
export const runRollLabels: Record<RunRollStatus, string> = {
  PRESENT: '参加',
  LATE: '迟到',
  LEAVE: '请假',
  EXEMPT: '免跑',
};

/** Marks by student. */
export type RunRoll = Partial<Record<string, RunRollStatus>>;
/** From 0 to 10, by the key of the item. */
export type RunScores = Partial<Record<string, number>>;

export interface RunExerciseRecord {
  date: string;
  attendance: RunRoll;
  scores: RunScores;
  note: string;
  savedAt: string;
}

/** By day. */
export type RunExerciseRecords = Partial<Record<string, RunExerciseRecord>>;

export const LONGEST_RUN_NOTE = 500;
export const HIGHEST_RUN_SCORE = 10;

export const runExerciseRecordsStore = (classId: string): BrowserStore<RunExerciseRecords> =>
  browserStore(`kelvo.run-exercise.records.v1:${encodeURIComponent(classId)}`, (stored) =>
    Object.fromEntries(
      Object.entries(isRecord(stored) ? stored : {}).flatMap(([date, value]) => {
        // A record must carry the same date as the key it is stored under; otherwise it is left
        // out and the others stay.
        const record = normalizeRunExerciseRecord(value);
        return record?.date === date ? [[date, record]] : [];
      }),
    ),
  );

export function normalizeRunExerciseRecord(stored: unknown): RunExerciseRecord | null {
  // Without a valid day a record can't be placed. Any other flaw costs just the part concerned.
  if (!isRecord(stored) || !isDay(stored.date)) return null;
  const { date, attendance, scores } = stored;
  // Anything that is no record reads as empty, so a broken roll doesn't take the scores with it.
  const entries = (value: unknown) => Object.entries(isRecord(value) ? value : {});
  return {
    date,
    attendance: Object.fromEntries(
      entries(attendance).filter(([, mark]) => runRollStatuses.some((status) => status === mark)),
    ) as RunRoll,
    scores: Object.fromEntries(
      entries(scores).flatMap(([key, value]) => {
        // A score of 0 is kept; only undefined drops the entry.
        const score = readRunScore(value);
        return score === undefined ? [] : [[key, score]];
      }),
    ),
    note: textOf(stored.note).slice(0, LONGEST_RUN_NOTE),
    savedAt: textOf(stored.savedAt),
  };
}

/** A score as it counts: typed texts are read, too. Nothing for what is no number. */
export function readRunScore(value: unknown): number | undefined {
  // `Number` would turn a blank text into 0. Left as text, it fails the next check and counts as
  // not scored.
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  if (typeof number !== 'number' || !Number.isFinite(number)) return undefined;
  // Out of range is moved to the nearest limit: 12 becomes 10, -3 becomes 0.
  return Math.min(HIGHEST_RUN_SCORE, Math.max(0, number));
}

/** Students without a mark are not counted. */
export function countRunRoll(roll: RunRoll): Record<RunRollStatus, number> {
  const marks = Object.values(roll);
  const count = (status: RunRollStatus) => marks.filter((mark) => mark === status).length;
  return { PRESENT: count('PRESENT'), LATE: count('LATE'), LEAVE: count('LEAVE'), EXEMPT: count('EXEMPT') };
}

/** Only the items that there are now count, in old records, too. */
export const runScoreTotal = ({ scoreItems }: Pick<RunExerciseSettings, 'scoreItems'>, scores: RunScores): number =>
  // Tenths added up would end in 0.30000000000000004.
  Number(scoreItems.reduce((total, { key }) => total + (readRunScore(scores[key]) ?? 0), 0).toFixed(6));

/** The figures of a saved day, each after its name. */
export function runRecordFacts({ attendance, scores }: RunExerciseRecord, settings: RunExerciseSettings): string[] {
  const counts = countRunRoll(attendance);
  const marks = runRollStatuses.map((status) => `${runRollLabels[status]} ${counts[status]}`);
  return [...marks, `得分 ${runScoreTotal(settings, scores)}`];
}

/** As 3月2日 星期一. */
export function formatRunDate(date: string): string {
  const { year, month, day } = splitCalendarDate(date);
  // Months count from 0 here, and a day too many rolls over: 30 February becomes 2 March.
  const moment = new Date(year, month - 1, day);
  // The rollover shows in the changed month. Such a date, or one without a usable year, is
  // returned as it came.
  if (!year || moment.getMonth() !== month - 1) return date;
  // `getDay` begins with Sunday as 0, the names with Monday: Sunday gives (0 + 6) % 7 = 6, the
  // last name.
  return `${month}月${day}日 星期${mondayFirstWeekdayNames[(moment.getDay() + 6) % 7]}`;
}
