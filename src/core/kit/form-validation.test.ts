/*
 * Checks the validators and the digit helpers against fixed texts. Most tests are table rows of an
 * input and the result expected from it.
 */
import { expect, test } from 'vitest';
import {
  digitsOnly,
  formatPhoneDigits,
  type Validator,
  validateClassName,
  validateEnrollmentYear,
  validateIdentifier,
  validatePassword,
  validatePersonName,
  validatePhone,
  validateSmsCode,
  validateStudentNo,
} from './form-validation.ts';

/**
 * A row without a message expects the text to be accepted. Limits are tried on both sides, such as
 * 128 and 129 characters for a password or 191 and 192 for a name.
 */
const cases: [Validator, text: string, message?: string][] = [
  [validatePhone, '138-0013 8000'],
  [validatePhone, '12800138000', '请输入正确的手机号。'],
  [validatePhone, '138001380001', '请输入正确的手机号。'],
  [validateIdentifier, '   ', '请输入手机号或邮箱。'],
  [validateIdentifier, 'STU20240301'],
  [validateIdentifier, ' Lin.ZhiXia@School.Example '],
  [validateIdentifier, '手机 138 0013 8000'],
  [validateIdentifier, 'lin@school', '请输入正确的手机号或邮箱。'],
  [validatePassword, '', '请输入密码。'],
  [validatePassword, ' '.repeat(7), '密码至少 8 位。'],
  [validatePassword, 'a'.repeat(128)],
  [validatePassword, 'a'.repeat(129), '密码不能超过 128 位。'],
  [validateSmsCode, ' 012345 '],
  [validateSmsCode, '12345', '请输入 6 位验证码。'],
  [validateClassName, ' ', '班级名称长度应为 1 至 20 个字符。'],
  [validateClassName, `${'班'.repeat(20)}\t班`, '班级名称长度应为 1 至 20 个字符。'],
  [validateClassName, '初二\t3班', '班级名称不得包含控制字符。'],
  [validateClassName, '初二3班\t'],
  [validateEnrollmentYear, '2000'],
  [validateEnrollmentYear, '1999', '请输入四位入学年份。'],
  [validateEnrollmentYear, '20240', '请输入四位入学年份。'],
  [validateStudentNo, '0'.repeat(101), '学号长度应为 1 至 100 个字符。'],
  [validatePersonName, '名'.repeat(191)],
  [validatePersonName, '名'.repeat(192), '姓名长度应为 1 至 191 个字符。'],
];

test.each(cases)('%o says about %j: %s', (validate, text, message) => {
  // For a row without a message this compares with undefined, so an empty string would not count
  // as acceptance.
  expect(validate(text)).toBe(message);
});

// The last row has 14 digits: those after the eleventh are dropped before grouping.
test.each([
  ['138', '138'],
  ['1380013', '138 0013'],
  ['138001380', '138 0013 80'],
  ['13800138000999', '138 0013 8000'],
])('a phone field shows %s as %s', (typed, shown) => {
  expect(formatPhoneDigits(typed)).toBe(shown);
});

test('pasted separators never reach what is stored', () => {
  // The limit of 13 leaves room for the 86 in front of the 11 digits.
  expect(digitsOnly('+86 (138) 0013-8000', 13)).toBe('8613800138000');
});
