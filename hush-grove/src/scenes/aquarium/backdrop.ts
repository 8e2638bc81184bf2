/*
 * Paints water, far hills, lamp light and sand into one offscreen picture, which `draw` copies to
 * the surface. A repaint happens when the tank's size, the scale or the water's step differs from
 * the last one painted. Since the water changes in whole steps, most frames cost a single copy.
 */
import { newPicture, type Pen, stamp } from '../../brush.ts';
import { css } from '../../colour.ts';
import { between, mulberry32, type Random } from '../../noise.ts';
import { drawGlow, paintGlow } from '../glow.ts';
import { SandBed } from './bed.ts';
import type { Tank, Water } from './tank.ts';

/** All that stands still behind the plants, kept as one picture until the water or the window changes. */
export class Backdrop {
  readonly #bed = new SandBed();
  readonly #lamp = paintGlow(
    [
      [0, [110, 206, 206], 1],
      [0.4, [70, 160, 176], 0.5],
      [1, [40, 120, 150], 0],
    ],
    256,
  );
  /**
   * The seed is fixed, so the far hills are the same in every aquarium.
   */
  readonly #distance = paintDistance(mulberry32(23));
  #picture = newPicture(1, 1, 1);
  #size = '';
  #waterStep = -1;

  /** Drawn in the surface's own pixels, `scale` of them for one of the tank. */
  draw(surface: CanvasRenderingContext2D, tank: Tank, water: Water, scale: number): void {
    const size = `${tank.width}×${tank.height}×${scale}`;
    // A new size needs a new canvas, while a new water step paints over the old one. Both
    // comparisons must run before the fields below take the new values.
    if (size !== this.#size) this.#picture = newPicture(tank.width * scale, tank.height * scale, 1);
    if (size !== this.#size || water.step !== this.#waterStep) this.#paint(this.#picture.pen, tank, water, scale);
    this.#size = size;
    this.#waterStep = water.step;
    stamp(surface, this.#picture.image, 0, 0);
  }

  /**
   * Paints from back to front. The transform is set outright instead of multiplied, so repainting
   * the same canvas doesn't scale it twice.
   */
  #paint(pen: Pen, tank: Tank, water: Water, scale: number): void {
    const { width, height, surface: top, sand } = tank;
    pen.setTransform(scale, 0, 0, scale, 0, 0);
    // Fills the whole view, whatever `from` and `to` are: beyond its ends a canvas gradient goes
    // on in its end colours. A wash that should stay a band therefore needs alpha 0 at the ends
    // where it stops.
    const wash = (from: number, to: number, ...stops: (readonly [at: number, colour: string])[]) => {
      const fill = pen.createLinearGradient(0, from, 0, to);
      for (const [at, colour] of stops) fill.addColorStop(at, colour);
      pen.fillStyle = fill;
      pen.fillRect(0, 0, width, height);
    };
    wash(top, height, [0, css(water.top)], [0.45, css(water.middle)], [1, css(water.deep)]);
    // Darkens the space above the water and is gone 10 pixels below the surface.
    wash(0, top + 10, [0, 'rgba(4,10,14,0.95)'], [1, 'rgba(4,10,14,0)']);
    // The small picture is stretched from 42% of the height to 20 pixels below the sand line, for
    // a height of 900 from y = 378. The bed is painted over its foot afterwards.
    pen.globalAlpha = 0.5;
    pen.drawImage(this.#distance, 0, 0.42 * height, width, sand + 20 - 0.42 * height);
    // The lamp over the tank: the water is brightest below it.
    pen.globalCompositeOperation = 'lighter';
    // Murk dims the lamp: the last argument is 0.3 at step 0, 0.15 at step 4 and 0.075 at step 6.
    drawGlow(pen, this.#lamp, 0.46 * width, top, 0.66 * width, 0.72 * height, 0.3 * (1 - 1.5 * (water.step / 12)));
    pen.globalCompositeOperation = 'source-over';
    pen.globalAlpha = 1;
    this.#bed.draw(pen, tank, scale);
    // The far edge of the sand fades into the water.
    const haze = [css(water.middle, 0), css(water.middle, 0.62), css(water.middle, 0)] as const;
    // Has to follow the bed, which it veils. The band is 140 pixels high and densest at 0.62 of
    // that, about 3 pixels above the sand line.
    wash(sand - 90, sand + 50, [0, haze[0]], [0.62, haze[1]], [1, haze[2]]);
  }
}

/** Hills and weeds so far off that only their shadow is left. */
function paintDistance(random: Random): HTMLCanvasElement {
  const { image, width, height, pen } = newPicture(240, 64, 1);
  for (const [base, alpha] of [
    [0.62, 0.22],
    [0.8, 0.3],
  ] as const) {
    const phase = random() * 6;
    pen.fillStyle = `rgba(4,26,36,${alpha})`;
    pen.beginPath();
    pen.moveTo(0, height);
    for (let x = 0; x <= width; x += 3) {
      const hill = 0.12 * Math.sin(0.042 * x + phase) + 0.07 * Math.sin(0.094 * x + 2 * phase);
      // The two waves together move the ridge by at most 0.19 of the height, so the rear one stays
      // between 0.43 and 0.81.
      pen.lineTo(x, height * (base + hill));
    }
    pen.lineTo(width, height);
    for (let clump = 0; clump < 6; clump++) {
      const x = random() * width;
      for (let i = 0; i < 6; i++) {
        const foot = x + between(random, -7, 7);
        const tip = foot + between(random, -6, 6);
        const top = height * between(random, 0.12, 0.6);
        // Blades join the path of the hill and are filled with it once, so that overlaps of the
        // translucent colour don't turn darker.
        pen.moveTo(foot - 1.6, height);
        pen.quadraticCurveTo(foot - 1.6, 0.6 * height, tip, top);
        pen.quadraticCurveTo(foot + 2, 0.6 * height, foot + 1.6, height);
      }
    }
    pen.fill();
  }
  return image;
}
