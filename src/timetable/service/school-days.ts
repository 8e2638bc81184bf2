import {
  addCalendarDays,
  calendarDaysBetween,
  calendarDaysFrom,
  shanghaiDateOf,
  shanghaiToday,
} from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { type CalendarEvent, eventLastDay } from '#shell/calendar/calendar-events.ts';
import { type DayRange, enteredEvents } from '#shell/service/entered-events.ts';
import { schoolHolidays } from '#shell/service/holiday-feeds.ts';
import type { SchoolCalendarDay } from '../contract.ts';

/** How the calendars of holidays name a weekend day on which there is school. */
const IS_MADE_UP = /上班|补班|[（(]班[）)]/;

/** The marked days of a school from a year ago to two years ahead, one record each: holidays before events of its own. */
export async function listSchoolDays(db: Db, accountId: string): Promise<SchoolCalendarDay[]> {
  const today = shanghaiToday();
  const range = { from: addCalendarDays(today, -366), to: addCalendarDays(today, 731) };
  const byDate = new Map<string, SchoolCalendarDay>();
  const mark = (event: CalendarEvent, type: SchoolCalendarDay['type']) => {
    for (const date of daysOf(event, range)) {
      if (!byDate.has(date)) byDate.set(date, { date, type, name: event.title });
    }
  };
  for (const event of await schoolHolidays(db, accountId)) {
    mark(event, IS_MADE_UP.test(event.title) ? 'WORKDAY' : 'HOLIDAY');
  }
  for (const event of await enteredEvents(db, accountId, range)) mark(event, 'SCHOOL_EVENT');
  return [...byDate.values()].sort((a, b) => (a.date < b.date ? -1 : 1));
}

/** The days on which there is no school. */
export async function listHolidays(db: Db, accountId: string): Promise<Set<string>> {
  const days = await listSchoolDays(db, accountId);
  return new Set(days.filter(({ type }) => type === 'HOLIDAY').map(({ date }) => date));
}

function daysOf(event: CalendarEvent, { from, to }: DayRange): string[] {
  const [start, end] = [shanghaiDateOf(event.startsAt), eventLastDay(event)];
  const [first, last] = [start > from ? start : from, end < to ? end : to];
  return first <= last ? calendarDaysFrom(first, calendarDaysBetween(first, last) + 1) : [];
}
