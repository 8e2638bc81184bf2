import { expect, test } from 'vitest';
import type { DateOverride } from '../contract.ts';
import {
  buildDateOverrideMap,
  effectiveWeekday,
  isoWeekdayOf,
  isTermOver,
  isValidDateString,
  personalTermStart,
  termWeekCount,
  termWeekNumber,
  weekParityOf,
  weekRangeLabel,
  weekStartOf,
} from './weeks.ts';

test.each([
  ['2024-02-29', true],
  ['2026-02-29', false],
  ['2026-02-30', false],
  ['2026-13-01', false],
  ['2026-2-1', false],
  [' 2026-02-01', false],
])('%j is a day: %s', (text, isDay) => {
  expect(isValidDateString(text)).toBe(isDay);
});

test.each([
  ['2026-08-29', '2026-09-01', 'SUNDAY', 0],
  ['2026-08-30', '2026-09-01', 'SUNDAY', 1],
  ['2026-09-05', '2026-09-01', 'SUNDAY', 1],
  ['2026-09-06', '2026-09-01', 'SUNDAY', 2],
  ['2026-08-30', '2026-09-01', 'MONDAY', 0],
  ['2026-09-06', '2026-09-01', 'MONDAY', 1],
  ['2026-04-01', '2026-03-01', 'SUNDAY', 5], // over a change of the clocks in Europe
  ['2026-09-06', '', 'SUNDAY', 0],
  ['2026-09-06', '2026-09-31', 'SUNDAY', 0],
] as const)('%s in a term from %s is, with weeks from %s, in week %i', (day, termStart, weekStart, week) => {
  expect(termWeekNumber(day, termStart, weekStart)).toBe(week);
});

test('a term that starts on a Sunday has its first Monday in week 1 for every teacher', () => {
  for (const weekStart of ['SUNDAY', 'MONDAY'] as const) {
    expect(termWeekNumber('2026-03-02', personalTermStart('2026-03-01', weekStart), weekStart)).toBe(1);
  }
  expect(personalTermStart('2026-09-01', 'MONDAY')).toBe('2026-09-01');
});

test('a term lasts at least a week', () => {
  expect(termWeekCount('2026-09-01', '2027-01-15')).toBe(20);
  expect(termWeekCount('2026-09-01', '2026-09-02')).toBe(1);
  expect(termWeekCount('2026-09-01', '2026-08-01')).toBe(1);
});

test('weeks are counted for a fortnight after a term', () => {
  expect(['2027-01-10', '2027-02-05', '2027-02-06'].map((day) => isTermOver('2027-01-23', day))).toEqual([
    false,
    false,
    true,
  ]);
});

test('weeks in words and order', () => {
  expect(weekRangeLabel('2026-08-30', 7)).toBe('8月30日 – 9月5日');
  expect([weekStartOf('2026-09-06'), weekStartOf('2026-09-06', 'MONDAY')]).toEqual(['2026-09-06', '2026-08-31']);
  expect([isoWeekdayOf('2026-09-06'), isoWeekdayOf('2026-09-07')]).toEqual([7, 1]);
  expect([0, 1, 2].map(weekParityOf)).toEqual(['EVEN', 'ODD', 'EVEN']);
});

test('a class follows its own moved day before the school’s, in any order of the list', () => {
  const moved = (sourceDayOfWeek: number, classGroupId: string | null = null): DateOverride => ({
    id: `${sourceDayOfWeek}`,
    date: '2026-10-10',
    sourceDayOfWeek,
    reason: '国庆调休',
    classGroupId,
  });
  const weekdayIn = (classId: string | null, ...list: DateOverride[]) =>
    effectiveWeekday('2026-10-10', 6, buildDateOverrideMap(list, classId));
  const list = [moved(1), moved(2, 'C'), moved(3)];
  expect(weekdayIn('C', ...list)).toBe(2);
  expect(weekdayIn('C', ...list, moved(4, 'C'))).toBe(2);
  expect(weekdayIn(null, ...list)).toBe(3);
  expect(weekdayIn('D', ...list)).toBe(3);
  expect([weekdayIn(null, moved(0)), weekdayIn(null, moved(8)), weekdayIn(null)]).toEqual([6, 6, 6]);
});
