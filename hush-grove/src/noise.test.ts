/*
 * Pins the seeded generator and the noise functions to exact numbers, so that a change in their
 * arithmetic shows.
 */
import { expect, test } from 'vitest';
import { clamp, fbm, lerp, mulberry32, smoothstep, valueNoise } from './noise.ts';

test('a generator repeats itself exactly on every machine', () => {
  const next = mulberry32(0);
  expect([next(), next(), next()]).toEqual([0.26642920868471265, 0.0003297457005828619, 0.2232720274478197]);
});

test('noise keeps its values, also left of and above the origin', () => {
  expect(valueNoise(-3, 5, 7)).toBe(0.3189835292287171);
  expect(valueNoise(1.5, -2.25, 7)).toBe(0.4482996542574256);
  expect(fbm(1.5, -2.25, 7, 1)).toBe(valueNoise(1.5, -2.25, 7));
  // The two points lie just either side of x = 0, in different cells, so a near match means that
  // neighbouring cells join without a step.
  expect(valueNoise(-1e-9, 0.3, 5)).toBeCloseTo(valueNoise(1e-9, 0.3, 5), 7);
});

test('lerp runs on past its ends, clamp and smoothstep stop there', () => {
  expect(lerp(2, 4, 1.5)).toBe(5);
  expect([clamp(-1, 0, 3), clamp(2, 0, 3), clamp(4, 0, 3)]).toEqual([0, 2, 3]);
  expect([smoothstep(1, 3, 0), smoothstep(1, 3, 2), smoothstep(1, 3, 4)]).toEqual([0, 0.5, 1]);
});
