/*
 * Checks a plant's size at, just past and well past its threshold.
 */
import { expect, test } from 'vitest';
import { growthScale } from './wood.ts';

test.each([
  [0, 0, 1],
  [0.3, 0.3, 0],
  [0.3 + 1e-9, 0.3, 0.5815],
  [0.356, 0.3, 1.055],
  [0.4, 0.3, 1],
  [1, 0.97, 0.98],
])('at growth %f a plant of threshold %f stands at %f of its size', (growth, threshold, scale) => {
  // Precision 1 accepts differences below 0.05.
  expect(growthScale(growth, threshold)).toBeCloseTo(scale, 1);
});
