import { expect, test } from 'vitest';
import type { DayPart, PeriodDefinition } from '#timetable/contract.ts';
import { renamePeriod, usualPeriods } from '#timetable/model/periods.ts';
import { addMinutesToTime, periodAfterLast, renumberPeriods, retimePeriodsAfterEdit } from './lesson-periods.ts';

const times = { lesson: 40, pause: 10 };
const timesOf = (rows: readonly PeriodDefinition[]) => rows.map(({ startTime, endTime }) => `${startTime}-${endTime}`);

test('a time that is set moves what follows in its part of the day, and nothing else', () => {
  const [first, second, , , ...afternoon] = timesOf(usualPeriods);
  expect(timesOf(retimePeriodsAfterEdit(usualPeriods, 2, { startTime: '09:00' }, times))).toEqual([
    first,
    '09:00-09:40',
    '09:50-10:30',
    '10:40-11:20',
    ...afternoon,
  ]);
  expect(timesOf(retimePeriodsAfterEdit(usualPeriods, 3, { endTime: '11:00' }, times))).toEqual([
    first,
    second,
    '10:00-11:00',
    '11:10-11:50',
    ...afternoon,
  ]);
  expect(retimePeriodsAfterEdit(usualPeriods, 9, { startTime: '09:00' }, times)).toEqual(usualPeriods);
  expect(addMinutesToTime('23:30', 45)).toBe('00:15');
});

test('a period is added at the end of its part of the day, and names that told a number follow', () => {
  const add = (rows: readonly PeriodDefinition[], part: DayPart) =>
    renumberPeriods([...rows, periodAfterLast(rows, part, times)], rows);
  const named = renamePeriod(usualPeriods, { periodNo: 1 }, '早读');
  const day = add(add(named, 'EVENING'), 'MORNING');
  expect(day.map(({ label }) => label)).toEqual([
    '早读',
    ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map((periodNo) => `第${periodNo}节`),
  ]);
  expect(day.map(({ periodNo }) => periodNo)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
  expect(timesOf(day)[4]).toBe('11:50-12:30');
  expect(timesOf(day)[9]).toBe('19:00-19:40');
  expect(day[5]).toMatchObject({ startTime: '14:00', label: '第5节' });
});
