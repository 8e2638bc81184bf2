import { AFAR, DENSITY, viewFromAfar } from './brush.ts';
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
  /** The painted part of the picture; the rest is empty and need not be drawn. */
  painted: Frame;
  /** Only lanterns: the lamp's centre, measured from the anchor. */
  lampY?: number;
}

export interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A picture as its painter hands it over. */
export type Painting = Omit<Sprite, 'painted'>;

type Painter = (random: Random, seed: number, size: number) => Painting;

/** Draws a sprite with its anchor at the surface's origin. */
export function drawSprite(surface: CanvasRenderingContext2D, sprite: Sprite): void {
  const { x, y, width, height } = sprite.painted;
  surface.drawImage(
    sprite.image,
    x * DENSITY,
    y * DENSITY,
    width * DENSITY,
    height * DENSITY,
    x - sprite.ax,
    y - sprite.ay,
    width,
    height,
  );
}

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
type SpriteKind = ScatteredKind | 'lanternOff' | 'lanternOn';
export type SpriteBank = Record<SpriteKind, readonly Sprite[]>;

export function buildSpriteBank(): SpriteBank {
  const finish = (painting: Painting): Sprite => ({ ...painting, painted: frameOf(painting) });
  const variants = (kind: ScatteredKind): Sprite[] => {
    const { count, graded, paint }: { count: number; graded: boolean; paint: Painter } = KINDS[kind];
    return Array.from({ length: count }, (_, i) => {
      const seed = 1000 + 977 * kind.length + 7919 * i;
      return finish(paint(mulberry32(seed), seed, graded ? sizeFactor(i, count) : 1));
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
    lanternOff: [finish(paintLantern(false))],
    lanternOn: [finish(paintLantern(true))],
  };
}

/** Most trees of a kind are small, a few clearly taller: 0.8 to 1.7 times the base size. */
function sizeFactor(index: number, count: number): number {
  return 0.8 + 0.9 * (index / (count - 1)) ** 1.7;
}

/** What a picture really covers. */
function frameOf({ image, width, height }: Painting): Frame {
  const isPainted = viewFromAfar(image, width, height);
  const columns = Math.ceil(width / AFAR);
  const rows = Math.ceil(height / AFAR);
  let [left, top, right, bottom] = [columns, rows, 0, 0];
  for (let j = 0; j < rows; j++) {
    for (let i = 0; i < columns; i++) {
      if (!isPainted(i, j)) continue;
      left = Math.min(left, i);
      right = Math.max(right, i);
      top = Math.min(top, j);
      bottom = Math.max(bottom, j);
    }
  }
  // One step more on every side, for what was too faint to be seen.
  const x = Math.max(0, (left - 1) * AFAR);
  const y = Math.max(0, (top - 1) * AFAR);
  return {
    x,
    y,
    width: Math.min(width, (right + 2) * AFAR) - x,
    height: Math.min(height, (bottom + 2) * AFAR) - y,
  };
}
