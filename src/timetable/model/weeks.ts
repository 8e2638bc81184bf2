import {
  addCalendarDays,
  calendarDaysBetween,
  formatCalendarDate,
  mondayOf,
  splitCalendarDate,
} from '#core/time/school-dates.ts';
import type { DateOverride, WeekParity, WeekStartDay } from '../contract.ts';

// Term weeks, odd and even ones, and moved days. Days are texts and are counted as such.

export function isValidDateString(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && addCalendarDays(text, 0) === text;
}

/** 1 for Monday to 7 for Sunday. */
export const isoWeekdayOf = (day: string): number => calendarDaysBetween(mondayOf(day), day) + 1;

/** The first day of the week in which `day` lies. */
export function weekStartOf(day: string, weekStart: WeekStartDay = 'SUNDAY'): string {
  return addCalendarDays(day, -weekdayColumnOffset(isoWeekdayOf(day), weekStart));
}

export function weekdayOrder(weekStart: WeekStartDay = 'SUNDAY'): number[] {
  return weekStart === 'MONDAY' ? [1, 2, 3, 4, 5, 6, 7] : [7, 1, 2, 3, 4, 5, 6];
}

/** How many days after the first of its week a weekday comes. */
export function weekdayColumnOffset(weekday: number, weekStart: WeekStartDay = 'SUNDAY'): number {
  return weekStart === 'MONDAY' ? weekday - 1 : weekday % 7;
}

/** The week that holds the start of the term is week 1, the one before it week 0. Without a term start: 0. */
export function termWeekNumber(
  day: string,
  termStart: string | null | undefined,
  weekStart: WeekStartDay = 'SUNDAY',
): number {
  if (!termStart || !isValidDateString(termStart)) return 0;
  return calendarDaysBetween(weekStartOf(termStart, weekStart), weekStartOf(day, weekStart)) / 7 + 1;
}

/** Counted in weeks from Sunday, whatever the teacher's week start: as a class timetable counts for everybody. */
export const termWeekCount = (termStart: string, termEnd: string): number =>
  Math.max(1, termWeekNumber(termEnd, termStart));

/** So long weeks are still counted after a term: its last day is mostly an estimate. */
const DAYS_AFTER_TERM = 14;

/** Whether a term is long over, so that a next one must have begun or will soon. */
export const isTermOver = (termEnd: string, today: string): boolean =>
  addCalendarDays(termEnd, DAYS_AFTER_TERM) <= today;

/**
 * From where a teacher's own timetable counts her weeks. A term that starts on a Sunday starts for weeks from Monday on
 * the next day: else its first school day would already be in week 2.
 */
export function personalTermStart(termStart: string, weekStart: WeekStartDay): string {
  const isLastDayOfWeek = weekStart === 'MONDAY' && isValidDateString(termStart) && isoWeekdayOf(termStart) === 7;
  return isLastDayOfWeek ? addCalendarDays(termStart, 1) : termStart;
}

/** Before the term pass the larger of the week number and 1. */
export const weekParityOf = (week: number): Exclude<WeekParity, 'ALL'> => (week % 2 === 1 ? 'ODD' : 'EVEN');

export const lessonMatchesParity = (lesson: { weekParity: WeekParity }, parity: WeekParity): boolean =>
  lesson.weekParity === 'ALL' || lesson.weekParity === parity;

/** 周一 to 周日. */
export const weekdayLabel = (weekday: number): string =>
  ['周一', '周二', '周三', '周四', '周五', '周六', '周日'][weekday - 1] ?? `星期${weekday}`;

/** Of a day on which another weekday's lessons are held: 按周一课表. */
export const followedLabel = (weekday: number): string => `按${weekdayLabel(weekday)}课表`;

/** 9月1日. */
export function monthDayLabel(date: string): string {
  const { month, day } = splitCalendarDate(date);
  return `${month}月${day}日`;
}

/** 8月30日 – 9月5日. */
export const weekRangeLabel = (first: string, count: number): string =>
  `${monthDayLabel(first)} – ${monthDayLabel(addCalendarDays(first, count - 1))}`;

export const defaultTermStartDate = (season: 'SPRING' | 'AUTUMN', year = new Date().getFullYear()): string =>
  formatCalendarDate(year, season === 'AUTUMN' ? 8 : 1, 1);

/** The moved days that count for a class, or for the school: that of the class itself comes before the school's. */
export function buildDateOverrideMap(
  overrides: readonly DateOverride[],
  classId?: string | null,
): Map<string, DateOverride> {
  const byDate = new Map<string, DateOverride>();
  for (const override of overrides) {
    if (override.classGroupId && override.classGroupId !== classId) continue;
    if (!byDate.get(override.date)?.classGroupId) byDate.set(override.date, override);
  }
  return byDate;
}

/** The weekday whose lessons are held on the date. Its week number and parity stay those of the date. */
export function effectiveWeekday(
  date: string,
  weekday: number,
  overrides: ReadonlyMap<string, Pick<DateOverride, 'sourceDayOfWeek'>>,
): number {
  const source = overrides.get(date)?.sourceDayOfWeek;
  return source && Number.isInteger(source) && source >= 1 && source <= 7 ? source : weekday;
}
