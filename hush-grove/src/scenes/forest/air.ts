/*
 * Keeps a fixed stock of leaves and mist patches and draws them between the wood and the night's
 * light. Both hold their places in tiles of the world and turn them into world pixels only while
 * drawing, so the surface must already look through the camera. `update` moves them by `dt`; a
 * stronger gust speeds the leaves' fall and thickens the mist.
 */
import { lerp, type Random } from '../../noise.ts';
import { CENTER, TH, TW } from '../../world.ts';
import { drawGlow, paintGlow } from '../glow.ts';
import type { Camera } from './camera.ts';

/**
 * `x` and `y` are tiles on the ground, `up` is the height above it in world pixels, `phase` and
 * `turn` are angles in radians.
 */
interface Leaf {
  x: number;
  y: number;
  up: number;
  fall: number;
  phase: number;
  turn: number;
  size: number;
  colour: string;
}

const LEAF_COLOURS = ['rgb(170,172,96)', 'rgb(206,166,88)', 'rgb(196,122,66)', 'rgb(138,150,92)'];

/** Leaves that fall through the clearing; the wind carries them. */
export class FallingLeaves {
  readonly #leaves: Leaf[];
  readonly #random: Random;

  constructor(random: Random) {
    this.#random = random;
    this.#leaves = Array.from({ length: 22 }, () => {
      const leaf: Leaf = { x: 0, y: 0, up: 0, fall: 0, phase: 0, turn: 0, size: 0, colour: '' };
      // The first leaves start at any height up to 200, so that they do not all come down
      // together; later ones enter between 150 and 230.
      this.#renew(leaf, 0, 200);
      return leaf;
    });
  }

  #renew(leaf: Leaf, low: number, high: number): void {
    const random = this.#random;
    const angle = random() * Math.PI * 2;
    // The root spreads leaves evenly over the disc instead of crowding its middle: a draw of 0.25
    // gives distance 8, and that inner circle holds a quarter of the area.
    const distance = 16 * Math.sqrt(random());
    leaf.x = CENTER + Math.cos(angle) * distance;
    leaf.y = CENTER + Math.sin(angle) * distance;
    leaf.up = lerp(low, high, random());
    leaf.fall = lerp(12, 26, random());
    leaf.phase = random() * 6.28;
    leaf.turn = random() * 6.28;
    leaf.size = lerp(2.4, 5, random());
    leaf.colour = LEAF_COLOURS[Math.floor(random() * LEAF_COLOURS.length)] ?? '';
  }

  update(dt: number, wind: number, gust: number): void {
    for (const leaf of this.#leaves) {
      leaf.phase += 1.4 * dt;
      leaf.turn += 1.1 * dt;
      leaf.up -= leaf.fall * dt * (1 + gust);
      leaf.x += (0.2 + 0.4 * wind) * 0.8 * dt;
      leaf.y += 0.5 * Math.sin(leaf.phase) * dt;
      if (leaf.up <= 0) this.#renew(leaf, 150, 230);
    }
  }

  draw(surface: CanvasRenderingContext2D, camera: Camera): void {
    for (const leaf of this.#leaves) {
      const x = ((leaf.x - leaf.y) * TW) / 2;
      const y = ((leaf.x + leaf.y) * TH) / 2 - leaf.up;
      // The view ends at 0.5; the extra 0.2 keeps leaves from popping in at its edge.
      if (!camera.near(x, y, 0.7)) continue;
      // Opacity is 0.4 above height 40, falls with the leaf and stays at 0.1 below height 10.
      surface.globalAlpha = 0.4 * Math.min(1, Math.max(0.25, leaf.up / 40));
      surface.fillStyle = leaf.colour;
      surface.beginPath();
      const ry = leaf.size * (0.35 + 0.3 * Math.abs(Math.sin(leaf.phase)));
      surface.ellipse(x, y, leaf.size, ry, leaf.turn, 0, Math.PI * 2);
      surface.fill();
    }
    surface.globalAlpha = 1;
  }
}

interface Patch {
  x: number;
  y: number;
  r: number;
  phase: number;
  speed: number;
}

/** Low mist that thickens when the room gets restless. */
export class Mist {
  readonly #patches: Patch[];
  readonly #fog = paintGlow([
    [0, [206, 222, 232], 1],
    [0.35, [206, 222, 232], 0.72],
    [0.7, [206, 222, 232], 0.22],
    [1, [206, 222, 232], 0],
  ]);

  constructor(random: Random) {
    this.#patches = Array.from({ length: 9 }, () => ({
      x: CENTER + lerp(-18, 18, random()),
      y: CENTER + lerp(-18, 18, random()),
      r: lerp(110, 290, random()),
      phase: random() * 6.28,
      speed: lerp(0.02, 0.06, random()),
    }));
  }

  update(dt: number): void {
    // The phase may grow without end, since only sines and cosines read it.
    for (const patch of this.#patches) patch.phase += patch.speed * dt;
  }

  draw(surface: CanvasRenderingContext2D, camera: Camera, gust: number): void {
    // From 0.096 in calm air to 0.384 at gust 1, four times as much.
    const strength = 0.16 * (0.6 + 1.8 * gust);
    for (const patch of this.#patches) {
      const i = patch.x + 3 * Math.sin(patch.phase);
      const j = patch.y + 3 * Math.cos(0.7 * patch.phase);
      const x = ((i - j) * TW) / 2;
      const y = ((i + j) * TH) / 2 - 18;
      if (camera.near(x, y, 1)) drawGlow(surface, this.#fog, x, y, patch.r, 0.42 * patch.r, strength);
    }
    surface.globalAlpha = 1;
  }
}
