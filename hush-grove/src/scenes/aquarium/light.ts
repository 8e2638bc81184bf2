/*
 * Adds the moving light: shafts in the water, bright patches on the sand and a glint along the
 * surface. Shaft and patch are computed pixel by pixel once, at a small fixed size, and `#fit`
 * enlarges them for the present window; a frame then just stamps them at shifting places and
 * strengths. Shafts and patches are added to what is already painted, so they have to be drawn
 * after it. The glint expects a surface scaled to tank pixels, the other two an unscaled one.
 */
import { newPicture, stamp } from '../../brush.ts';
import { clamp, mulberry32, type Random } from '../../noise.ts';
import type { Tank, Water } from './tank.ts';

type Surface = CanvasRenderingContext2D;

const SHAFTS = 6;
const CAUSTICS = 16;

/** Made for one size of the window. */
interface Fitted {
  /**
   * Width, height and scale for which the rest was made.
   */
  size: string;
  shaft: HTMLCanvasElement;
  caustic: HTMLCanvasElement;
  glint: CanvasGradient;
}

/** The light that plays in the water. */
export class WaterLight {
  readonly #shaft = paintShaft();
  readonly #caustic = paintCaustic(mulberry32(17));
  #fitted: Fitted | undefined;

  /** Drawn in the surface's own pixels, `scale` of them for one of the tank. */
  drawShafts(surface: Surface, tank: Tank, water: Water, scale: number, time: number): void {
    const { shaft } = this.#fit(tank, scale);
    surface.globalCompositeOperation = 'lighter';
    for (let k = 0; k < SHAFTS; k++) {
      // `k` in the sine puts the shafts out of step, so they don't sway as one.
      const x = ((k + 0.5) / SHAFTS) * tank.width + 40 * Math.sin(0.12 * time + k);
      // In fully clear water, `clarity` 1, this runs from 0.0225 to 0.1275.
      surface.globalAlpha = 1.5 * (0.05 + 0.035 * Math.sin(0.4 * time + 1.7 * k)) * (0.4 + 0.6 * water.clarity);
      stamp(surface, shaft, x * scale - shaft.width / 2, tank.surface * scale);
    }
    surface.globalAlpha = 1;
    surface.globalCompositeOperation = 'source-over';
  }

  drawCaustics(surface: Surface, tank: Tank, water: Water, scale: number, time: number): void {
    const { caustic } = this.#fit(tank, scale);
    surface.globalCompositeOperation = 'lighter';
    for (let k = 0; k < CAUSTICS; k++) {
      const x = ((k + 0.5) / CAUSTICS) * tank.width + 26 * Math.sin(0.6 * time + 1.3 * k);
      // Uneven but fixed heights, 10 to 42 pixels below the sand line, keep the patches from
      // forming a row.
      const y = tank.sand + 26 + 16 * Math.sin(2.1 * k);
      // At `clarity` 1 this runs from 0 to 0.3. The clamp matters because a canvas ignores an
      // alpha out of range and would keep the previous patch's.
      surface.globalAlpha = clamp(3 * (0.05 + 0.05 * Math.sin(1.1 * time + k)) * (0.3 + 0.7 * water.clarity), 0, 1);
      stamp(surface, caustic, x * scale - caustic.width / 2, y * scale - caustic.height / 2);
    }
    // Left as they were, these two settings would tint whatever is drawn next.
    surface.globalAlpha = 1;
    surface.globalCompositeOperation = 'source-over';
  }

  /** Drawn in the tank's pixels. */
  drawGlint(surface: Surface, tank: Tank, scale: number, time: number): void {
    const top = tank.surface;
    surface.fillStyle = this.#fit(tank, scale).glint;
    surface.beginPath();
    surface.moveTo(0, top + 16);
    for (let x = 0; x <= tank.width + 12; x += 12) {
      // The upper edge waves between 1 and 11 pixels below the surface line. The straight lower
      // edge doesn't show, since the gradient has faded out there.
      surface.lineTo(x, top + 6 + 3 * Math.sin(0.012 * x + 1.1 * time) + 2 * Math.sin(0.031 * x + 0.7 * time));
    }
    surface.lineTo(tank.width + 12, top + 16);
    surface.fill();
  }

