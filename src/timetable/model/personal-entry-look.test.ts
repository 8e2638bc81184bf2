/*
 * Checks how an entry's row, times, label and colour are worked out. The row and time cases run
 * against one small period table, while the colour cases pass a map from class to slot or leave it
 * out to reach the hash. The functions under test keep no state, so the cases need no order.
 */
import { expect, test } from 'vitest';
import {
  entryClassKey,
  entryColorStyle,
  formatEntryTimeLabel,
  periodIndexForEntry,
  personalTimetableFieldId,
  personalTimetablePalette,
  resolveEntryTimeRange,
} from './personal-entry-look.ts';

/**
 * Period 1 carries seconds and period 2 does not, so both forms go through the cut to HH:MM. The
 * blank period 12 must not count as begun, or every lesson placed by its start would land in row
 * 2.
 */
const periods = [
  { periodNo: 1, startTime: '08:00:00', endTime: '08:45:00' },
  { periodNo: 2, startTime: '08:55', endTime: '09:40' },
  { periodNo: 12, startTime: '', endTime: '' }, // one that the school has no more
];

test.each([
  [{ startTime: '07:10' }, 0],
  [{ startTime: '08:00' }, 0],
  [{ startTime: '09:00:00' }, 1],
  [{ periodNo: 2, startTime: '07:10' }, 1],
  [{ periodNo: 9 }, -1],
  [{}, -1],
])('%j stands in row %i', (entry, row) => {
  expect(periodIndexForEntry(entry, periods)).toBe(row);
});

test('a lesson takes its own times before those of its period', () => {
  // 485 is 8 * 60 + 5 from the entry's own start; 525 is 8 * 60 + 45, filled in from period 1.
  expect(resolveEntryTimeRange({ periodNo: 1, startTime: '08:05:00' }, periods)).toEqual({
    start: '08:05',
    end: '08:45',
    startMinutes: 485,
    endMinutes: 525,
  });
  expect(resolveEntryTimeRange({ periodNo: 9 }, periods)).toEqual({
    start: null,
    end: null,
    startMinutes: null,
    endMinutes: null,
  });
  expect(formatEntryTimeLabel({ startTime: '08:05:00', endTime: '08:45:00' })).toBe('08:05–08:45');
  expect(formatEntryTimeLabel({ periodNo: 3, startTime: '08:05' })).toBe('第3节');
  expect(formatEntryTimeLabel({ startTime: '08:05' })).toBe('未设置时间');
});

test('a lesson has the colour picked for it, else that of its class', () => {
  const entry = { classGroupId: ' ', timetableClassId: 'c1' };
  expect(entryClassKey(entry)).toBe('c1');
  expect(entryColorStyle({ ...entry, color: '#B91C1C' }, new Map([['c1', 2]]))).toBe(personalTimetablePalette[7]);
  expect(entryColorStyle(entry, new Map([['c1', 2]]))).toBe(personalTimetablePalette[2]);
  // 99 * 31 + 49, the codes of "c1"
  expect(entryColorStyle(entry)).toBe(personalTimetablePalette[(99 * 31 + 49) % 8]);
  expect(personalTimetableFieldId('startTime')).toBe('personal-timetable-start-time');
});
