/*
 * Checks which breaks are offered at a given moment and how a clock time is read. The helpers turn
 * each slot into one line of label and value, so order, naming and date are compared together.
 */
import { expect, test } from 'vitest';
import type { PeriodDefinition } from '#timetable/contract.ts';
import { parseClockMinutes, upcomingBreakSlots } from './break-slots.ts';

const period = (periodNo: number, startTime: string, endTime: string, names: Partial<PeriodDefinition> = {}) =>
  ({ periodNo, label: '', startTime, endTime, dayPart: 'MORNING', breakLabel: null, ...names }) as PeriodDefinition;

/**
 * Out of order on purpose: the slots must follow `periodNo`. Period 4 has no successor, so no
 * break comes after it.
 */
const morning = [
  period(4, '11:40', '12:20'),
  period(1, '09:00', '09:40', { label: '第一节' }),
  period(3, '10:50', '11:30', { breakLabel: ' 大课间 ' }),
  period(2, '09:50', '10:40'),
];
/**
 * Without a zone the text is local time, as are the slots.
 */
const at = (time: string) => new Date(`2026-06-12T${time}:00`);
const read = (periods: PeriodDefinition[], time: string) =>
  upcomingBreakSlots(periods, at(time)).map(({ label, value }) => `${label} ${value}`);

// The break at 10:40 is still offered at 10:39 and gone at 10:40 sharp.
test('the next breaks, today and then tomorrow; one that has begun is gone', () => {
  expect(read(morning, '10:39')).toEqual([
    '第2节后课间 2026-06-12T10:40',
    '大课间 2026-06-12T11:30',
    '第一节后课间 2026-06-13T09:40',
    '第2节后课间 2026-06-13T10:40',
    '大课间 2026-06-13T11:30',
  ]);
  expect(read(morning, '10:40')[0]).toBe('大课间 2026-06-12T11:30');
});

test('periods without a break between them, without a number or with a wrong time give none', () => {
  expect(read([period(1, '08:00', '08:40'), period(2, '08:40', '09:20')], '07:00')).toEqual([]);
  expect(read([period(1.5, '08:00', '08:40'), period(2, '08:50', '09:20')], '07:00')).toEqual([]);
  expect(read([period(1, '08:00', '24:00'), period(2, '08:50', '9:7')], '07:00')).toEqual([]);
});

test('no more than ten', () => {
  // Twelve periods leave 11 breaks a day, 22 in two days, of which ten stay.
  const long = Array.from({ length: 12 }, (_, index) => period(index + 1, `${index + 8}:00`, `${index + 8}:40`));
  expect(upcomingBreakSlots(long, at('07:00'))).toHaveLength(10);
});

test.each([
  ['08:00:00', 480],
  [' 9:05', 545],
  ['9:7', null],
  ['24:00', null],
  ['12:60', null],
  ['', null],
])('%j is minute %j', (time, minutes) => expect(parseClockMinutes(time)).toBe(minutes));
