/*
 * Checks `placeFish` without a canvas: the surface here records each transform as a function, and
 * the nose is sent through them.
 */
import { expect, test } from 'vitest';
import { placeFish } from './fish-pictures.ts';

type Place = (x: number, y: number) => [x: number, y: number];

/** Where on the surface the nose of a fish comes to lie, one pixel before its middle. */
function noseOf(facing: number, vy: number): [x: number, y: number] {
  const steps: Place[] = [];
  const surface = {
    translate: (dx: number, dy: number) => steps.push((x, y) => [x + dx, y + dy]),
    rotate: (a: number) => steps.push((x, y) => [x * Math.cos(a) - y * Math.sin(a), x * Math.sin(a) + y * Math.cos(a)]),
    scale: (sx: number, sy: number) => steps.push((x, y) => [x * sx, y * sy]),
  } as unknown as CanvasRenderingContext2D;
  placeFish(surface, { x: 0, y: 0, facing, vy });
  // Canvas transforms act on a point last to first, hence `reduceRight`. Facing -1 with `vy` -40,
  // the nose goes to (-1, 0), then by a turn of 0.44 to about (-0.90, -0.43): left and up.
  return steps.reduceRight<[number, number]>(([x, y], step) => step(x, y), [1, 0]);
}

test.each([
  ['right', 'rising', 1, -40],
  ['left', 'rising', -1, -40],
  ['right', 'sinking', 1, 40],
  ['left', 'sinking', -1, 40],
])('a fish facing %s and %s points that way', (_side, _way, facing, vy) => {
  const [x, y] = noseOf(facing, vy);
  expect(Math.sign(x)).toBe(facing);
  expect(Math.sign(y)).toBe(Math.sign(vy));
});
