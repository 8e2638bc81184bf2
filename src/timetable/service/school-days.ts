import {
  addCalendarDays,
  calendarDaysBetween,
  calendarDaysFrom,
  shanghaiDateOf,
  shanghaiToday,
} from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { type CalendarEvent, eventLastDay } from '#shell/calendar/calendar-events.ts';
import { enteredEvents } from '#shell/service/entered-events.ts';
import { schoolHolidays } from '#shell/service/holiday-feeds.ts';
import type { SchoolCalendarDay } from '../contract.ts';
import { readHolidayTitles } from '../model/holiday-titles.ts';

/** The marked days of a school from a year ago to two years ahead, one record each: holidays before events of its own. */
export async function listSchoolDays(db: Db, accountId: string): Promise<SchoolCalendarDay[]> {
  const today = shanghaiToday();
  const range = { from: addCalendarDays(today, -366), to: addCalendarDays(today, 731) };
  const events = await schoolHolidays(db, accountId);
  const types = readHolidayTitles(events.map(({ title }) => title));
  const holidays = events.flatMap((event, index) => {
    const type = types[index];
    return type ? [spanOf(event, type)] : [];
  });
  const own = (await enteredEvents(db, accountId, range)).map((event) => spanOf(event, 'SCHOOL_EVENT'));
  const spans = [...holidays, ...own];
  return calendarDaysFrom(range.from, calendarDaysBetween(range.from, range.to) + 1).flatMap((date) => {
    const found = spans.find(({ first, last }) => first <= date && date <= last);
    return found ? { date, type: found.type, name: found.name } : [];
  });
}

const spanOf = (event: CalendarEvent, type: SchoolCalendarDay['type']) => ({
  first: shanghaiDateOf(event.startsAt),
  last: eventLastDay(event),
  type,
  name: event.title,
});

/** The days on which there is no school. */
export async function listHolidays(db: Db, accountId: string): Promise<Set<string>> {
  const days = await listSchoolDays(db, accountId);
  return new Set(days.filter(({ type }) => type === 'HOLIDAY').map(({ date }) => date));
}
