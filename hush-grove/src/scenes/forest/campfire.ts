/*
 * Burns the campfire in two layers that share one flame shape. `draw` puts shadow, logs and flames
 * into the wood's picture, which the night later darkens; `drawCore` adds glow, flames and embers
 * above that night. `update` alone creates, moves and removes embers, and both drawing methods
 * take the fire's strength and time from the caller.
 */
import { lerp, type Random } from '../../noise.ts';
import type { Point } from '../../world.ts';
import { drawGlow, paintGlow } from '../glow.ts';

const MOST_EMBERS = 30;

/**
 * `aside` and `up` are world pixels from the fire's foot; `life` runs from 1 down to 0, in about
 * 1.8 units of `dt`.
 */
interface Ember {
  aside: number;
  up: number;
  rise: number;
  drift: number;
  life: number;
}

/** The last row has to see it burn. */
const SIZE = 1.7;

const TONGUES = [
  { scale: 1, colour: 'rgba(255,104,38,0.55)' },
  { scale: 0.66, colour: 'rgba(255,176,62,0.7)' },
  { scale: 0.34, colour: 'rgba(255,244,190,0.85)' },
] as const;

export class Campfire {
  readonly at: Point;
  readonly #random: Random;
  #embers: Ember[] = [];
  readonly #core = paintGlow([
    [0, [255, 214, 150], 0.55],
    [0.35, [255, 170, 90], 0.3],
    [1, [255, 120, 40], 0],
  ]);
  readonly #spark = paintGlow([
    [0, [255, 236, 190], 1],
    [0.4, [255, 176, 96], 0.9],
    [1, [255, 130, 50], 0],
  ]);

  constructor(at: Point, random: Random) {
    this.at = at;
    this.#random = random;
  }

  update(dt: number): void {
    const random = this.#random;
    // At most one ember is born in a call, and none while the list is full; then the shared
    // generator is not asked either.
    if (this.#embers.length < MOST_EMBERS && random() < 0.55) {
      this.#embers.push({
        aside: lerp(-6.5, 6.5, random()),
        up: 0,
        rise: lerp(24, 52, random()),
        drift: lerp(-4.5, 4.5, random()),
        life: 1,
      });
    }
    // Living embers move to the front of the same array. `living` never passes the place being
    // read, so no unread ember is overwritten: of lives 0.3, 0 and 0.5 the first and third end up
    // in places 0 and 1, and the length becomes 2.
    let living = 0;
    for (const ember of this.#embers) {
      ember.up += ember.rise * dt;
      ember.aside += ember.drift * dt;
      ember.rise *= 1 - 0.5 * dt;
      ember.life -= 0.55 * dt;
      if (ember.life > 0) this.#embers[living++] = ember;
    }
    this.#embers.length = living;
  }

  /** `f` is the fire's present strength. */
  draw(surface: CanvasRenderingContext2D, shadow: CanvasImageSource, f: number, time: number): void {
    const { x, y } = this.at;
    surface.globalAlpha = 0.45;
    surface.drawImage(shadow, x - 42, y - 13, 84, 28);
    surface.globalAlpha = 1;
    surface.lineCap = 'round';
    surface.lineWidth = 6;
    surface.strokeStyle = 'rgb(66,42,30)';
    surface.beginPath();
    // Each log runs through the middle, so four of them 45° apart fill the whole round. The 21 to
    // 10 stretch lays them flat on the ground.
    for (let k = 0; k < 4; k++) {
      const a = (k * Math.PI) / 4 + 0.3;
      surface.moveTo(x - 21 * Math.cos(a), y - 10 * Math.sin(a) + 1);
      surface.lineTo(x + 21 * Math.cos(a), y + 10 * Math.sin(a) - 2);
    }
    surface.stroke();
    this.#drawFlames(surface, f, time);
  }

  #drawFlames(surface: CanvasRenderingContext2D, f: number, time: number): void {
    const { x, y } = this.at;
    // From the widest, reddest layer to the small pale one inside. The three tongues of a layer
    // are filled as one path, so their overlaps do not grow more opaque. Their differing speeds
    // keep them from leaning in step.
    for (const { scale, colour } of TONGUES) {
      surface.fillStyle = colour;
      surface.beginPath();
      tongue(surface, x, y, SIZE * scale, 33 * f, 3 * Math.sin(5.3 * time));
      tongue(surface, x - 6 * SIZE, y, 0.6 * SIZE * scale, 30 * f, 3 * Math.sin(6.7 * time + 1));
      tongue(surface, x + 6.5 * SIZE, y - 1, 0.66 * SIZE * scale, 28 * f, 3 * Math.sin(4.9 * time + 4));
      surface.fill();
    }
  }

  /** What shines by itself; drawn with lighter blending. */
  drawCore(surface: CanvasRenderingContext2D, f: number, time: number): void {
    const { x, y } = this.at;
    drawGlow(surface, this.#core, x, y - 20, 96 * f, 76 * f, 1);
    // The night laid over the scene has dimmed the flames too.
    surface.globalAlpha = 0.75;
    this.#drawFlames(surface, f, time);
    for (const ember of this.#embers) {
      // A dying ember shrinks from 2.1 towards 1.1 while its strength fades from 0.75 to nothing.
      const r = 1.1 + ember.life;
      drawGlow(surface, this.#spark, x + ember.aside, y - 10 - ember.up, r, r, 0.75 * ember.life);
    }
  }
}

/** One tongue of flame over (x, y), its tip leaning aside. */
function tongue(
  surface: CanvasRenderingContext2D,
  x: number,
  y: number,
  scale: number,
  tall: number,
  lean: number,
): void {
  // Only adds a closed outline to the current path; the caller begins and fills it. At scale 1.7
  // and `tall` 33 the tip stands 56.1 above `y`.
  const half = 8 * scale;
  const up = tall * scale;
  const tip = x + lean * scale;
  surface.moveTo(x - 0.7 * half, y - 3);
  surface.bezierCurveTo(x - 1.6 * half, y - 0.42 * up, x - 0.2 * half + 0.4 * lean, y - 0.56 * up, tip, y - up);
  surface.bezierCurveTo(
    x + 0.5 * half + 0.4 * lean,
    y - 0.62 * up,
    x + 1.6 * half,
    y - 0.36 * up,
    x + 0.7 * half,
    y - 3,
  );
  surface.quadraticCurveTo(x, y + 3 * scale, x - 0.7 * half, y - 3);
  surface.closePath();
}
