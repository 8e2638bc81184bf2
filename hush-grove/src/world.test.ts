import { expect, test } from 'vitest';
import type { Sprite, SpriteBank } from './sprites.ts';
import { CENTER, type Entity, GROW_R, growthThreshold, idx, SIZE, World } from './world.ts';

const COUNTS = {
  pine: 8,
  broadleaf: 9,
  birch: 6,
  dead: 3,
  bush: 6,
  fern: 4,
  rock: 5,
  stump: 3,
  log: 3,
  flowers: 4,
  mushroom: 3,
  grass: 5,
  reed: 3,
  lanternOff: 1,
  lanternOn: 1,
};
const TREES = ['pine', 'broadleaf', 'birch', 'dead'];

/**
 * Holds just the fields that World reads. Sizes rise with the index, so narrow and wide crowns
 * both get tested against the lights.
 */
const picture = (size: number) => ({ width: 60 + 25 * size, height: 90 + 25 * size, lampY: -52 }) as Sprite;
const bank = Object.fromEntries(
  Object.entries(COUNTS).map(([kind, count]) => [kind, Array.from({ length: count }, (_, i) => picture(i))]),
) as unknown as SpriteBank;

test.each(Array.from({ length: 50 }, (_, i) => 1 + 7919 * i))('the forest of seed %i is sound', (seed) => {
  const world = new World(seed, bank);
  const { entities, campfire } = world;
  const apart = (a: { x: number; y: number }, b: { x: number; y: number }) => Math.hypot(a.x - b.x, a.y - b.y);

  expect(world.lanterns.filter((lantern) => lantern.e?.ref === lantern && !lantern.lit)).toHaveLength(8);
  // The stones stand 1.15 from the fire and the log about 2.6, so a radius of 1.7 takes in the
  // ring alone.
  const byTheFire = entities.filter((e) => apart(e, campfire) < 1.7);
  expect(byTheFire.map((e) => e.kind)).toEqual(Array(9).fill('rock'));
  expect(entities.some((e) => e.kind === 'log' && e.x === campfire.x - 2.4 && e.y === campfire.y + 1.1)).toBe(true);
  expect(world.shimmer.length).toBeLessThanOrEqual(90);
  expect(world.pathD.findIndex((d, tile) => d < 2.4 && world.water[tile] === 1)).toBe(-1);
  expect(entities.filter((e, n) => e.depth < (entities[n - 1]?.depth ?? 0))).toEqual([]);

  // Filling aims at 56 trees and 190 low plants but gives up after 4000 tries, hence the slack
  // below 246.
  expect(entities.filter((e) => e.grow > 0).length).toBeGreaterThan(200);

  const misplaced = entities.filter((e) => {
    // Tree distances are measured from the tile's centre, as World does when placing; the tree
    // itself may stand nearer.
    const tile = { x: Math.floor(e.x) + 0.5, y: Math.floor(e.y) + 0.5 };
    const at = idx(tile.x - 0.5, tile.y - 0.5);
    if (Math.min(e.x, e.y) < 1 || Math.max(e.x, e.y) >= SIZE - 1) return true;
    if (e.kind !== 'lantern' && (world.water[at] === 1) !== (e.kind === 'reed')) return true;
    if (!TREES.includes(e.kind)) return false;
    return (
      (world.pathD[at] ?? 0) < 2 ||
      apart(tile, campfire) < 4.2 ||
      world.lanterns.some((lantern) => apart(tile, lantern) < 2.6)
    );
  });
  expect(misplaced).toEqual([]);

  const lifeless = ['rock', 'stump', 'log', 'lantern'];
  const there = (e: Entity) => lifeless.includes(e.kind) || apart(e, { x: CENTER, y: CENTER }) > GROW_R;
  expect(entities.filter((e) => (there(e) ? e.grow !== 0 : e.grow <= 0 || e.grow > 0.97))).toEqual([]);
});

test('a seed always gives the same forest', () => {
  expect(new World(7, bank)).toEqual(new World(7, bank));
  expect(new World(8, bank).entities).not.toEqual(new World(7, bank).entities);
});

// Half way out with draw 0.5, a pine gets 0.43 + 0.07 = 0.5 and a fern 0.7 of that. The first row
// would reach 1 and is capped.
test.each([
  ['pine', 15.5, 1, 0.97],
  ['pine', 15.5, 0, 0.86],
  ['pine', 7.75, 0.5, 0.5],
  ['fern', 7.75, 0.5, 0.35],
  ['rock', 7.75, 0.5, 0],
  ['pine', 15.6, 0.5, 0],
] as const)('a %s at %f tiles with draw %f comes up at growth %f', (kind, distance, u, threshold) => {
  expect(growthThreshold(kind, distance, u)).toBeCloseTo(threshold, 10);
});
