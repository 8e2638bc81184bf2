/*
 * Checks the arithmetic on days written as text, with cases at leap days, year ends and the
 * Shanghai midnight, where a slip of one day would show.
 */
import { expect, test } from 'vitest';
import {
  addCalendarDays,
  addCalendarMonths,
  calendarMonthRange,
  monthGridRange,
  parseCalendarDate,
  shanghaiDateOf,
  splitCalendarDate,
} from './school-dates.ts';

test.each([
  ['2024-02-28', 1, '2024-02-29'],
  ['2024-03-01', -1, '2024-02-29'],
  ['2023-12-31', 1, '2024-01-01'],
  ['2026-03-28', 2, '2026-03-30'], // summer time begins in Europe
])('%s and %i days is %s', (day, count, result) => {
  expect(addCalendarDays(day, count)).toBe(result);
});

test('the school day changes at midnight in Shanghai', () => {
  // Eight hours on, this is 23:59:59 of the same day; 16:30Z below is already 00:30 of the next.
  expect(shanghaiDateOf('2026-09-01T15:59:59Z')).toBe('2026-09-01');
  expect(shanghaiDateOf(new Date('2026-09-01T16:30:00Z'))).toBe('2026-09-02');
  expect(() => shanghaiDateOf('soon')).toThrow();
});

test('months carry into the year and know their length', () => {
  expect(addCalendarMonths({ year: 2026, monthIndex: 0 }, -1)).toEqual({ year: 2025, monthIndex: 11 });
  // 2026 * 12 + 11 + 14 is 24337 months, which is 2028 * 12 + 1.
  expect(addCalendarMonths({ year: 2026, monthIndex: 11 }, 14)).toEqual({ year: 2028, monthIndex: 1 });
  expect(calendarMonthRange({ year: 2024, monthIndex: 1 })).toEqual({ from: '2024-02-01', to: '2024-02-29' });
});

// September 2026 begins on a Tuesday and ends on a Wednesday, so five weeks from Monday, August 31
// hold it.
test.each([
  [2026, 8, '2026-08-31', 35],
  [2021, 1, '2021-02-01', 28],
  [2026, 7, '2026-07-27', 42],
])('the weeks of %i-%i begin on %s and hold %i days', (year, monthIndex, from, count) => {
  expect(monthGridRange({ year, monthIndex })).toEqual({ from, count, to: addCalendarDays(from, count - 1) });
});

test('what is no day is said to be none', () => {
  expect(() => parseCalendarDate('2026-9-1')).toThrow('invalid calendar date: 2026-9-1');
  expect(splitCalendarDate('2026-9-1')).toEqual({ year: 0, month: 0, day: 0 });
  expect(splitCalendarDate('2026-09-01')).toEqual({ year: 2026, month: 9, day: 1 });
});
