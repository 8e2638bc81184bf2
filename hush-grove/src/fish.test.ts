import { expect, test } from 'vitest';
import { drawFish, type Fish } from './fish.ts';

/** A surface that only remembers where a point one pixel before the fish's middle, its nose, would be drawn. */
function noseOn(fish: Partial<Fish>): { x: number; y: number } {
  const steps: ((p: { x: number; y: number }) => { x: number; y: number })[] = [];
  let nose: { x: number; y: number } | undefined;
  const known: Record<string, unknown> = {
    rotate: (a: number) =>
      steps.push(({ x, y }) => ({ x: x * Math.cos(a) - y * Math.sin(a), y: x * Math.sin(a) + y * Math.cos(a) })),
    scale: (sx: number, sy: number) => steps.push(({ x, y }) => ({ x: x * sx, y: y * sy })),
    beginPath: () => {
      nose ??= steps.reduceRight((p, step) => step(p), { x: 1, y: 0 });
    },
  };
  const surface = new Proxy(known, { get: (_, name: string) => known[name] ?? (() => undefined), set: () => true });
  const species = { key: 'snail', length: 9, ratio: 0.9, body: 'oval', tail: 'none', pattern: 'none' };
  const colours = { body: '', back: '', belly: '', accent: '', edge: '' };
  const still = { species, colours, z: 1, size: 9, x: 0, y: 0, vx: 0, vy: 0, facing: 1, fade: 1 };
  drawFish(surface as unknown as CanvasRenderingContext2D, { ...still, ...fish } as Fish, 0, 1);
  return nose ?? { x: 0, y: 0 };
}

test.each([
  ['right', 'rising', 1, -40],
  ['left', 'rising', -1, -40],
  ['right', 'sinking', 1, 40],
  ['left', 'sinking', -1, 40],
])('a fish facing %s and %s points that way', (_side, _way, facing, vy) => {
  const nose = noseOn({ facing, vy });
  expect(Math.sign(nose.x)).toBe(facing);
  expect(Math.sign(nose.y)).toBe(Math.sign(vy));
});
