import { expect, test } from 'vitest';
import { defaultPeriods } from './periods.ts';
import { renumberingOf } from './renumbering.ts';

const numbers = [1, 4, 5, 8, 9];
const morningReading = { ...defaultPeriods[0], startTime: '07:20' };
const evening = { ...defaultPeriods[0], startTime: '19:00' };
const without = (...gone: number[]) => defaultPeriods.filter(({ periodNo }) => !gone.includes(periodNo));

test.each([
  ['a row in front', [morningReading, ...defaultPeriods], [2, 5, 6, 9, 10]],
  ['rows in front and behind', [morningReading, ...defaultPeriods, evening], [2, 5, 6, 9, 10]],
  ['a row behind, for a lesson that had none,', [...defaultPeriods, evening], [1, 4, 5, 8, 9]],
  ['a row less', without(4), [1, null, 4, 7, 8]],
  ['the last row less', without(8), [1, 4, 5, null, 9]],
])('%s moves every lesson along with its time', (_, after, expected) => {
  expect(numbers.map(renumberingOf(defaultPeriods, after) ?? Number)).toEqual(expected);
});

test.each([
  ['the same rows', defaultPeriods],
  ['as many rows with other times', [morningReading, ...without(1)]],
  ['a row more and another time', [morningReading, evening, ...without(1)]],
])('%s move nothing', (_, after) => {
  expect(renumberingOf(defaultPeriods, after)).toBeNull();
});
