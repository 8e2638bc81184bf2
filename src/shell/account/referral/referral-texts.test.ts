/*
 * Pins how typed codes are cleaned and checked, and how refusals read.
 */
import { expect, test } from 'vitest';
import { cleanInviteCode, isInviteCode, refusalText } from './referral-texts.ts';

// The five-letter case is cleaned but too short; the last is cut from 20 to 16.
test.each([
  ['ab-12 cd', 'AB12CD', true],
  ['ab12c', 'AB12C', false],
  ['邀请码：kelan2027', 'KELAN2027', true],
  ['a'.repeat(20), 'A'.repeat(16), true],
])('typing "%s" leaves %s', (typed, code, isWhole) => {
  expect(cleanInviteCode(typed)).toBe(code);
  expect(isInviteCode(code)).toBe(isWhole);
});

test('a refusal nobody has foreseen is still put in words', () => {
  expect(refusalText('SELF')).toBe('不能填写自己的邀请码。');
  expect(refusalText(undefined)).toBe('邀请码暂时无法使用。');
});
