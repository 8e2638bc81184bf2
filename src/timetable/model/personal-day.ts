import type { PeriodDefinition, WeekStartDay } from '../contract.ts';
import type { PersonalTimetableEntry } from './personal-entry.ts';
import { resolveEntryTimeRange } from './personal-entry-look.ts';
import { isoWeekdayOf, isValidDateString, lessonMatchesParity, termWeekNumber, weekParityOf } from './weeks.ts';

// Which of a teacher's own courses are held on a day, and which of them now.

/** A course as it is held on one day. */
export type PersonalOccurrence = Omit<PersonalTimetableEntry, 'baseEntryId'> & {
  source: 'WEEKLY' | 'DATE_ADD' | 'DATE_REPLACE';
  /** The weekly course behind it; null for an added one. */
  baseEntryId: string | null;
};

type TermStart = string | null | undefined;
type Period = Pick<PeriodDefinition, 'periodNo' | 'startTime' | 'endTime'>;

export function weeklyEntryOccursOn(
  entry: PersonalTimetableEntry,
  date: string,
  termStart: TermStart,
  ignoreParity = false,
  weekStart: WeekStartDay = 'SUNDAY',
): boolean {
  if (entry.kind !== 'WEEKLY' || entry.dayOfWeek !== isoWeekdayOf(date)) return false;
  if (entry.effectiveFrom && entry.effectiveFrom > date) return false;
  if (entry.effectiveTo && entry.effectiveTo < date) return false;
  if (ignoreParity || entry.weekParity === 'ALL') return true;
  const week = termWeekNumber(date, termStart, weekStart);
  return week >= 1 && lessonMatchesParity(entry, weekParityOf(week));
}

/** In the order of the day: by period, then those with times of their own. */
export function personalOccurrencesOn(
  entries: readonly PersonalTimetableEntry[],
  date: string,
  termStart: TermStart,
  ignoreParity = false,
  weekStart: WeekStartDay = 'SUNDAY',
): PersonalOccurrence[] {
  if (!isValidDateString(date)) return [];
  const regular = new Map<string, PersonalOccurrence>();
  for (const entry of entries) {
    if (!weeklyEntryOccursOn(entry, date, termStart, ignoreParity, weekStart)) continue;
    regular.set(entry.id, { ...entry, source: 'WEEKLY', baseEntryId: entry.id });
  }
  const added: PersonalOccurrence[] = [];
  for (const entry of entries) {
    if (entry.date !== date) continue;
    const { kind, baseEntryId = '' } = entry;
    if (kind === 'DATE_ADD') added.push({ ...entry, source: kind, baseEntryId: null });
    if (kind === 'DATE_CANCEL') regular.delete(baseEntryId);
    if (kind === 'DATE_REPLACE' && regular.has(baseEntryId)) {
      regular.set(baseEntryId, { ...entry, source: kind, baseEntryId });
    }
  }
  return [...regular.values(), ...added].sort(inOrderOfDay);
}

type Course = Pick<PersonalTimetableEntry, 'title' | 'periodNo' | 'startTime'>;

function timeKey(course: Course): number {
  const { startMinutes } = resolveEntryTimeRange(course, []);
  return startMinutes === null ? (course.periodNo ?? 99) : 10_000 + startMinutes;
}

export function inOrderOfDay(a: Course, b: Course): number {
  const [title, other] = [a.title ?? '', b.title ?? ''];
  // Most have none; and the first comparison of all takes as long as drawing the timetable.
  return timeKey(a) - timeKey(b) || (title === other ? 0 : title.localeCompare(other));
}

const sameText = (a: string | null | undefined, b: string | null | undefined) => Boolean(a) && a === b;

/** A word about another course at the same time. It may stay: both are shown side by side. */
export function personalEntryConflictHint(
  entries: readonly PersonalTimetableEntry[],
  candidate: PersonalTimetableEntry,
): string | null {
  if (candidate.kind === 'DATE_CANCEL') return null;
  const isWeekly = candidate.kind === 'WEEKLY';
  const meets = entries.some((entry) => {
    if (entry.id === candidate.id || entry.kind === 'DATE_CANCEL' || isWeekly !== (entry.kind === 'WEEKLY'))
      return false;
    const sameTime = candidate.periodNo
      ? entry.periodNo === candidate.periodNo
      : sameText(entry.startTime, candidate.startTime) && sameText(entry.endTime, candidate.endTime);
    if (!sameTime || !isWeekly) return sameTime && entry.date === candidate.date;
    const parities = new Set([entry.weekParity, candidate.weekParity]);
    return entry.dayOfWeek === candidate.dayOfWeek && (parities.has('ALL') || parities.size === 1);
  });
  return meets ? '同一时间已有课程；仍可保存，课表会并列显示。' : null;
}

interface Moment<Occurrence> {
  occurrence: Occurrence;
  /** To the end of the running lesson, to the start of the next. */
  minutes: number;
  period: Period | undefined;
}

export const minuteOfDay = (time: Date): number => time.getHours() * 60 + time.getMinutes();

/** The lesson that is held now, or the one that comes next today. */
export function findActiveAndNextOccurrence<Occurrence extends PersonalOccurrence>(
  occurrences: readonly Occurrence[],
  periods: readonly Period[],
  now = new Date(),
): { active: Moment<Occurrence> | null; next: Moment<Occurrence> | null } {
  const minute = minuteOfDay(now);
  let next: Moment<Occurrence> | null = null;
  for (const occurrence of occurrences) {
    const period = periods.find(({ periodNo }) => periodNo === occurrence.periodNo);
    const { startMinutes: start, endMinutes: end } = resolveEntryTimeRange(occurrence, periods);
    if (start === null || end === null) continue;
    if (start <= minute && minute <= end) return { active: { occurrence, minutes: end - minute, period }, next };
    const minutes = start - minute;
    if (minutes > 0 && (!next || minutes < next.minutes)) next = { occurrence, minutes, period };
  }
  return { active: null, next };
}

export function relativeMinutesLabel(minutes: number, mode: 'start' | 'end' = 'start'): string {
  if (!Number.isFinite(minutes)) return '';
  const rounded = Math.max(0, Math.round(minutes));
  if (mode === 'end') return `${rounded} 分钟后下课`;
  const [hours, rest] = [Math.floor(rounded / 60), rounded % 60];
  if (hours === 0) return `${rounded} 分钟后`;
  if (rounded <= 360 && rest > 0) return `${hours} 小时 ${rest} 分钟后`;
  return rounded <= 2880 ? `${hours} 小时后` : `${Math.floor(hours / 24)} 天后`;
}

export interface LessonStatus {
  label: '已结束' | '待上课' | '时间待定' | '即将开始' | '正在进行';
  detail?: string;
}

/** How far a lesson of `date` is, `minute` being the minute of today. */
export function lessonStatusBadge(
  occurrence: PersonalOccurrence,
  date: string,
  periods: readonly Period[],
  today: string,
  minute: number,
): LessonStatus {
  if (date !== today) return { label: date < today ? '已结束' : '待上课' };
  const { startMinutes: start, endMinutes: end } = resolveEntryTimeRange(occurrence, periods);
  if (start === null || end === null) return { label: '时间待定' };
  if (minute > end) return { label: '已结束', detail: '可进入课堂评价' };
  if (minute >= start) return { label: '正在进行', detail: '课程进行中' };
  return { label: '即将开始', ...(start - minute <= 60 && { detail: `距离上课 ${start - minute} 分钟` }) };
}
