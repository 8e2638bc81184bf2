import ICAL from 'ical.js';
import { addCalendarDays, shanghaiTimeOf, shanghaiToday } from '#core/school-dates.ts';
import type { CalendarEvent } from '../calendar/calendar-events.ts';

const MOST_EVENTS = 2_000;
const MOST_REPEATS = 1_000;

/** A time without a zone is one of Shanghai, and so is a day. */
function toShanghai(time: ICAL.Time): string {
  if (time.isDate) return `${time.toString()}T00:00:00+08:00`;
  return time.zone?.tzid === 'floating' ? `${time.toString()}+08:00` : shanghaiTimeOf(time.toJSDate());
}

/** The times of an event: one, or those of its repetitions that lie before `horizon`. */
function* occurrencesOf(
  event: ICAL.Event,
  horizon: string,
): Generator<{ startDate: ICAL.Time; endDate: ICAL.Time }, void> {
  if (!event.isRecurring()) {
    yield event;
    return;
  }
  const repeats = event.iterator();
  for (let count = 0; count < MOST_REPEATS; count++) {
    const next = repeats.next();
    if (!next || next.toString() > horizon) return;
    yield event.getOccurrenceDetails(next);
  }
}

/** Reads a calendar in the format of calendar programs, from a year ago to two years ahead. Throws on anything else. */
export function readHolidayEvents(calendar: string): CalendarEvent[] {
  const today = shanghaiToday();
  const earliest = addCalendarDays(today, -366);
  const horizon = addCalendarDays(today, 731);
  const events: CalendarEvent[] = [];
  for (const component of new ICAL.Component(ICAL.parse(calendar)).getAllSubcomponents('vevent')) {
    const event = new ICAL.Event(component);
    const isCalledOff = component.getFirstPropertyValue('status') === 'CANCELLED';
    if (!event.startDate || !event.summary || isCalledOff) continue;
    for (const { startDate, endDate } of occurrencesOf(event, horizon)) {
      const startsAt = toShanghai(startDate);
      const endsAt = toShanghai(endDate);
      if (endsAt < earliest || startsAt > horizon) continue;
      events.push({
        id: `${event.uid} ${startsAt}`,
        source: 'HOLIDAY_SUBSCRIPTION',
        title: event.summary,
        startsAt,
        endsAt,
        status: 'ACTIVE',
        isAllDay: startDate.isDate,
      });
      if (events.length >= MOST_EVENTS) return events;
    }
  }
  return events;
}
