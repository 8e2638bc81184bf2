import { mulberry32, type Random } from './noise.ts';
import { paintLantern, paintLog, paintRock, paintStump } from './sprites/stone-and-wood.ts';
import { paintBirch, paintBroadleaf, paintDeadTree, paintPine } from './sprites/trees.ts';
import { paintBush, paintFern, paintFlowers, paintGrass, paintMushrooms, paintReeds } from './sprites/undergrowth.ts';

/** One picture of the forest, painted once; sizes and anchor in world pixels. */
export interface Sprite {
  image: CanvasImageSource;
  width: number;
  height: number;
  /** Where the thing meets the ground. */
  ax: number;
  ay: number;
  /** Positive when the thing casts a shadow on the ground. */
  r: number;
  /** How far the wind moves it; 0 for rigid things. */
  sway: number;
  /** Only lanterns: the lamp's centre, measured from the anchor. */
  lampY?: number;
}

type Painter = (random: Random, seed: number, size: number) => Sprite;

const KINDS = {
  pine: { count: 8, graded: true, paint: paintPine },
  broadleaf: { count: 9, graded: true, paint: paintBroadleaf },
  birch: { count: 6, graded: true, paint: paintBirch },
  dead: { count: 3, graded: false, paint: paintDeadTree },
  bush: { count: 6, graded: false, paint: paintBush },
  fern: { count: 4, graded: false, paint: paintFern },
  rock: { count: 5, graded: false, paint: paintRock },
  stump: { count: 3, graded: false, paint: paintStump },
  log: { count: 3, graded: false, paint: paintLog },
  flowers: { count: 4, graded: false, paint: paintFlowers },
  mushroom: { count: 3, graded: false, paint: paintMushrooms },
  grass: { count: 5, graded: false, paint: paintGrass },
  reed: { count: 3, graded: false, paint: paintReeds },
} as const satisfies Record<string, { count: number; graded: boolean; paint: Painter }>;

export type ScatteredKind = keyof typeof KINDS;
export type SpriteKind = ScatteredKind | 'lanternOff' | 'lanternOn';
export type SpriteBank = Record<SpriteKind, readonly Sprite[]>;

export function buildSpriteBank(): SpriteBank {
  const variants = (kind: ScatteredKind): Sprite[] => {
    const { count, graded, paint }: { count: number; graded: boolean; paint: Painter } = KINDS[kind];
    return Array.from({ length: count }, (_, i) => {
      const seed = 1000 + 977 * kind.length + 7919 * i;
      return paint(mulberry32(seed), seed, graded ? sizeFactor(i, count) : 1);
    });
  };
  return {
    pine: variants('pine'),
    broadleaf: variants('broadleaf'),
    birch: variants('birch'),
    dead: variants('dead'),
    bush: variants('bush'),
    fern: variants('fern'),
    rock: variants('rock'),
    stump: variants('stump'),
    log: variants('log'),
    flowers: variants('flowers'),
    mushroom: variants('mushroom'),
    grass: variants('grass'),
    reed: variants('reed'),
    lanternOff: [paintLantern(false)],
    lanternOn: [paintLantern(true)],
  };
}

/** Most trees of a kind are small, a few clearly taller: 0.8 to 1.7 times the base size. */
export function sizeFactor(index: number, count: number): number {
  return 0.8 + 0.9 * (index / (count - 1)) ** 1.7;
}
