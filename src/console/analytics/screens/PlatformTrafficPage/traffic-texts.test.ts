/*
 * Checks the texts beside traffic figures: changes against other days, and amounts against plain
 * counts.
 */
import { expect, test } from 'vitest';
import { changeSince, dayChange, summaryValue } from './traffic-texts.ts';

/**
 * Visits and views are 1 throughout, so a zero base can come from the visitors alone.
 */
const before = (uv: number) => ({ metrics: { uv, visits: 1, pv: 1 }, reason: 'same_period' as const });

// (9 - 8) / 8 is 12.5%. A zero base and missing history both give a dash, but different reasons.
test.each([
  [9, before(8), '+12.5%', '同时间段比较'],
  [97, before(100), '-3.0%', '同时间段比较'],
  [5, before(0), '—', '同期基数为零'],
  [5, { metrics: null, reason: 'insufficient_history' as const }, '—', '历史采集不足'],
])('%i visitors beside %o', (uv, comparison, text, reason) => {
  expect(changeSince(uv, comparison, 'uv')).toEqual({ text, reason });
});

// The trend is the sign of the difference; with nothing to compare it is 0, as for equal figures.
test.each([
  [null, 4, '—', 0],
  [4, 0, '—', 0],
  [3, 4, '-25.00%', -1],
  [4, 4, '0.00%', 0],
  [5, 4, '+25.00%', 1],
])('yesterday %s, before %s', (value, base, text, trend) => {
  expect(dayChange(value, base)).toMatchObject({ text, trend });
});

test('amounts are shown in yuan', () => {
  // The ending `Fen` alone makes the difference: the same number is divided by 100 here and left
  // whole below.
  expect(summaryValue('paidAmountFen', 123456)).toBe('1,234.56');
  expect(summaryValue('visits', 123456)).toBe('123,456');
  expect(summaryValue('visits', null)).toBe('—');
});
