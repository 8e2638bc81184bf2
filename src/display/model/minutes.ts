import { padTwoDigits } from '#core/time/school-dates.ts';

/** Minutes after midnight as 19:05. */
export const minuteText = (minute: number): string =>
  [Math.floor(minute / 60), minute % 60].map(padTwoDigits).join(':');

/** Null for what is no time of a day. */
export function readMinute(text: string): number | null {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})$/.exec(text.trim())?.map(Number) ?? [];
  return hours === undefined || minutes === undefined || hours > 23 || minutes > 59 ? null : hours * 60 + minutes;
}

/** Weekdays stay in order, Monday first. */
export const toggleWeekday = (days: readonly number[], day: number): number[] =>
  days.includes(day) ? days.filter((one) => one !== day) : [...days, day].sort((a, b) => a - b);
