import { clamp, fbm, lerp, mulberry32, type Random, smoothstep, valueNoise } from './noise.ts';
import type { ScatteredKind, Sprite, SpriteBank } from './sprites.ts';

/** Width and height of one tile's diamond on the screen. */
export const TW = 64;
export const TH = 32;
/** The world is SIZE × SIZE tiles, CENTER its middle. */
export const SIZE = 72;
export const CENTER = 36;
/** Open inner area of the forest; beyond it the wood thickens into a border. */
export const PLAY_R = 25;
/** What stands within this radius grows during a run; everything farther out is there from the start. */
export const GROW_R = 15.5;

const LANTERNS = 8;
const FIRE_STONES = 9;

/** What at least grows in the clearing during a run. */
const FULL_TREES = 56;
const FULL_UNDERGROWTH = 190;

export interface Point {
  x: number;
  y: number;
}

export interface Pond extends Point {
  r: number;
}

export interface Lantern extends Point {
  lit: boolean;
  flick: number;
  e?: Entity;
}

/** A glint on the water: phase `p`, size `s` in pixels. */
export interface Shimmer extends Point {
  p: number;
  s: number;
}

export interface Entity extends Point {
  kind: ScatteredKind | 'lantern';
  sp: Sprite;
  /** Painter's order: larger is nearer the viewer. */
  depth: number;
  /** Sway phase. */
  ph: number;
  /** Growth at which it comes up; 0 for what is there from the start. */
  grow: number;
  ref?: Lantern;
}

/** From tiles to the pixels of the world's picture plane. */
export function iso(x: number, y: number): Point {
  return { x: ((x - y) * TW) / 2, y: ((x + y) * TH) / 2 };
}

export function idx(i: number, j: number): number {
  return j * SIZE + i;
}

const TREES: ReadonlySet<string> = new Set(['pine', 'broadleaf', 'birch', 'dead']);
const LOW_KINDS: ReadonlySet<string> = new Set(['bush', 'fern', 'grass', 'flowers', 'mushroom', 'reed']);
const LIFELESS: ReadonlySet<string> = new Set(['rock', 'stump', 'log']);

/** A clearing in the wood: a fire, eight lanterns on a looping path, three ponds, and all that grows around them. */
export class World {
  readonly seed: number;
  readonly bank: SpriteBank;
  readonly spawn: Point = { x: CENTER + 1.5, y: CENTER + 4 };
  readonly campfire: Point = { x: CENTER, y: CENTER };
  readonly lanterns: Lantern[];
  readonly path: Point[];
  /** The path as it is drawn: the tour of `path` with its corners rounded. */
  readonly trail: Point[];
  readonly ponds: Pond[];
  readonly water = new Uint8Array(SIZE * SIZE);
  readonly pathD = new Float32Array(SIZE * SIZE);
  readonly shimmer: Shimmer[];
  readonly entities: Entity[] = [];
  readonly fireflyHosts: Entity[] = [];

  constructor(seed: number, bank: SpriteBank) {
    this.seed = seed;
    this.bank = bank;
    const random = mulberry32(seed);
    this.lanterns = placeLanterns(random);
    this.path = [this.spawn, ...this.lanterns, this.spawn];
    this.trail = roundCorners(this.path);
    this.ponds = Array.from({ length: 3 }, () => {
      const angle = random() * Math.PI * 2;
      const d = 13 + 11 * random();
      return { x: CENTER + Math.cos(angle) * d, y: CENTER + Math.sin(angle) * d, r: 4 + 4 * random() };
    });
    this.#layMasks();
    this.shimmer = this.#placeShimmer(mulberry32(seed + 778));
    this.#scatter(mulberry32(seed + 4242));
    this.entities.sort((a, b) => a.depth - b.depth);
  }

  /** Whether land, or the world's edge, lies within one tile. */
  nearLand(i: number, j: number): boolean {
    return someAround(i, j, (a, b) => !inside(a, b) || this.water[idx(a, b)] === 0);
  }

  nearWater(i: number, j: number): boolean {
    return someAround(i, j, (a, b) => inside(a, b) && this.water[idx(a, b)] === 1);
  }

