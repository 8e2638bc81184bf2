import { type SQL, sql } from 'drizzle-orm';

// A day here is one of Beijing, written as 2026-05-12.

export const DAY_MS = 86_400_000;

export const midnight = (day: string) => new Date(`${day}T00:00:00+08:00`);

export const daysAfter = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);

/** The day of a moment, in SQL. */
export const dayOf = (at: SQL) => sql`(${at} at time zone 'Asia/Shanghai')::date`;

/** These days up to the last one, the earliest first. */
export const daysUntil = (last: string, count: number) =>
  Array.from({ length: count }, (_, index) => daysAfter(last, index + 1 - count));
