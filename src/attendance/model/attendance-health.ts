import { addCalendarDays, calendarDaysFrom, dayText, mondayOf } from '#core/time/school-dates.ts';
import type { AttendanceHealthDay } from '../contract/insights.ts';

export const isDayText = (text: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(text);

const firstMonday = (endDate: string, weeks: number) => addCalendarDays(mondayOf(endDate), -7 * (weeks - 1));

export const attendanceTrendRange = (endDate: string, weeks = 8) => ({
  startDate: firstMonday(endDate, weeks),
  endDate,
});

export interface AttendanceHealthCell {
  date: string;
  /** Null when there is nothing to tell of the day, or it is still to come. */
  day: AttendanceHealthDay | null;
}

/** The oldest week first, each from Monday to Sunday; the last one holds `endDate`. */
export function buildAttendanceHealthWeeks(
  days: readonly AttendanceHealthDay[],
  endDate: string,
  weeks = 8,
): AttendanceHealthCell[][] {
  const byDate = new Map(days.map((day) => [day.date, day]));
  const first = firstMonday(endDate, weeks);
  return Array.from({ length: weeks }, (_, week) =>
    calendarDaysFrom(addCalendarDays(first, 7 * week), 7).map((date) => ({
      date,
      day: date <= endDate ? (byDate.get(date) ?? null) : null,
    })),
  );
}

export function formatAttendanceDateLabel(date: string, today: string): string {
  if (!isDayText(date)) return date;
  return dayText(date) + (date === today ? '（今天）' : '');
}

/** Lightness, chroma and hue in OKLCH of the scores 0, 50 and 100: red, yellow, green. */
const COLOR_STOPS = [
  [0.63, 0.23, 29],
  [0.83, 0.16, 90],
  [0.75, 0.17, 148],
] as const;

export function attendanceHealthColor(score: number): string {
  const known = Number.isFinite(score) ? Math.min(100, Math.max(0, score)) : 0;
  // Chromium 109 knows no OKLCH: there the hue alone goes from red through yellow to green.
  if (globalThis.CSS?.supports('color', 'oklch(0 0 0)') === false) return `hsl(${known * 1.2} 55% 52%)`;
  const place = known / 50;
  const [from, to] = place <= 1 ? [COLOR_STOPS[0], COLOR_STOPS[1]] : [COLOR_STOPS[1], COLOR_STOPS[2]];
  const share = place <= 1 ? place : place - 1;
  const [lightness, chroma, hue] = [0, 1, 2].map((part) => {
    const [start = 0, end = 0] = [from[part], to[part]];
    return start + (end - start) * share;
  }) as [number, number, number];
  return `oklch(${lightness.toFixed(3)} ${chroma.toFixed(3)} ${hue.toFixed(1)})`;
}