  /**
   * How far inside a pond a place lies, in tiles: above 0 is water. The shore is ragged, and the path always runs dry
   * through a pond; `pathDistance` is the place's distance to it.
   */
  waterDepth(x: number, y: number, pathDistance: number): number {
    const wobble = (valueNoise(0.22 * (x - 0.5), 0.22 * (y - 0.5), this.seed + 91) - 0.5) * 3.2;
    let depth = Number.NEGATIVE_INFINITY;
    for (const pond of this.ponds) depth = Math.max(depth, pond.r - Math.hypot(x - pond.x, y - pond.y) - wobble);
    return Math.min(depth, pathDistance - 2.4);
  }

  #layMasks(): void {
    for (let j = 0; j < SIZE; j++) {
      for (let i = 0; i < SIZE; i++) {
        const x = i + 0.5;
        const y = j + 0.5;
        // Lanterns stand on the straight tour, feet walk the rounded one: both stay free.
        const d = Math.min(distanceToLine(x, y, this.path), distanceToLine(x, y, this.trail));
        this.pathD[idx(i, j)] = d;
        this.water[idx(i, j)] = this.waterDepth(x, y, d) > 0 ? 1 : 0;
      }
    }
  }

  #placeShimmer(random: Random): Shimmer[] {
    const points: Shimmer[] = [];
    for (let j = 0; j < SIZE; j++) {
      for (let i = 0; i < SIZE; i++) {
        if (this.nearLand(i, j) || points.length >= 90 || random() >= 0.22) continue;
        points.push({
          x: i + lerp(0.2, 0.8, random()),
          y: j + lerp(0.2, 0.8, random()),
          p: random() * 6.28,
          s: lerp(8, 24, random()),
        });
      }
    }
    return points;
  }

  #scatter(random: Random): void {
    const { seed } = this;
    for (let j = 1; j < SIZE - 1; j++) {
      for (let i = 1; i < SIZE - 1; i++) {
        const somewhere = () => ({ x: i + random(), y: j + random() });
        if (this.water[idx(i, j)] === 1) {
          if (random() < 0.05) this.#add(random, 'reed', somewhere());
          continue;
        }
        const moisture = fbm(0.07 * i, 0.07 * j, seed + 13, 4);
        if (random() < this.#treeDensity(i, j)) {
          const at = { x: i + 0.15 + 0.7 * random(), y: j + 0.15 + 0.7 * random() };
          const kind = treeKind(moisture, random());
          const variants = this.bank[kind].filter((sp) => !this.#hidesLight(sp, at));
          if (variants.length > 0) this.#add(random, kind, at, variants);
          else this.#add(random, 'bush', at);
          continue;
        }
        const onPath = (this.pathD[idx(i, j)] ?? 0) < 1.4;
        const kind = onPath ? (random() < 0.03 ? 'grass' : undefined) : lowKind(random());
        const at = somewhere();
        if (kind && !this.#atTheFire(at)) this.#add(random, kind, at);
      }
    }
    this.#fillClearing(random);
    this.#furnish(random);
  }

  /**
   * Chance alone leaves many a clearing almost bare for good. Whatever the seed, the class shall see a wood grow, so
   * the ring that grows during a run is filled up, by the same rules of where a thing may stand.
   */
  #fillClearing(random: Random): void {
    const growing = this.entities.filter((e) => e.grow > 0);
    let trees = growing.filter((e) => TREES.has(e.kind)).length;
    let low = growing.length - trees;
    for (let tries = 0; tries < 4000 && (trees < FULL_TREES || low < FULL_UNDERGROWTH); tries++) {
      const angle = random() * Math.PI * 2;
      const distance = GROW_R * Math.sqrt(random());
      const at = { x: CENTER + Math.cos(angle) * distance, y: CENTER + Math.sin(angle) * distance };
      const tree = trees < FULL_TREES && random() < 0.5;
      const i = Math.floor(at.x);
      const j = Math.floor(at.y);
      const room = tree ? 1.5 : 0.8;
      if (this.water[idx(i, j)] === 1 || growing.some((e) => Math.hypot(e.x - at.x, e.y - at.y) < room)) continue;
      if (tree) {
        const kind = treeKind(fbm(0.07 * i, 0.07 * j, this.seed + 13, 4), random());
        const variants = this.bank[kind].filter((sp) => !this.#hidesLight(sp, at));
        if (!this.#treePlace(i, j) || variants.length === 0) continue;
        growing.push(this.#add(random, kind, at, variants));
        trees++;
      } else if (low < FULL_UNDERGROWTH) {
        const kind = lowKind(random() * 0.205);
        if (!kind || !LOW_KINDS.has(kind) || (this.pathD[idx(i, j)] ?? 0) < 1.4 || this.#atTheFire(at)) continue;
        growing.push(this.#add(random, kind, at));
        low++;
      }
    }
  }

  /** Nothing may grow in the fire or hide its stones. */
  #atTheFire(at: Point): boolean {
    return Math.hypot(at.x - this.campfire.x, at.y - this.campfire.y) < 3;
  }

  /** Trees keep off the path, the fire and the lanterns. */
  #treePlace(i: number, j: number): boolean {
    const apart = (p: Point) => Math.hypot(i + 0.5 - p.x, j + 0.5 - p.y);
    return (
      (this.pathD[idx(i, j)] ?? 0) >= 2 && apart(this.campfire) >= 4.2 && !this.lanterns.some((l) => apart(l) < 2.6)
    );
  }

  #treeDensity(i: number, j: number): number {
    if (!this.#treePlace(i, j)) return 0;
    const openness = fbm(0.12 * i + 30, 0.12 * j, this.seed + 61, 3);
    const border = smoothstep(PLAY_R - 2, PLAY_R + 5, Math.hypot(i + 0.5 - CENTER, j + 0.5 - CENTER));
    const clumping = fbm(0.26 * i + 70, 0.26 * j, this.seed + 555, 2);
    const density =
      lerp(smoothstep(0.24, 0.74, openness) * 0.3, 0.55, border) * (0.25 + 1.5 * smoothstep(0.4, 0.78, clumping));
    return density * ((this.pathD[idx(i, j)] ?? 0) < 3.4 ? 0.25 : 1) * (this.nearWater(i, j) ? 0.35 : 1);
  }

  /** Whether a tree's crown would stand before the fire or a lamp: the eye should find them. */
  #hidesLight(tree: Sprite, at: Point): boolean {
    const foot = iso(at.x, at.y);
    const covers = (light: Point, up: number, room: number) => {
      const p = iso(light.x, light.y);
      const above = foot.y - p.y + up;
      return (
        foot.y > p.y &&
        above > 0.2 * tree.height - room &&
        above < tree.height + room &&
        Math.abs(foot.x - p.x) < 0.45 * tree.width + room
      );
    };
    const lampUp = -(this.bank.lanternOff[0]?.lampY ?? 0);
    return covers(this.campfire, 10, 40) || this.lanterns.some((lantern) => covers(lantern, lampUp, 12));
  }

  #add(random: Random, kind: ScatteredKind, at: Point, variants = this.bank[kind]): Entity {
    const sp = variants[Math.floor(random() * variants.length)];
    if (!sp) throw new Error(`No picture of kind ${kind}`);
    const e: Entity = {
      kind,
      sp,
      ...at,
      depth: at.x + at.y,
      grow: growthThreshold(kind, Math.hypot(at.x - CENTER, at.y - CENTER), random()),
      ph: random() * 6.28,
    };
    this.entities.push(e);
    if (kind === 'bush') this.fireflyHosts.push(e);
    return e;
  }

  #furnish(random: Random): void {
    const { campfire, bank } = this;
    for (const lantern of this.lanterns) {
      const [sp] = bank.lanternOff;
      if (!sp) throw new Error('No picture of a lantern');
      const { x, y } = lantern;
      lantern.e = { kind: 'lantern', sp, x, y, depth: x + y, ph: 0, grow: 0, ref: lantern };
      this.entities.push(lantern.e);
    }
    // Boulders would hide the flames.
    const stones = [...bank.rock].sort((a, b) => a.width - b.width).slice(0, 2);
    for (let i = 0; i < FIRE_STONES; i++) {
      const angle = (i * 2 * Math.PI) / FIRE_STONES;
      const at = { x: campfire.x + 1.15 * Math.cos(angle), y: campfire.y + 1.15 * Math.sin(angle) };
      this.#add(random, 'rock', at, stones);
    }
    this.#add(random, 'log', { x: campfire.x - 2.4, y: campfire.y + 1.1 });
  }
}

