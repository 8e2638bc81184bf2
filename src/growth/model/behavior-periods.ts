import {
  addCalendarDays,
  calendarDaysBetween,
  calendarDaysFrom,
  mondayOf,
  splitCalendarDate,
} from '#core/time/school-dates.ts';
import { isValidDateString } from '#timetable/model/weeks.ts';
import type { ThresholdRule } from '../contract/behavior-stats.ts';

export type BehaviorPeriod = 'DAY' | 'WEEK' | 'MONTH' | 'TERM';

const dayOrNull = (day: string | null | undefined) => (day && isValidDateString(day) ? day : null);
const monthStartOf = (day: string) => `${day.slice(0, 7)}-01`;

/**
 * When the term began that is counted as the present one. Where the entered term is over and nobody has entered the next,
 * that begins with February or August, once lessons are held again: in the holidays the term that has ended is looked at.
 */
export function countedTermStart(
  { semesterStartsOn, semesterEndsOn }: { semesterStartsOn: string; semesterEndsOn: string },
  today: string,
): string {
  const { year, month } = splitCalendarDate(today);
  const begun = month >= 9 ? `${year}-08-01` : month >= 3 ? `${year}-02-01` : `${year - 1}-08-01`;
  return semesterEndsOn < today && semesterStartsOn < begun ? begun : semesterStartsOn;
}

/** Both included; none when there is no first day, or when it is later than the last. */
function daysFromTo(first: string | null, last: string): string[] {
  return first && first <= last ? calendarDaysFrom(first, calendarDaysBetween(first, last) + 1) : [];
}

/** The days that the statistics show, the oldest first. A term ends today, the others on `date`. */
export function viewPeriodDates(
  period: BehaviorPeriod,
  date: string,
  termStart?: string | null,
  today = date,
): string[] {
  switch (period) {
    case 'DAY':
      return [date];
    case 'WEEK':
      return daysFromTo(addCalendarDays(date, -6), date);
    case 'MONTH':
      return daysFromTo(monthStartOf(date), date);
    case 'TERM':
      return daysFromTo(dayOrNull(termStart), today);
  }
}

/** The days that a rule counts on `date`. Since it was saved it counts anew. */
export function rulePeriodDates(
  { period, effectiveFromDate }: Pick<ThresholdRule, 'period' | 'effectiveFromDate'>,
  date: string,
  termStart?: string | null,
): string[] {
  const start = { MONTH: monthStartOf(date), WEEK: mondayOf(date), TERM: dayOrNull(termStart) }[period];
  const savedOn = dayOrNull(effectiveFromDate);
  return daysFromTo(start && savedOn && savedOn > start ? savedOn : start, date);
}

/** Names the period of a rule in which `date` lies. In each, a student reaches a tier once. */
export function rulePeriodKey(
  { period, effectiveFromDate }: Pick<ThresholdRule, 'period' | 'effectiveFromDate'>,
  date: string,
  termStart?: string | null,
): string {
  const key = {
    MONTH: date.slice(0, 7),
    WEEK: mondayOf(date),
    TERM: dayOrNull(termStart) ?? `${date.slice(0, 4)}-TERM`,
  }[period];
  const savedOn = dayOrNull(effectiveFromDate);
  return savedOn && date >= savedOn ? `${key}@${savedOn}` : key;
}
