import { expect, test } from 'vitest';
import { defaultPeriods } from './periods.ts';
import { formerNumbersByStart, inPlaceOfFormer, renumberingOf } from './renumbering.ts';

const numbers = [1, 4, 5, 8, 9];
const morningReading = { ...defaultPeriods[0], startTime: '07:20' };
const evening = { ...defaultPeriods[0], startTime: '19:00' };
const without = (...gone: number[]) => defaultPeriods.filter(({ periodNo }) => !gone.includes(periodNo));
const movedBy = (former: readonly (number | null)[]) => numbers.map(renumberingOf(8, former) ?? Number);

test.each([
  ['a row in front', [morningReading, ...defaultPeriods], [2, 5, 6, 9, 10]],
  ['rows in front and behind', [morningReading, ...defaultPeriods, evening], [2, 5, 6, 9, 10]],
  ['a row behind, for a lesson that had none,', [...defaultPeriods, evening], numbers],
  ['a row less', without(4), [1, null, 4, 7, 8]],
  ['the last row less', without(8), [1, 4, 5, null, 9]],
  ['as many rows with other times', [morningReading, ...without(1)], numbers],
  ['a row more and another time', [morningReading, evening, ...without(1)], numbers],
  ['a row less and another time', [morningReading, ...without(1, 2)], [1, 4, 5, null, 9]],
])('known by its start alone, %s moves every lesson along with its time', (_, after, expected) => {
  expect(movedBy(formerNumbersByStart(defaultPeriods, after))).toEqual(expected);
});

test.each([
  ['a new one in front', [null, 1, 2, 3, 4, 5, 6, 7, 8], [2, 5, 6, 9, 10]],
  ['the first one behind all others', [2, 3, 4, 5, 6, 7, 8, 1], [8, 3, 4, 7, 9]],
  ['a new one in place of the fourth', [1, 2, 3, null, 5, 6, 7, 8], [1, null, 5, 8, 9]],
  ['none that was there before', [null, null], [null, null, null, null, 9]],
])('where the rows are known, with %s lessons go with them', (_, former, expected) => {
  expect(movedBy(former)).toEqual(expected);
});

test.each([
  ['behind it is the former one of its number', [1, 2, 3, null, null], [1, 2, 3, 4, null]],
  ['in front is new', [null, 1, 2, 3], [null, 1, 2, 3]],
  ['for a row taken out of it is new', [1, 3, null], [1, 3, null]],
])('a row added to a preset %s', (_, rows, former) => {
  expect(inPlaceOfFormer(4, rows)).toEqual(former);
});
