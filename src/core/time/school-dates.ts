import { localDateString } from '#core/kit/calendar-days.ts';

// A calendar day is a text, as 2026-09-01, and is counted as one: no time zone and no summer time can shift it. What day
// it is at school is asked in Shanghai, wherever the device is.

export interface CalendarMonth {
  year: number;
  /** 0 for January. */
  monthIndex: number;
}

export const mondayFirstWeekdayNames = ['一', '二', '三', '四', '五', '六', '日'];
export const monthLabels = Array.from({ length: 12 }, (_, index) => `${index + 1}月`);

const DAY_MS = 86_400_000;
/** Since 1991 the clocks of Shanghai have been eight hours ahead all year round. */
const SHANGHAI_OFFSET_MS = 8 * 3_600_000;

/** The instant as the calendar writes it, as 2026-09-01T08:00:00+08:00. Throws on a text that is no instant. */
export function shanghaiTimeOf(instant: Date | string | number): string {
  return `${new Date(new Date(instant).getTime() + SHANGHAI_OFFSET_MS).toISOString().slice(0, 19)}+08:00`;
}

export const shanghaiDateOf = (instant: Date | string | number): string => shanghaiTimeOf(instant).slice(0, 10);

export const shanghaiToday = (): string => shanghaiDateOf(Date.now());

/** Today on this device. */
export const todayIsoDate = (): string => localDateString();

export const padTwoDigits = (value: number): string => String(value).padStart(2, '0');

export function formatCalendarDate(year: number, monthIndex: number, day: number): string {
  return `${year}-${padTwoDigits(monthIndex + 1)}-${padTwoDigits(day)}`;
}

export function parseCalendarDate(text: string): CalendarMonth & { day: number } {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) throw new Error(`invalid calendar date: ${text}`);
  const { year, month, day } = splitCalendarDate(text);
  return { year, monthIndex: month - 1, day };
}

/** All 0 when the text is no day; `month` counts from 1. */
export function splitCalendarDate(text: string): { year: number; month: number; day: number } {
  const [, year = 0, month = 0, day = 0] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? [];
  return { year: Number(year), month: Number(month), day: Number(day) };
}

/** As 9/1. */
export function monthAndDay(date: string): string {
  const { month, day } = splitCalendarDate(date);
  return `${month}/${day}`;
}

/** As 2026年9月1日. */
export function dayText(date: string): string {
  const { year, month, day } = splitCalendarDate(date);
  return `${year}年${month}月${day}日`;
}

function utcTime({ year, monthIndex, day }: CalendarMonth & { day: number }): number {
  return new Date(0).setUTCFullYear(year, monthIndex, day);
}

const dayOfUtcTime = (time: number) => {
  const date = new Date(time);
  return formatCalendarDate(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate());
};

export function addCalendarDays(day: string, count: number): string {
  return dayOfUtcTime(utcTime(parseCalendarDate(day)) + count * DAY_MS);
}

/** From `first` to `last`: 1 from one day to the next, below 0 when `last` is the earlier one. */
export function calendarDaysBetween(first: string, last: string): number {
  return (utcTime(parseCalendarDate(last)) - utcTime(parseCalendarDate(first))) / DAY_MS;
}

/** `first` and the days after it, `count` in all. */
export function calendarDaysFrom(first: string, count: number): string[] {
  return Array.from({ length: count }, (_, index) => addCalendarDays(first, index));
}

/** `last` and the days before it, the oldest first, `count` in all. */
export function calendarDaysUpTo(last: string, count: number): string[] {
  return calendarDaysFrom(addCalendarDays(last, 1 - count), count);
}

/** The Monday on or before the day. */
export function mondayOf(day: string): string {
  const weekday = new Date(utcTime(parseCalendarDate(day))).getUTCDay();
  return addCalendarDays(day, -((weekday + 6) % 7));
}

export function monthOfDate(day: string): CalendarMonth {
  const { year, monthIndex } = parseCalendarDate(day);
  return { year, monthIndex };
}

export function addCalendarMonths({ year, monthIndex }: CalendarMonth, count: number): CalendarMonth {
  const months = year * 12 + monthIndex + count;
  return { year: Math.floor(months / 12), monthIndex: ((months % 12) + 12) % 12 };
}

export function calendarMonthRange(month: CalendarMonth): { from: string; to: string } {
  const firstOf = ({ year, monthIndex }: CalendarMonth) => formatCalendarDate(year, monthIndex, 1);
  return { from: firstOf(month), to: addCalendarDays(firstOf(addCalendarMonths(month, 1)), -1) };
}

/** The whole weeks, from Monday, that hold the month. */
export function monthGridRange(month: CalendarMonth): { from: string; to: string; count: number } {
  const { from: first, to: last } = calendarMonthRange(month);
  const from = mondayOf(first);
  const to = addCalendarDays(mondayOf(last), 6);
  return { from, to, count: calendarDaysBetween(from, to) + 1 };
}
