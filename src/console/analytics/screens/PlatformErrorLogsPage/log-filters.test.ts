/*
 * Checks that readLogFilters keeps good values and replaces unlisted, inherited, negative or
 * fractional ones by defaults.
 */
import { expect, test } from 'vitest';
import { readLogFilters } from './log-filters.ts';

test.each([
  ['days=2&resolution=OPEN&offset=-50', { days: 7, resolution: 'ALL', offset: 0 }],
  [
    'days=90&resolution=RESOLVED&offset=100&route=/a&message=100%25',
    { days: 90, resolution: 'RESOLVED', offset: 100, route: '/a', message: '100%' },
  ],
  ['offset=1.5&route=&resolution=toString', { days: 7, resolution: 'ALL', offset: 0 }],
])('%s', (query, filters) => {
  // toEqual passes over undefined properties, so absent route and message needn't be listed.
  expect(readLogFilters(new URLSearchParams(query))).toEqual(filters);
});
