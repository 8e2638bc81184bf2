/*
 * Moves and draws two kinds of small things in the water: bubbles that rise from the sand and
 * motes that hang in the light. `update` changes their places by `dt`, and `draw` just reads them.
 * Bubbles are kept in tank pixels and soon replaced; motes are kept as parts of the water, so they
 * fit a tank of any size.
 */
import { lerp, type Random } from '../../noise.ts';
import type { Tank } from './tank.ts';

interface Bubble {
  x: number;
  y: number;
  r: number;
  phase: number;
  /**
   * Pixels per second.
   */
  rise: number;
}

/** A column of bubbles that stops while the room is loud. */
export class Bubbles {
  readonly #random: Random;
  readonly #all: Bubble[] = [];

  constructor(random: Random) {
    this.#random = random;
  }

  update(dt: number, tank: Tank, gust: number, time: number): void {
    const random = this.#random;
    // Noise stops new bubbles, while those under way go on rising. The generator is asked last, so
    // a loud room or a full column takes no number from it.
    if (gust < 0.3 && this.#all.length < 26 && random() < 0.5) {
      this.#all.push({
        x: 0.12 * tank.width + lerp(-15, 15, random()),
        y: tank.sand - 4,
        r: lerp(1.2, 3.8, random()),
        phase: random() * 6.28,
        rise: lerp(26, 60, random()),
      });
    }
    // Packs the remaining bubbles to the front of the same array, in order. `rising` never runs
    // ahead of the bubble being read, so nothing unread is overwritten: if the second of three has
    // reached the top, the third moves to slot 1 and the length becomes 2.
    let rising = 0;
    for (const bubble of this.#all) {
      bubble.y -= bubble.rise * dt;
      // The sway adds up to about 3 pixels either way.
      bubble.x += 6 * Math.sin(2 * time + bubble.phase) * dt;
      if (bubble.y > tank.surface + 6) this.#all[rising++] = bubble;
    }
    this.#all.length = rising;
  }

  draw(surface: CanvasRenderingContext2D): void {
    surface.globalAlpha = 0.5;
    surface.strokeStyle = 'rgb(186,226,240)';
    surface.lineWidth = 1;
    surface.beginPath();
    for (const { x, y, r } of this.#all) {
      // Starts a new subpath; otherwise `arc` would join each bubble to the last by a line.
      surface.moveTo(x + r, y);
      surface.arc(x, y, r, 0, Math.PI * 2);
    }
    surface.stroke();
    surface.fillStyle = 'rgb(236,250,255)';
    surface.beginPath();
    for (const { x, y, r } of this.#all) {
      surface.moveTo(x, y - 0.35 * r);
      surface.arc(x - 0.35 * r, y - 0.35 * r, 0.28 * r, 0, Math.PI * 2);
    }
    surface.fill();
    surface.globalAlpha = 1;
  }
}

interface Mote {
  /** Parts of the width and of the water's height. */
  x: number;
  /**
   * 0 at the surface, 1 at the sand line.
   */
  y: number;
  z: number;
  r: number;
  phase: number;
  speed: number;
}

/** Specks that drift in the light. */
export class Motes {
  readonly #random: Random;
  readonly #all: Mote[];

  constructor(random: Random) {
    this.#random = random;
    this.#all = Array.from({ length: 60 }, () => ({
      x: random(),
      y: random(),
      z: random(),
      r: lerp(0.6, 2.2, random()),
      phase: random() * 6.28,
      speed: lerp(0.1, 0.4, random()),
    }));
  }

  update(dt: number, time: number): void {
    for (const mote of this.#all) {
      // Rises 0.0004 to 0.0016 of the water's height a second, so a full passage takes 625 to 2500
      // seconds.
      mote.y -= mote.speed * 0.004 * dt;
      mote.x += 0.004 * Math.sin(0.3 * time + mote.phase) * dt;
      // At the surface it starts again from the sand at a new place across.
      if (mote.y < 0) {
        mote.y = 1;
        mote.x = this.#random();
      }
    }
  }

  draw(surface: CanvasRenderingContext2D, tank: Tank, time: number): void {
    surface.fillStyle = 'rgb(196,240,244)';
    for (const mote of this.#all) {
      const alpha = (0.1 + 0.14 * Math.sin(1.7 * time + mote.phase)) * (0.35 + 0.65 * mote.z);
      // The wave runs from -0.04 to 0.24, so a mote goes out for a while. A canvas ignores a
      // negative `globalAlpha` and would keep the previous mote's.
      if (alpha <= 0) continue;
      surface.globalAlpha = alpha;
      surface.beginPath();
      const y = lerp(tank.surface, tank.sand, mote.y);
      surface.arc(mote.x * tank.width, y, mote.r * lerp(0.7, 1.4, mote.z), 0, Math.PI * 2);
      surface.fill();
    }
    surface.globalAlpha = 1;
  }
}
