/*
 * Checks the calendar helpers on days chosen for their edges: months that just fill their weeks or
 * spill over, holidays that move, and times close to midnight.
 */
import { expect, test } from 'vitest';
import { holidayLabel, localDateString, monthGrid } from './calendar-days.ts';

test.each([
  ['a 28-day February that begins on a Sunday', new Date(2026, 1, 15), 28, '2026/2/1', '2026/2/28'],
  ['a month in the middle of its weeks', new Date(2026, 4, 31), 42, '2026/4/26', '2026/6/6'],
  ['a 31-day month that begins on a Saturday', new Date(2026, 7, 1), 42, '2026/7/26', '2026/9/5'],
])('%s fills whole weeks', (_, month, length, first, last) => {
  const days = monthGrid(month).map((day) => day.toLocaleDateString('zh-CN'));
  expect([days.length, days[0], days.at(-1)]).toEqual([length, first, last]);
});

test('weeks may begin on Monday', () => {
  const days = monthGrid(new Date(2026, 1, 1), true); // a month that begins on a Sunday
  // Six days lead: 6 + 28 = 34, rounded up to 35 cells, from January 26 to March 1.
  expect([days.length, days[0]?.getDate(), days.at(-1)?.getDate()]).toEqual([35, 26, 1]);
});

// The second row is the date of the year before; the last shows that fixed holidays need no entry
// for their year.
test.each([
  [new Date(2026, 1, 17), '春节'],
  [new Date(2027, 1, 17), undefined],
  [new Date(2027, 1, 6), '春节'],
  [new Date(2031, 9, 1), '国庆节'],
])('%s is %s', (day, label) => {
  expect(holidayLabel(day)).toBe(label);
});

test('shortly after midnight the local date is already the new one', () => {
  // East of UTC, the UTC date is still the 11th at this time.
  expect(localDateString(new Date(2026, 4, 12, 0, 30))).toBe('2026-05-12');
  expect(localDateString(new Date(2026, 4, 12, 23, 59))).toBe('2026-05-12');
});
