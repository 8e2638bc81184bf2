/*
 * Checks how a paid share and an order state become text.
 */
import { expect, test } from 'vitest';
import { conversionText, orderStatusLabel } from './revenue-texts.ts';

// 37 of 200 are 18.5 and 29 of 200 are 14.5; both halves go up. No orders give a dash, not a
// division by zero.
test.each([
  [0, 0, '—'],
  [200, 37, '19%'],
  [200, 29, '15%'],
])('of %i orders %i are paid', (createdInWindow, paidOfThose, text) => {
  expect(conversionText({ createdInWindow, paidOfThose })).toBe(text);
});

test('an unknown state is shown as it comes', () => {
  expect([orderStatusLabel('PAID'), orderStatusLabel('REFUNDED')]).toEqual(['已支付', 'REFUNDED']);
});
