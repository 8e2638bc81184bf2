/*
 * Runs raw cells through the normalizers and checks of cell-values.ts and pins down what is kept,
 * dropped or left open. Cells that can't be read surely stay as typed, and null is expected where
 * nothing was entered.
 */
import { expect, test } from 'vitest';
import {
  hasLostDigits,
  mayBeStudent,
  normalizeGender,
  normalizeResidencyType,
  normalizeStudentName,
  normalizeStudentNo,
} from './cell-values.ts';

// 1.2E+3 has one decimal and exponent 3, so two zeros are added: 1200. 1.23456E+3 stays, as five
// decimals are more than its exponent, and 2.02601E+11 stays, as 1 + 11 digits exceed the limit of
// 11.
test.each([
  [' 2026 0101\u00a0', '20260101'],
  ['２０２６', '2026'],
  ['1.2E+3', '1200'],
  ['1.23456E+3', '1.23456E+3'],
  ['2.02601E+11', '2.02601E+11'],
  ['3E12', '3E12'],
  ['1E999999999', '1E999999999'],
  ['1E+999999999', '1E+999999999'],
  ['12345.0', '12345'],
  ['12345.00', '12345.00'],
  ['0012', '12'],
  ['000', '0'],
  ['0.0', '0'],
  ['A0012', 'A0012'],
  [' \u200b', null],
  [undefined, null],
])('the number %j is kept as %j', (cell, number) => {
  expect(normalizeStudentNo(cell)).toBe(number);
});

test('a number without its last digits is not taken for a student', () => {
  expect(['2.02601E+11', '1E+12', '3E12', '202601010001'].map(hasLostDigits)).toEqual([true, true, false, false]);
});

test('a name typed with blanks is joined', () => {
  expect(normalizeStudentName(' 孙　逸 ')).toBe('孙逸');
});

test.each([
  ['S01 张伟2', true],
  ['G330106201203040012 王一人', true],
  ['2025-3-7 阿卜杜·热西提', true],
  ['３号 Anna', true],
  [' 孙逸', true],
  ['90-100 12人', false],
  ['应考 实考', false],
  ['最高分 王越', false],
  ['48 女生０人', false],
  [' 90-100', false],
  [' 平均分', false],
  ['48 全班应考', false],
  ['20250305 班优', true],
  ['班主任签字： 王老师', false],
  ['2025年9月 班主任签字：', false],
])('whether a student may be made of %j: %j', (row, isStudent) => {
  // A leading blank leaves the number empty, so the row is judged by its name alone.
  const [studentNo, fullName] = row.split(' ');
  expect(mayBeStudent(studentNo, fullName)).toBe(isStudent);
});

// 女性 is no listed word and is found by pattern, where female has to be tried before male, which it
// contains.
test.each([
  ['男生 F ♀ 女性 否 1 未知 x', ['MALE', 'FEMALE', 'FEMALE', 'FEMALE', 'FEMALE', 'MALE', 'UNKNOWN', 'UNKNOWN']],
])('the genders %s are understood', (cells, genders) => {
  expect(cells.split(' ').map(normalizeGender)).toEqual(genders);
  expect(normalizeGender(' ')).toBeNull();
});

test('how a student lives is understood, or left open', () => {
  const cells = ['住校', '寄宿生', 'DAY', '外宿生', '半寄宿', '全寄', ''];
  // Only whole words count, so 全寄 gives null just as an empty cell does.
  expect(cells.map(normalizeResidencyType)).toEqual(['BOARDING', 'BOARDING', 'DAY', 'DAY', 'HALF_DAY', null, null]);
});
