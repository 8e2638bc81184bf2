/*
 * Lays out, paints and draws the low plants on the sand. `growLawn` fixes where each tuft stands,
 * when it comes up and a seed for its look; `paintTuft` stores a picture on the tuft, and
 * `drawTuft` shows nothing until that has happened. Growth just scales the finished picture, so a
 * growing tuft needs no repainting.
 */
import { newPicture, type Pen, stamp } from '../../brush.ts';
import { css, mix, type Rgb } from '../../colour.ts';
import { between, clamp, lerp, mulberry32, pick, type Random } from '../../noise.ts';
import type { Tank, Water } from './tank.ts';

const CUSHIONS = 9;
const TUFTS = 13;

const GREENS: readonly (readonly [dark: Rgb, light: Rgb])[] = [
  [
    [34, 84, 46],
    [150, 196, 92],
  ],
  [
    [30, 78, 62],
    [118, 186, 128],
  ],
  [
    [62, 88, 36],
    [178, 196, 92],
  ],
];

export interface Tuft {
  /** Part of the view's width. */
  x: number;
  /**
   * Depth from far to near, 0.1 to 1.
   */
  z: number;
  grassy: boolean;
  greens: (typeof GREENS)[number];
  /** Growth at which it comes up. */
  threshold: number;
  /**
   * Its own seed, so that painting it again for another scale or water colour gives the same
   * leaves.
   */
  seed: number;
  /**
   * `scale` is the one it was painted at, which may differ from the one it is drawn at.
   */
  picture?: { image: HTMLCanvasElement; scale: number };
}

/** Low growth that spreads over the sand from a few places. */
export function growLawn(random: Random): Tuft[] {
  return Array.from({ length: CUSHIONS }, (_, i) => {
    // Each cushion gets its own ninth of the width, so they can't all gather in one place.
    const middle = { x: (i + random()) / CUSHIONS, z: lerp(0.3, 0.95, random()) };
    const grassy = random() < 0.55;
    const greens = pick(random, GREENS);
    const first = lerp(0.02, 0.34, random());
    return Array.from({ length: TUFTS }, (): Tuft => {
      const angle = random() * Math.PI * 2;
      // The root spreads the tufts evenly over the cushion; a plain random number would crowd them
      // in the middle. `out` also delays the threshold, so a cushion spreads from its middle: with
      // `first` at 0.1, a tuft halfway out comes up at 0.35.
      const out = Math.sqrt(random());
      return {
        x: middle.x + 0.07 * out * Math.cos(angle),
        z: clamp(middle.z + 0.22 * out * Math.sin(angle), 0.1, 1),
        grassy,
        greens,
        threshold: first + 0.5 * out,
        seed: Math.floor(random() * 1e9),
      };
    });
  }).flat();
}

/** `scale` is the surface's pixels for one of the tank. */
export function drawTuft(
  surface: CanvasRenderingContext2D,
  { x, z, threshold, picture }: Tuft,
  tank: Tank,
  scale: number,
  growth: number,
): void {
  // Full size takes 0.08 of growth: with threshold 0.3 a tuft is half grown at 0.34 and complete
  // at 0.38.
  const t = Math.min(1, (growth - threshold) / 0.08);
  if (t <= 0 || !picture) return;
  const { image } = picture;
  // Makes up for a picture painted at another scale: one painted at 1 and drawn at 2 is doubled.
  const size = (t * scale) / picture.scale;
  const y = tank.bedAt(x * tank.width) + 5 + tank.slope(z);
  const left = x * tank.width * scale - (size * image.width) / 2;
  // The 0.8 matches the origin in `paintTuft`, which lies that far down the picture. It keeps the
  // foot on the ground while the tuft grows; change both together.
  stamp(surface, image, left, y * scale - 0.8 * size * image.height, size);
}

export function paintTuft(tuft: Tuft, water: Water, scale: number): void {
  const { z, grassy, greens, seed } = tuft;
  const random = mulberry32(seed);
  const size = lerp(0.55, 1.25, z);
  const { image, pen } = newPicture(50 * size * scale, 20 * size * scale, 1);
  // Far tufts take on the water's colour, up to 0.378 of it at depth 0.1 and none at 1.
  const tint = (colour: Rgb) => mix(colour, water.middle, (1 - z) * 0.42);
  const [dark, light] = [tint(greens[0]), tint(greens[1])];
  // Units are now those of the painters below, with the origin at the middle of the tuft's foot
  // and y pointing down.
  pen.setTransform(size * scale, 0, 0, size * scale, image.width / 2, 0.8 * image.height);
  if (grassy) paintGrass(pen, random, dark, light);
  else paintCreeper(pen, random, dark, light);
  tuft.picture = { image, scale };
}

function paintGrass(pen: Pen, random: Random, dark: Rgb, light: Rgb): void {
  for (let i = 0; i < 46; i++) {
    // Later blades stand lower and may be lighter, so they come to lie in front.
    const front = i / 46;
    const x = between(random, -17, 17);
    const y = lerp(-2.5, 3, front);
    // Blades at the sides are half as tall as in the middle. None reaches beyond 21 units sideways
    // or 14.5 up, which fits the 25 and 16 that the picture offers.
    const up = between(random, 6, 12) * (1 - (Math.abs(x) / 17) ** 2 * 0.5);
    const tip = x + between(random, -4, 4);
    pen.fillStyle = css(mix(dark, light, 0.2 + 0.8 * front * random()));
    pen.beginPath();
    pen.moveTo(x - 0.7, y);
    pen.quadraticCurveTo(x - 0.5, y - 0.6 * up, tip, y - up);
    pen.quadraticCurveTo(x + 0.6, y - 0.5 * up, x + 0.7, y);
    pen.fill();
  }
}

/** Many small round leaves, close to the ground. */
function paintCreeper(pen: Pen, random: Random, dark: Rgb, light: Rgb): void {
  for (let i = 0; i < 62; i++) {
    const front = i / 62;
    const across = between(random, -1, 1);
    const x = 20 * across;
    // Pulls the rows together towards the sides, to 0.4 of their height at the ends, which rounds
    // the cushion.
    const y = lerp(-6.5, 3, front) * (1 - 0.6 * across * across);
    const r = between(random, 1.3, 2.3);
    pen.fillStyle = css(mix(dark, light, 0.1 + 0.55 * front * random()));
    pen.beginPath();
    pen.ellipse(x, y, r, 0.7 * r, 0, 0, Math.PI * 2);
    pen.fill();
    pen.fillStyle = css(light, 0.55);
    pen.beginPath();
    pen.ellipse(x - 0.2 * r, y - 0.25 * r, 0.6 * r, 0.36 * r, 0, 0, Math.PI * 2);
    pen.fill();
  }
}
