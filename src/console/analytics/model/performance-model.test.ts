/*
 * Checks the range of days across the end of February, and that unmeasured entries and unknown tab
 * names fall back.
 */
import { expect, test } from 'vitest';
import type { EntryTimings, PerformanceSummary } from '../contract/performance.ts';
import { performanceDateRange, performanceMetricCatalogue, performanceTabOf } from './performance-model.ts';

// Today is one of the 30 days, so the range goes back 29: to 1 February in a leap year, to 31
// January otherwise.
test.each([
  ['2024-03-01T00:00:00+08:00', '2024-02-01'],
  ['2025-03-01T23:59:59+08:00', '2025-01-31'],
])('on %s the first day that can be chosen is %s', (now, min) => {
  expect(performanceDateRange(Date.parse(now))).toEqual({ min, max: now.slice(0, 10) });
});

test('what no browser measured is not known, whatever was sent', () => {
  const resources: EntryTimings = { samples: 0, count: 0, totalMs: 0, avgMs: null, maxMs: null };
  const summary = { resources } as PerformanceSummary;
  expect(performanceMetricCatalogue.resources.value(summary)).toBeNull();
  expect(performanceMetricCatalogue.resourceTotal.value(summary)).toBeNull();
  // An inherited property name must not pass for a tab.
  expect(performanceTabOf('constructor')).toBe('report');
});
