/*
 * Checks the record search against the sample reports: an empty query, outer blanks, a match
 * across two fields, and no match.
 */
import { expect, test } from 'vitest';
import { matchingRecords } from './matching-records.ts';
import { previewFixtures } from './preview-fixtures.ts';

const records = previewFixtures['growth.reports']?.records ?? [];

test.each([
  ['', 3],
  [' 待 ', 2],
  ['三月成长报告 3 月', 1],
  ['没有的词', 0],
])('"%s" leaves %i of the sample reports', (query, count) => {
  expect(matchingRecords(records, query)).toHaveLength(count);
});