function placeLanterns(random: Random): Lantern[] {
  const start = random() * Math.PI * 2;
  return Array.from({ length: LANTERNS }, (_, i) => {
    const angle = start + (i * 2 * Math.PI) / LANTERNS + lerp(-0.17, 0.17, random());
    const d = 9 + 12 * random();
    return {
      x: CENTER + Math.cos(angle) * d,
      y: CENTER + Math.sin(angle) * d * 1.05,
      lit: false,
      flick: random() * 9,
    };
  });
}

/** Growth at which a plant comes up: from the centre outward, low plants ahead of trees. */
export function growthThreshold(kind: ScatteredKind, distance: number, u: number): number {
  if (LIFELESS.has(kind) || distance > GROW_R) return 0;
  const threshold = ((distance / GROW_R) * 0.86 + 0.14 * u) * (LOW_KINDS.has(kind) ? 0.7 : 1);
  return clamp(threshold, 0, 0.97);
}

function treeKind(moisture: number, r: number): ScatteredKind {
  if (moisture > 0.56) return r < 0.62 ? 'broadleaf' : r < 0.85 ? 'birch' : 'pine';
  if (moisture < 0.4) return r < 0.78 ? 'pine' : 'dead';
  return r < 0.45 ? 'pine' : r < 0.8 ? 'broadleaf' : 'birch';
}

