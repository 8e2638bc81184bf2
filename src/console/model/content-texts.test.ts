/*
 * Checks the Chinese labels of content and duty rosters, with line splitting and rounding at their
 * edges.
 */
import { expect, test } from 'vitest';
import { dutyCycleLabel, dutyTasksIn, percentage, retentionLabel } from './content-texts.ts';

test('the cycle of a duty roster names its days', () => {
  expect([1, 5, 7].map(dutyCycleLabel)).toEqual(['1 天（周一）', '5 天（周一至周五）', '7 天（周一至周日）']);
});

test('tasks stand on lines of their own', () => {
  expect(dutyTasksIn(' 扫地 \r\n\n擦黑板\n  ')).toEqual(['扫地', '擦黑板']);
});

test('shares are rounded, halves upwards; a rate that is not known is none', () => {
  // 3 of 8 is 37.5 percent and 0.125 is 12.5, so both sit exactly on a half.
  expect(percentage(3, 8)).toBe('38%');
  expect(retentionLabel({ state: 'COMPLETE', rate: 0.125 })).toBe('13%');
  expect(retentionLabel({ state: 'COMPLETE', rate: null })).toBe('统计待校验');
});
