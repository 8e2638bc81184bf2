import type { PeriodDefinition, WeekParity } from '../contract.ts';
import type { PersonalOccurrence } from './personal-day.ts';
import type { PersonalTimetableEntry } from './personal-entry.ts';
import { periodIndexForEntry } from './personal-entry-look.ts';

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
