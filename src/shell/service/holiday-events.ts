import { addCalendarDays, shanghaiTimeOf, shanghaiToday } from '#core/time/school-dates.ts';
import { threadProgram } from '#service/thread.ts';
import type { CalendarEvent } from '../calendar/calendar-events.ts';
import type { FoundEvent, Wanted } from './calendar-thread.mjs';

const LONGEST_MS = 2_000;
const readCalendar = threadProgram<Wanted, FoundEvent[]>('src/shell/service/calendar-thread.mjs', LONGEST_MS);

/** A time without a zone is one of Shanghai, and so is a day. */
function toShanghai(time: string): string {
  if (time.endsWith('Z')) return shanghaiTimeOf(time);
  return time.includes('T') ? `${time}+08:00` : `${time}T00:00:00+08:00`;
}

/** Reads a calendar in the format of calendar programs, from a year ago to two years ahead. Throws on anything else. */
export async function readHolidayEvents(calendar: string): Promise<CalendarEvent[]> {
  const today = shanghaiToday();
  const wanted = { calendar, earliest: addCalendarDays(today, -366), horizon: addCalendarDays(today, 731) };
  return (await readCalendar(wanted)).map(({ uid, title, isAllDay, ...times }) => {
    const startsAt = toShanghai(times.startsAt);
    const endsAt = toShanghai(times.endsAt);
    return {
      id: `${uid} ${startsAt}`,
      source: 'HOLIDAY_SUBSCRIPTION',
      title,
      startsAt,
      endsAt,
      status: 'ACTIVE',
      isAllDay,
    };
  });
}
