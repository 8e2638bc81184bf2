import type { PeriodDefinition, WeekParity } from '../contract.ts';
import { defaultPeriodLabel } from './periods.ts';
import type { PersonalOccurrence } from './personal-day.ts';
import type { PersonalTimetableEntry } from './personal-entry.ts';
import { periodIndexForEntry } from './personal-entry-look.ts';
import { lessonInPicture, type TimetablePicture } from './timetable-picture.ts';
import type { WeekDay } from './timetable-rows.ts';
import { weekdayLabel } from './weeks.ts';

/** What stands below one another in a cell, or in its half for odd or even weeks. Nothing: a course can be added. */
export interface CellPart {
  parity: WeekParity;
  courses: (PersonalTimetableEntry | PersonalOccurrence)[];
}

/**
 * The week view shows the weekly courses, whatever a single day has in their place; what one day has besides shows where
 * no weekly course is.
 */
export function personalWeekCell(
  entries: readonly PersonalTimetableEntry[],
  ofDate: readonly PersonalOccurrence[],
  weekday: number,
  row: number,
  periods: readonly PeriodDefinition[],
): CellPart[] {
  const isInRow = (entry: PersonalTimetableEntry | PersonalOccurrence) => periodIndexForEntry(entry, periods) === row;
  const weekly = entries.filter((entry) => entry.kind === 'WEEKLY' && entry.dayOfWeek === weekday && isInRow(entry));
  if (weekly.length === 0) return [{ parity: 'ALL', courses: ofDate.filter(isInRow) }];
  if (weekly.some(({ weekParity }) => weekParity === 'ALL')) return [{ parity: 'ALL', courses: weekly }];
  return (['ODD', 'EVEN'] as const).map((parity) => ({
    parity,
    courses: weekly.filter(({ weekParity }) => weekParity === parity),
  }));
}

/** The real lessons of a week, one in each place. */
export function personalPicture(
  days: readonly WeekDay[],
  periods: readonly PeriodDefinition[],
  lessonsOn: (date: string) => PersonalOccurrence[],
): TimetablePicture {
  const ofDays = days.map(({ date }) => lessonsOn(date));
  return {
    title: '我的课表',
    days: days.map(({ weekday }) => weekdayLabel(weekday)),
    rows: periods.map(({ label, periodNo }, row) => ({
      label: label || defaultPeriodLabel(periodNo),
      lessons: ofDays.map((lessons) => {
        const lesson = lessons.find((one) => periodIndexForEntry(one, periods) === row);
        return lesson ? lessonInPicture(lesson.subject ?? lesson.title, lesson.location) : '';
      }),
    })),
  };
}