  #fit(tank: Tank, scale: number): Fitted {
    const { width, height, surface: top, sand } = tank;
    const size = `${width}×${height}×${scale}`;
    if (this.#fitted?.size === size) return this.#fitted;
    const enlarge = (picture: HTMLCanvasElement, wide: number, tall: number) => {
      // Enlarged by `scale` here, so that the stamps of each frame need no resizing.
      const { image, pen } = newPicture(wide * scale, tall * scale, 1);
      pen.drawImage(picture, 0, 0, image.width, image.height);
      return { image, pen };
    };
    const shaft = enlarge(this.#shaft, 0.24 * width, sand - top + 20);
    // A gradient isn't tied to the canvas that made it, so the shaft's pen will do. Its
    // coordinates count in the transform in force when it fills, here the tank pixels of
    // `drawGlint`.
    const glint = shaft.pen.createLinearGradient(0, top, 0, top + 16);
    glint.addColorStop(0, 'rgba(196,244,250,0.34)');
    glint.addColorStop(1, 'rgba(196,244,250,0)');
    const caustic = enlarge(this.#caustic, 0.18 * width, 0.11 * height).image;
    this.#fitted = { size, shaft: shaft.image, caustic, glint };
    return this.#fitted;
  }
}

/** One shaft of light, narrow above and broad below, made of many rays and without an edge anywhere. */
function paintShaft(): HTMLCanvasElement {
  const { image, pen } = newPicture(160, 256, 1);
  const data = pen.createImageData(image.width, image.height);
  for (let y = 0; y < image.height; y++) {
    const down = y / (image.height - 1);
    // Half the beam's width as a part of the picture's, 0.11 above and 0.45 below, so it stays
    // clear of the sides.
    const half = 0.11 + 0.34 * down;
    for (let x = 0; x < image.width; x++) {
      const across = ((x + 0.5) / image.width - 0.5) / half;
      // Falls to 0 with a level slope at the rim, which leaves no visible edge.
      const body = Math.abs(across) >= 1 ? 0 : (1 - across * across) ** 2;
      // Stays between 0.24 and 1, so rays darken the beam but never cut it apart.
      const rays = 0.62 + 0.22 * Math.sin(7.3 * across + 1) + 0.16 * Math.sin(17 * across);
      // Fades in over the first 18th of the height, about 14 rows, and out towards the bottom.
      const alpha = body * rays * (1 - down) ** 1.15 * Math.min(1, down * 18);
      data.data.set([176, 236, 240, alpha * 255], (y * image.width + x) * 4);
    }
  }
  pen.putImageData(data, 0, 0);
  return image;
}

/** A patch of the bright net that waves throw on the sand, fading out towards its rim. */
function paintCaustic(random: Random): HTMLCanvasElement {
  const { image, pen } = newPicture(192, 96, 1);
  // Spread over twice the picture's height, because the distance below counts `y` double. That
  // flattens the net as if seen at a slant.
  const points = Array.from({ length: 34 }, () => ({ x: random() * 192, y: random() * 192 }));
  const data = pen.createImageData(image.width, image.height);
  for (let y = 0; y < image.height; y++) {
    for (let x = 0; x < image.width; x++) {
      // Finds the distances to the nearest and second nearest point; where they are equal runs the
      // border between two cells.
      let first = Number.POSITIVE_INFINITY;
      let second = Number.POSITIVE_INFINITY;
      for (const p of points) {
        const d = Math.hypot(p.x - x, p.y - 2 * y);
        if (d < first) {
          second = first;
          first = d;
        } else if (d < second) second = d;
      }
      // 1 on a border and 0 once the distances differ by 9 or more. Distances of 20 and 23 give (1
      // - 3/9)², about 0.44.
      const line = Math.max(0, 1 - (second - first) / 9) ** 2;
      const rim = Math.max(0, 1 - Math.hypot((x - 96) / 96, (y - 48) / 48));
      // A quarter of the strength remains inside the cells, and `rim` takes everything down to 0
      // at the edge of the ellipse.
      data.data.set([206, 250, 236, (0.25 + 0.75 * line) * rim ** 0.8 * 255], (y * image.width + x) * 4);
    }
  }
  pen.putImageData(data, 0, 0);
  return image;
}
