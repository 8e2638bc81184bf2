/*
 * Works out which events fall on which Shanghai day and which days a view shows.
 * `groupEventsByDay` is the core: it drops what can't be shown, sorts the rest and enters an event
 * under each day it touches; the month grid and the list of a single day both read from its
 * result. The view functions turn a day and a mode into dates, a range to request, or the next day
 * to look at. Nothing here keeps state.
 */
import {
  addCalendarDays,
  addCalendarMonths,
  type CalendarMonth,
  calendarDaysFrom,
  formatCalendarDate,
  mondayOf,
  monthGridRange,
  monthOfDate,
  parseCalendarDate,
  shanghaiDateOf,
  shanghaiToday,
} from '#core/time/school-dates.ts';
import type { CalendarSourceKind, CalendarSourceStatus } from './calendar-sources.ts';

export interface CalendarEvent {
  id: string;
  source: CalendarSourceKind;
  title: string;
  /** With the offset of Shanghai, as 2026-09-01T08:00:00+08:00. */
  startsAt: string;
  endsAt: string;
  /** Only `ACTIVE` events are shown. */
  status: string;
  isAllDay: boolean;
}

export interface CalendarSourceResult {
  source: CalendarSourceKind;
  status: CalendarSourceStatus;
  events: CalendarEvent[];
}

export interface CalendarEventsResult {
  sources: CalendarSourceResult[];
  /** The same events without their sources. */
  events: CalendarEvent[];
}

export type CalendarViewMode = 'day' | 'week' | 'month';

export interface CalendarDayCell {
  date: string;
  day: number;
  currentMonth: boolean;
  today: boolean;
  /**
   * Everything on that day; `visibleEvents` is the beginning of this list and `overflowCount` the
   * number left over.
   */
  events: CalendarEvent[];
  visibleEvents: CalendarEvent[];
  overflowCount: number;
}

/** An end at midnight in Shanghai belongs to the day before. */
export function eventLastDay({ startsAt, endsAt }: Pick<CalendarEvent, 'startsAt' | 'endsAt'>): string {
  const start = Date.parse(startsAt);
  const end = Date.parse(endsAt);
  // Midnight in Shanghai is 16:00 UTC of the day before: an end at 2026-10-08T00:00+08:00 reads
  // 2026-10-07T16:00Z, and one millisecond less falls on 7 October. `end > start` keeps an event
  // without length on its own day, and also keeps invalid times away from `toISOString`, which
  // would throw.
  const isExclusive = end > start && new Date(end).toISOString().endsWith('T16:00:00.000Z');
  return shanghaiDateOf(isExclusive ? end - 1 : end);
}

/**
 * Compares start times as plain text. That matches their order in time as long as they carry the
 * same offset.
 */
const compareTexts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);
const hasTimes = ({ startsAt, endsAt }: CalendarEvent) =>
  !Number.isNaN(Date.parse(startsAt)) && !Number.isNaN(Date.parse(endsAt));

/** A record without a start or end has no day; it must not take the others with it. */
export function groupEventsByDay(events: readonly CalendarEvent[]): Record<string, CalendarEvent[]> {
  // `filter` makes a new array, so the sorting leaves the caller's list as it was. Title order
  // decides between equal starts.
  const shown = events
    .filter((event) => event.status === 'ACTIVE' && hasTimes(event))
    .sort((a, b) => compareTexts(a.startsAt, b.startsAt) || a.title.localeCompare(b.title, 'zh-CN'));
  const byDay: Record<string, CalendarEvent[]> = {};
  for (const event of shown) {
    const last = eventLastDay(event);
    // Dates written as year-month-day sort as text just as they do in time. When the last day lies
    // before the first, the loop doesn't run and the event appears nowhere.
    for (let day = shanghaiDateOf(event.startsAt); day <= last; day = addCalendarDays(day, 1)) {
      const ofDay = byDay[day] ?? [];
      ofDay.push(event);
      byDay[day] = ofDay;
    }
  }
  return byDay;
}

/** Always six weeks, so that a calendar keeps its height from month to month. */
export function buildMonthGrid(
  month: CalendarMonth,
  events: readonly CalendarEvent[],
  today = shanghaiToday(),
  visible = 3,
): CalendarDayCell[] {
  const byDay = groupEventsByDay(events);
  // Asks for 42 days whatever count `monthGridRange` gives; `viewDates` uses that count and can be
  // shorter.
  return calendarDaysFrom(monthGridRange(month).from, 42).map((date) => {
    const { year, monthIndex, day } = parseCalendarDate(date);
    const ofDay = byDay[date] ?? [];
    return {
      date,
      day,
      currentMonth: year === month.year && monthIndex === month.monthIndex,
      today: date === today,
      events: ofDay,
      visibleEvents: ofDay.slice(0, visible),
      overflowCount: Math.max(0, ofDay.length - visible),
    };
  });
}

export function viewDates(day: string, mode: CalendarViewMode): string[] {
  if (mode === 'day') return calendarDaysFrom(day, 1);
  if (mode === 'week') return calendarDaysFrom(mondayOf(day), 7);
  const { from, count } = monthGridRange(monthOfDate(day));
  return calendarDaysFrom(from, count);
}

export function viewRange(day: string, mode: CalendarViewMode): { from: string; to: string } {
  const dates = viewDates(day, mode);
  // The fallback to `day` satisfies the type of an indexed read.
  return { from: dates[0] ?? day, to: dates[dates.length - 1] ?? day };
}

export function stepViewDate(day: string, mode: CalendarViewMode, steps: number): string {
  if (mode !== 'month') return addCalendarDays(day, mode === 'day' ? steps : steps * 7);
  // Goes to the first of the month, since the same day may not exist there: one month on from 31
  // January gives 1 February.
  const { year, monthIndex } = addCalendarMonths(monthOfDate(day), steps);
  return formatCalendarDate(year, monthIndex, 1);
}

export function eventsOnDay(
  results: readonly CalendarSourceResult[],
  day: string,
  selected: readonly CalendarSourceKind[],
): CalendarEvent[] {
  // The status isn't looked at, so the events of a stale source are shown too.
  const events = results.filter(({ source }) => selected.includes(source)).flatMap((result) => result.events);
  return groupEventsByDay(events)[day] ?? [];
}

/** The chosen sources that a page has to name as missing. */
export function unavailableCalendarSources(
  results: readonly CalendarSourceResult[],
  selected: readonly CalendarSourceKind[],
): CalendarSourceKind[] {
  // Stale and empty sources aren't named, as they have answered with something to show or with
  // nothing to miss.
  return results
    .filter(({ source, status }) => selected.includes(source) && (status === 'error' || status === 'forbidden'))
    .map(({ source }) => source);
}
