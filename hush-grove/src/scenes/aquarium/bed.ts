/*
 * Bakes the sand with its ripples, grains and pebbles into a picture and draws that picture until
 * the tank's size or the scale changes. `bake` works in tank coordinates and clips to the outline
 * of the sand, then adds the layers from large to small. Its generator has a fixed seed, apart
 * from the one that grows the aquarium.
 */
import { ellipse, newPicture, type Pen } from '../../brush.ts';
import { css, mix, type Rgb } from '../../colour.ts';
import { between, lerp, mulberry32, pick, type Random } from '../../noise.ts';
import type { Tank } from './tank.ts';

/**
 * From the far edge of the bed to the front glass, light to dark.
 */
const SAND: readonly [Rgb, Rgb, Rgb, Rgb] = [
  [196, 186, 150],
  [160, 150, 122],
  [108, 104, 92],
  [52, 58, 60],
];
const PEBBLES: readonly Rgb[] = [
  [118, 106, 90],
  [92, 94, 94],
  [146, 134, 112],
];

/** How far above the sand line the picture of the bed begins. */
const ABOVE = 40;

/** The sandy bed, baked once for each view size; it always looks the same. */
export class SandBed {
  #image: HTMLCanvasElement | undefined;
  #bakedFor = '';

  /** `scale` is the surface's pixels for one of the tank. */
  draw(surface: CanvasRenderingContext2D, tank: Tank, scale: number): void {
    const size = `${tank.width}×${tank.height}×${scale}`;
    if (!this.#image || this.#bakedFor !== size) {
      this.#image = bake(tank, scale);
      this.#bakedFor = size;
    }
    const top = tank.sand - ABOVE;
    // Rounded up, so that a fractional size leaves no bare strip at the right or the bottom.
    surface.drawImage(this.#image, 0, top, Math.ceil(tank.width), Math.ceil(tank.height - top));
  }
}

function bake(tank: Tank, density: number): HTMLCanvasElement {
  // The same size gives the same bed. The number of ripples follows the width, so another width
  // can also shift the grains and pebbles drawn after them.
  const random = mulberry32(4242);
  const { width, height, sand } = tank;
  const { image, pen } = newPicture(width, height - sand + ABOVE, density);
  // Moves the origin so that the painting below can use tank coordinates: y = `sand` - 40 lands on
  // the picture's top row.
  pen.translate(0, ABOVE - sand);

  pen.beginPath();
  pen.moveTo(0, height);
  pen.lineTo(0, tank.bedAt(0));
  // Runs on until a point lies at or beyond the right edge; at width 1600 the last one is at 1608.
  for (let x = 24; x < width + 24; x += 24) pen.lineTo(x, tank.bedAt(x));
  pen.lineTo(width + 24, height);
  pen.closePath();
  const shade = pen.createLinearGradient(0, sand - 14, 0, height);
  shade.addColorStop(0, css(SAND[0]));
  shade.addColorStop(0.35, css(SAND[1]));
  shade.addColorStop(0.75, css(SAND[2]));
  shade.addColorStop(1, css(SAND[3]));
  pen.fillStyle = shade;
  pen.fill();
  // The outline is still the current path. Without the clip, grains, which start 12 pixels above
  // the sand line, could land in the water.
  pen.clip();

  paintRipples(pen, random, tank);
  for (let i = 0; i < 9000; i++) {
    const s = between(random, 0.5, 1.5);
    // In so few tones that the colour seldom changes.
    if (i % 500 === 0) {
      // The tone changes every 500 grains, dark and light by turns, and grows stronger from 0.08
      // to about 0.23.
      const alpha = lerp(0.08, 0.24, i / 9000);
      pen.fillStyle = i % 1000 === 0 ? `rgba(44,40,36,${alpha})` : `rgba(236,226,194,${alpha})`;
    }
    pen.fillRect(random() * width, lerp(sand - 12, height, random()), s, 0.7 * s);
  }
  for (let i = 0; i < 70; i++) {
    // One number sets both place and size: at the far edge a pebble's radius is 0.96 to 3.6, at
    // the front 2.64 to 9.9.
    const near = random();
    const y = lerp(sand + 6, height, near);
    paintPebble(pen, random, random() * width, y, between(random, 2.4, 9) * lerp(0.4, 1.1, near));
  }
  return image;
}

/** Low ridges that the current has drawn, narrow far off and broad in front. */
function paintRipples(pen: Pen, random: Random, tank: Tank): void {
  const deep = tank.height - tank.sand;
  for (let row = 0; row < 11; row++) {
    const near = (row + 0.5) / 11;
    // The power crowds the rows together far off. With 200 pixels of sand the first lies about 6
    // below the sand line and the last about 190.
    const y = tank.sand + 4 + deep * near ** 1.5;
    for (let x = -40; x < tank.width; ) {
      const length = between(random, 60, 190);
      const at = y + 10 * Math.sin(0.004 * x + 1.2) + between(random, -4, 4);
      // A dark stroke with a light one 2.2 pixels above it makes the ridge look raised.
      for (const [shift, colour] of [
        [0, 'rgba(30,36,38,0.13)'],
        [-2.2, 'rgba(240,232,204,0.11)'],
      ] as const) {
        pen.strokeStyle = colour;
        pen.lineWidth = 1.4 + 3.4 * near;
        pen.beginPath();
        pen.moveTo(x, at + shift);
        pen.quadraticCurveTo(x + length / 2, at + shift - 5 - 6 * near, x + length, at + shift + 2);
        pen.stroke();
      }
      // Steps of 0.8 to 1.5 lengths let neighbouring ridges overlap a little or leave a gap.
      x += length * between(random, 0.8, 1.5);
    }
  }
}

/**
 * Shadow, dark rim, body and highlight are laid on in that order, each smaller than the one
 * before.
 */
function paintPebble(pen: Pen, random: Random, x: number, y: number, r: number): void {
  const turn = between(random, -0.5, 0.5);
  const colour = pick(random, PEBBLES);
  ellipse(pen, x + 0.22 * r, y + 0.3 * r, 1.12 * r, 0.62 * r, 'rgba(20,26,30,0.32)', turn);
  ellipse(pen, x, y, r, 0.66 * r, css(mix(colour, [30, 38, 44], 0.34)), turn);
  ellipse(pen, x - 0.06 * r, y - 0.08 * r, 0.9 * r, 0.54 * r, css(colour), turn);
  ellipse(pen, x - 0.28 * r, y - 0.24 * r, 0.5 * r, 0.3 * r, css([226, 222, 200], 0.3), turn);
}
