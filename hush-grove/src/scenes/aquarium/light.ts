import { newPicture } from '../../brush.ts';
import { css } from '../../colour.ts';
import { between, clamp, mulberry32, type Random } from '../../noise.ts';
import { drawGlow, paintGlow } from '../glow.ts';
import type { Tank, Water } from './tank.ts';

type Surface = CanvasRenderingContext2D;

const SHAFTS = 6;
const CAUSTICS = 16;

/** The water itself and the light that plays in it. */
export class WaterLight {
  readonly #shaft = paintShaft();
  readonly #lamp = paintGlow(
    [
      [0, [110, 206, 206], 1],
      [0.4, [70, 160, 176], 0.5],
      [1, [40, 120, 150], 0],
    ],
    256,
  );
  readonly #caustic = paintCaustic(mulberry32(17));
  readonly #distance = paintDistance(mulberry32(23));
  #gradients: { water: CanvasGradient; lid: CanvasGradient; haze: CanvasGradient; glint: CanvasGradient } | undefined;
  #madeFor = '';
  #backdrop: HTMLCanvasElement | undefined;
  #backdropFor = '';

  /** All that stands still behind the plants, kept as one picture until the water or the window changes. */
  drawWater(surface: Surface, tank: Tank, water: Water, dpr: number): void {
    const size = `${tank.width}×${tank.height}×${dpr}×${water.step}`;
    if (!this.#backdrop || this.#backdropFor !== size) {
      this.#backdrop = this.#paintBackdrop(tank, water, dpr);
      this.#backdropFor = size;
    }
    surface.drawImage(this.#backdrop, 0, 0, tank.width, tank.height);
  }

  #paintBackdrop(tank: Tank, water: Water, dpr: number): HTMLCanvasElement {
    const { width, height } = tank;
    const { image, pen } = newPicture(width, height, dpr * tank.zoom);
    const { water: fill, lid } = this.#prepare(pen, tank, water);
    pen.fillStyle = fill;
    pen.fillRect(0, 0, width, height);
    pen.fillStyle = lid;
    pen.fillRect(0, 0, width, tank.surface + 10);
    pen.globalAlpha = 0.5;
    pen.drawImage(this.#distance, 0, 0.42 * height, width, tank.sand + 20 - 0.42 * height);
    // The lamp over the tank: the water is brightest below it.
    pen.globalCompositeOperation = 'lighter';
    const strength = 0.3 * (1 - 1.5 * (water.step / 12));
    drawGlow(pen, this.#lamp, 0.46 * width, tank.surface, 0.66 * width, 0.72 * height, strength);
    return image;
  }

  /** The far edge of the sand fades into the water. */
  drawHaze(surface: Surface, tank: Tank, water: Water): void {
    surface.fillStyle = this.#prepare(surface, tank, water).haze;
    surface.fillRect(0, tank.sand - 90, tank.width, 140);
  }

  drawShafts(surface: Surface, tank: Tank, water: Water, time: number): void {
    const wide = 0.24 * tank.width;
    surface.globalCompositeOperation = 'lighter';
    for (let k = 0; k < SHAFTS; k++) {
      const x = ((k + 0.5) / SHAFTS) * tank.width + 40 * Math.sin(0.12 * time + k);
      surface.globalAlpha = 1.5 * (0.05 + 0.035 * Math.sin(0.4 * time + 1.7 * k)) * (0.4 + 0.6 * water.clarity);
      surface.drawImage(this.#shaft, x - wide / 2, tank.surface, wide, tank.sand - tank.surface + 20);
    }
    surface.globalAlpha = 1;
    surface.globalCompositeOperation = 'source-over';
  }

  drawCaustics(surface: Surface, tank: Tank, water: Water, time: number): void {
    const rx = 0.09 * tank.width;
    const ry = 0.055 * tank.height;
    surface.globalCompositeOperation = 'lighter';
    for (let k = 0; k < CAUSTICS; k++) {
      const x = ((k + 0.5) / CAUSTICS) * tank.width + 26 * Math.sin(0.6 * time + 1.3 * k);
      const y = tank.sand + 26 + 16 * Math.sin(2.1 * k);
      surface.globalAlpha = clamp(3 * (0.05 + 0.05 * Math.sin(1.1 * time + k)) * (0.3 + 0.7 * water.clarity), 0, 1);
      surface.drawImage(this.#caustic, x - rx, y - ry, 2 * rx, 2 * ry);
    }
    surface.globalAlpha = 1;
    surface.globalCompositeOperation = 'source-over';
  }

  drawGlint(surface: Surface, tank: Tank, water: Water, time: number): void {
    const top = tank.surface;
    surface.fillStyle = this.#prepare(surface, tank, water).glint;
    surface.beginPath();
    surface.moveTo(0, top + 16);
    for (let x = 0; x <= tank.width + 12; x += 12) {
      surface.lineTo(x, top + 6 + 3 * Math.sin(0.012 * x + 1.1 * time) + 2 * Math.sin(0.031 * x + 0.7 * time));
    }
    surface.lineTo(tank.width + 12, top + 16);
    surface.fill();
  }

  #prepare(surface: Surface, tank: Tank, water: Water) {
    const key = `${tank.height} ${water.step}`;
    if (this.#gradients && this.#madeFor === key) return this.#gradients;
    this.#madeFor = key;
    const { surface: top, height, sand } = tank;
    const gradient = (from: number, to: number, ...stops: (readonly [number, string])[]) => {
      const fill = surface.createLinearGradient(0, from, 0, to);
      for (const [at, colour] of stops) fill.addColorStop(at, colour);
      return fill;
    };
    this.#gradients = {
      water: gradient(top, height, [0, css(water.top)], [0.45, css(water.middle)], [1, css(water.deep)]),
      lid: gradient(0, top + 10, [0, 'rgba(4,10,14,0.95)'], [1, 'rgba(4,10,14,0)']),
      haze: gradient(
        sand - 90,
        sand + 50,
        [0, css(water.middle, 0)],
        [0.62, css(water.middle, 0.62)],
        [1, css(water.middle, 0)],
      ),
      glint: gradient(top, top + 16, [0, 'rgba(196,244,250,0.34)'], [1, 'rgba(196,244,250,0)']),
    };
    return this.#gradients;
  }
}

/** One shaft of light, narrow above and broad below, made of many rays and without an edge anywhere. */
function paintShaft(): HTMLCanvasElement {
  const { image, pen } = newPicture(160, 256, 1);
  const data = pen.createImageData(image.width, image.height);
  for (let y = 0; y < image.height; y++) {
    const down = y / (image.height - 1);
    const half = 0.11 + 0.34 * down;
    for (let x = 0; x < image.width; x++) {
      const across = ((x + 0.5) / image.width - 0.5) / half;
      const body = Math.abs(across) >= 1 ? 0 : (1 - across * across) ** 2;
      const rays = 0.62 + 0.22 * Math.sin(7.3 * across + 1) + 0.16 * Math.sin(17 * across);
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
  const points = Array.from({ length: 34 }, () => ({ x: random() * 192, y: random() * 192 }));
  const data = pen.createImageData(image.width, image.height);
  for (let y = 0; y < image.height; y++) {
    for (let x = 0; x < image.width; x++) {
      let first = Number.POSITIVE_INFINITY;
      let second = Number.POSITIVE_INFINITY;
      for (const p of points) {
        const d = Math.hypot(p.x - x, p.y - 2 * y);
        if (d < first) {
          second = first;
          first = d;
        } else if (d < second) second = d;
      }
      const line = Math.max(0, 1 - (second - first) / 9) ** 2;
      const rim = Math.max(0, 1 - Math.hypot((x - 96) / 96, (y - 48) / 48));
      data.data.set([206, 250, 236, (0.25 + 0.75 * line) * rim ** 0.8 * 255], (y * image.width + x) * 4);
    }
  }
  pen.putImageData(data, 0, 0);
  return image;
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
      pen.lineTo(x, height * (base + hill));
    }
    pen.lineTo(width, height);
    for (let clump = 0; clump < 6; clump++) {
      const x = random() * width;
      for (let i = 0; i < 6; i++) {
        const foot = x + between(random, -7, 7);
        const tip = foot + between(random, -6, 6);
        const top = height * between(random, 0.12, 0.6);
        pen.moveTo(foot - 1.6, height);
        pen.quadraticCurveTo(foot - 1.6, 0.6 * height, tip, top);
        pen.quadraticCurveTo(foot + 2, 0.6 * height, foot + 1.6, height);
      }
    }
    pen.fill();
  }
  return image;
}
