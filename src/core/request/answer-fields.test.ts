/*
 * Runs the same odd values through both number readers; the fallback is 5, so that it can't be
 * mistaken for an empty value's 0.
 */
import { expect, test } from 'vitest';
import { numberOr, numberOrNull } from './answer-fields.ts';

test.each([
  ['7', 7, 7],
  [null, 0, null],
  ['', 0, null],
  [true, 1, 1],
  [undefined, 5, null],
  ['seven', 5, null],
  [{}, 5, null],
  [[3], 5, null],
])('the number %j reads as %j, or %j where none is allowed', (value, withFallback, nullable) => {
  expect([numberOr(5).parse(value), numberOrNull.parse(value)]).toEqual([withFallback, nullable]);
});