const LOW_THINGS: readonly (readonly [below: number, kind: ScatteredKind])[] = [
  [0.055, 'bush'],
  [0.1, 'fern'],
  [0.155, 'grass'],
  [0.175, 'rock'],
  [0.195, 'flowers'],
  [0.205, 'mushroom'],
  [0.212, 'stump'],
  [0.218, 'log'],
];

function lowKind(u: number): ScatteredKind | undefined {
  return LOW_THINGS.find(([below]) => u < below)?.[1];
}

/** Runs through the middle of every side of the tour, its corners bent into quadratic curves. */
function roundCorners(points: readonly Point[]): Point[] {
  const first = points[0];
  const last = points.at(-1);
  if (!first || !last) return [];
  const line = [first];
  let from = first;
  for (let i = 0; i < points.length - 1; i++) {
    const corner = points[i] ?? last;
    const next = points[i + 1] ?? last;
    const to = { x: (corner.x + next.x) / 2, y: (corner.y + next.y) / 2 };
    const steps = i === 0 ? 1 : 10;
    for (let s = 1; s <= steps; s++) {
      const t = s / steps;
      const a = (1 - t) * (1 - t);
      const b = 2 * t * (1 - t);
      line.push({ x: a * from.x + b * corner.x + t * t * to.x, y: a * from.y + b * corner.y + t * t * to.y });
    }
    from = to;
  }
  line.push(last);
  return line;
}

function distanceToLine(x: number, y: number, line: readonly Point[]): number {
  let least = Number.POSITIVE_INFINITY;
  let a = line[0];
  for (const b of line) {
    if (!a) break;
    const dx = b.x - a.x;
    const dy = b.y - a.y;
    const length = dx * dx + dy * dy;
    const t = length === 0 ? 0 : clamp(((x - a.x) * dx + (y - a.y) * dy) / length, 0, 1);
    least = Math.min(least, (x - a.x - t * dx) ** 2 + (y - a.y - t * dy) ** 2);
    a = b;
  }
  return Math.sqrt(least);
}

function inside(i: number, j: number): boolean {
  return i >= 0 && j >= 0 && i < SIZE && j < SIZE;
}

function someAround(i: number, j: number, test: (i: number, j: number) => boolean): boolean {
  for (let b = j - 1; b <= j + 1; b++) for (let a = i - 1; a <= i + 1; a++) if (test(a, b)) return true;
  return false;
}
