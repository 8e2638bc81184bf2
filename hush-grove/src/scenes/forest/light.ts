import { newPicture, type Pen } from '../../brush.ts';
import type { Rgb } from '../../colour.ts';
import { CENTER, iso } from '../../world.ts';
import { drawGlow, paintGlow } from '../glow.ts';
import { type Camera, lookThrough } from './camera.ts';

/** The light is worked out in half the view's size and laid over the scene in one multiply. */
const LIGHT_SCALE = 0.5;

/**
 * How bright moonlight is against full light. Below 1 there is room above it: a fire can be brighter than the moon
 * and not only yellower.
 */
const MOON_EXPOSURE = 0.48;

const MOON_EARLY: Rgb = [158, 182, 220];
const MOON_LATE: Rgb = [128, 152, 200];
const WARM_TINT: Rgb = [146, 120, 84];

const CLEARING = iso(CENTER, CENTER);

export function lightGlow(colour: Rgb): HTMLCanvasElement {
  return paintGlow(
    [
      [0, colour, 0.95],
      [0.45, colour, 0.46],
      [1, colour, 0],
    ],
    256,
  );
}

export class NightLight {
  readonly #buffer: { image: HTMLCanvasElement; pen: Pen } = newPicture(1, 1, 1);
  /** The moon finds its way into the clearing; the wood around it stays dark. */
  readonly #clearing = paintGlow(
    [
      [0, [118, 158, 204], 0.6],
      [0.5, [100, 140, 194], 0.4],
      [1, [80, 120, 180], 0],
    ],
    256,
  );
  #ambient = '';
  #warnGlow = 0;
  /** For which progress and warning the ambient colour was worked out. */
  #shade = -1;
  #moon: CanvasGradient | undefined;

  update(progress: number, warnGlow: number): void {
    this.#warnGlow = warnGlow;
    const shade = Math.round(500 * progress) + 1000 * Math.round(100 * warnGlow);
    if (shade === this.#shade) return;
    this.#shade = shade;
    const channel = (i: 0 | 1 | 2) => {
      const moon = MOON_EARLY[i] + (MOON_LATE[i] - MOON_EARLY[i]) * progress;
      return (moon + (WARM_TINT[i] - moon) * 0.7 * warnGlow) * MOON_EXPOSURE;
    };
    this.#ambient = `rgb(${channel(0)},${channel(1)},${channel(2)})`;
  }

  /** Starts the light of a frame and returns the surface on which lights are added in world pixels. */
  begin(vw: number, vh: number, camera: Camera): Pen {
    const { image, pen } = this.#buffer;
    const width = Math.max(1, Math.round(vw * LIGHT_SCALE));
    const height = Math.max(1, Math.round(vh * LIGHT_SCALE));
    if (image.width !== width || image.height !== height || !this.#moon) {
      image.width = width;
      image.height = height;
      this.#moon = pen.createRadialGradient(0.16 * width, -0.1 * height, 0, 0.16 * width, -0.1 * height, 1.05 * width);
      this.#moon.addColorStop(0, `rgba(150,182,224,${0.5 * MOON_EXPOSURE})`);
      this.#moon.addColorStop(0.5, `rgba(120,150,200,${0.18 * MOON_EXPOSURE})`);
      this.#moon.addColorStop(1, 'rgba(120,150,200,0)');
    }
    pen.setTransform(1, 0, 0, 1, 0, 0);
    pen.globalAlpha = 1;
    pen.globalCompositeOperation = 'source-over';
    pen.fillStyle = this.#ambient;
    pen.fillRect(0, 0, width, height);
    pen.globalCompositeOperation = 'lighter';
    pen.globalAlpha = 1 - 0.5 * this.#warnGlow;
    pen.fillStyle = this.#moon;
    pen.fillRect(0, 0, width, height);
    pen.globalAlpha = 1;
    lookThrough(pen, camera, LIGHT_SCALE);
    drawGlow(pen, this.#clearing, CLEARING.x, CLEARING.y, 1020, 560, 1 - 0.5 * this.#warnGlow);
    pen.globalAlpha = 1;
    // Warm light takes the place of the blue one. Added to it, both would make a plain white.
    pen.globalCompositeOperation = 'source-over';
    return pen;
  }

  layOver(surface: CanvasRenderingContext2D, vw: number, vh: number): void {
    surface.globalCompositeOperation = 'multiply';
    // Light has no edges in which its larger pixels would show, and smoothing them is dear.
    surface.imageSmoothingEnabled = false;
    surface.drawImage(this.#buffer.image, 0, 0, vw, vh);
    surface.imageSmoothingEnabled = true;
    surface.globalCompositeOperation = 'source-over';
  }
}
