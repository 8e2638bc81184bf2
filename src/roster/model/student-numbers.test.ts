/*
 * Checks the shortened numbers and the star on shared names. A length of 9 is not among those
 * offered and falls back to two digits, and a lone 7 is padded to 07.
 */
import { expect, test } from 'vitest';
import { formatStudentNumber, markDuplicateNames } from './student-numbers.ts';

test.each([
  ['S2024007', undefined, '07'],
  ['S2024007', 3, '007'],
  ['S2024007', 9, '07'],
  [' 7 ', undefined, '07'],
  ['A', undefined, ''],
])('%s in %s digits is %s', (studentNo, length, shown) => {
  expect(formatStudentNumber(studentNo, length)).toBe(shown);
});

test('names that occur twice are marked, empty ones are not', () => {
  expect(markDuplicateNames(['陈晨', '孙逸', '陈晨', '', ''])).toEqual(['陈晨*', '孙逸', '陈晨*', '', '']);
});
