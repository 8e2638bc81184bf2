/*
 * Runs an aquarium without a canvas: the tests create it, let milestones in and call `update`, but
 * never `render`, so no picture is made. The exact counts hold for seed 3 and depend on the order
 * in which the scene draws its random numbers.
 */
import { expect, test } from 'vitest';
import type { SceneFrame } from '../scene.ts';
import { Water } from './aquarium/tank.ts';
import { createAquarium } from './aquarium.ts';

/**
 * Milestones come before the first update. Steps are 0.05 s, the longest a scene accepts, so 5 s
 * make 100 updates. `time` is spread last and can't be overridden by `change`.
 */
function tankAfter(seconds: number, change: Partial<SceneFrame>, milestones = 0) {
  const scene = createAquarium(3);
  const frame = { vw: 1600, vh: 900, dpr: 1, time: 0, growth: 0, gust: 0, warnGlow: 0, progress: 0, wind: 0.55 };
  for (let i = 0; i < milestones; i++) scene.milestone(i);
  for (let step = 0; step < seconds * 20; step++) scene.update(0.05, { ...frame, ...change, time: step * 0.05 });
  return scene;
}

test.each([
  [0.05, 0, 0, 1],
  [5, 0, 0, 3],
  [60, 0.1, 0, 30],
  [60, 0.5, 0, 92],
  [60, 1, 0, 153],
  [60, 0, 8, 24],
])('after %f s at growth %f and %i milestones the tank holds %i fish', (seconds, growth, milestones, count) => {
  expect(tankAfter(seconds, { growth }, milestones).fishCount()).toBe(count);
});

test('the report counts fish and plants', () => {
  expect(tankAfter(5, { growth: 0 }).grownNote(0)).toBe('这一程游进来 3 条鱼，长起 0 株水草');
  expect(tankAfter(60, { growth: 1 }).grownNote(1)).toBe('这一程游进来 153 条鱼，长起 34 株水草');
});

// Warning glow muddies the water again: at growth 0 it lifts the murk from step 4 to 6.
test.each([
  [0, 0, 4],
  [0, 1, 6],
  [0.55, 0, 0],
])('at growth %f and warning glow %f the water is at step %i of murk', (growth, warnGlow, step) => {
  const water = new Water();
  water.update(growth, warnGlow);
  expect(water.step).toBe(step);
});
