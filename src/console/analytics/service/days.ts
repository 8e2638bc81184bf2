import { type SQL, sql } from 'drizzle-orm';

export { addCalendarDays as daysAfter, calendarDaysUpTo as daysUntil } from '#core/time/school-dates.ts';

// A day here is one of Beijing, written as 2026-05-12.

export const DAY_MS = 86_400_000;

export const midnight = (day: string) => new Date(`${day}T00:00:00+08:00`);

/** A moment, in SQL. */
export const instant = (at: Date | number) => sql`${new Date(at).toISOString()}::timestamptz`;

/** The day of a moment, in SQL. */
export const dayOf = (at: SQL) => sql`(${at} at time zone 'Asia/Shanghai')::date`;
