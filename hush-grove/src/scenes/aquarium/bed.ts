import { ellipse, newPicture, PAD, type Pen, roundedOutline, speckle } from '../../brush.ts';
import { css, mix, type Rgb } from '../../colour.ts';
import { between, clamp, lerp, mulberry32, pick, type Random } from '../../noise.ts';
import type { Tank, Water } from './tank.ts';

const SAND: readonly [Rgb, Rgb, Rgb, Rgb] = [
  [186, 178, 146],
  [142, 136, 114],
  [86, 88, 82],
  [36, 46, 52],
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

  draw(surface: CanvasRenderingContext2D, tank: Tank, dpr: number): void {
    const size = `${Math.round(tank.width)}×${Math.round(tank.height)}×${tank.zoom * dpr}`;
    if (!this.#image || this.#bakedFor !== size) {
      this.#image = bake(tank, tank.zoom * dpr);
      this.#bakedFor = size;
    }
    const top = tank.sand - ABOVE;
    surface.drawImage(this.#image, 0, top, Math.ceil(tank.width), Math.ceil(tank.height - top));
  }
}

function bake(tank: Tank, density: number): HTMLCanvasElement {
  const random = mulberry32(4242);
  const { width, height, sand } = tank;
  const { image, pen } = newPicture(Math.max(1, width), Math.max(1, height - sand + ABOVE), density);
  pen.translate(0, ABOVE - sand);

  pen.beginPath();
  pen.moveTo(0, height);
  pen.lineTo(0, tank.bedAt(0));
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
  pen.clip();

  paintRipples(pen, random, tank);
  for (let i = 0; i < 9000; i++) {
    const s = between(random, 1, 3.2);
    const alpha = between(random, 0.05, 0.17);
    pen.fillStyle = random() < 0.5 ? `rgba(44,40,36,${alpha})` : `rgba(236,226,194,${alpha})`;
    const y = lerp(sand - 12, height, random());
    pen.fillRect(random() * width, y, s, 0.7 * s);
  }
  for (let i = 0; i < 70; i++) {
    const near = random();
    const y = lerp(sand + 6, height, near);
    paintPebble(pen, random, random() * width, y, between(random, 3, 12) * lerp(0.45, 1.1, near));
  }
  return image;
}

/** Low ridges that the current has drawn, narrow far off and broad in front. */
function paintRipples(pen: Pen, random: Random, tank: Tank): void {
  const deep = tank.height - tank.sand;
  for (let row = 0; row < 11; row++) {
    const near = (row + 0.5) / 11;
    const y = tank.sand + 4 + deep * near ** 1.5;
    for (let x = -40; x < tank.width; ) {
      const length = between(random, 60, 190);
      const at = y + 10 * Math.sin(0.004 * x + 1.2) + between(random, -4, 4);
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
      x += length * between(random, 0.8, 1.5);
    }
  }
}

function paintPebble(pen: Pen, random: Random, x: number, y: number, r: number): void {
  const turn = between(random, -0.5, 0.5);
  const colour = pick(random, PEBBLES);
  ellipse(pen, x + 0.22 * r, y + 0.3 * r, 1.12 * r, 0.62 * r, 'rgba(20,26,30,0.32)', turn);
  ellipse(pen, x, y, r, 0.66 * r, css(mix(colour, [30, 38, 44], 0.34)), turn);
  ellipse(pen, x - 0.06 * r, y - 0.08 * r, 0.9 * r, 0.54 * r, css(colour), turn);
  ellipse(pen, x - 0.28 * r, y - 0.24 * r, 0.5 * r, 0.3 * r, css([226, 222, 200], 0.3), turn);
}

const GREYS: readonly Rgb[] = [
  [124, 128, 126],
  [104, 114, 120],
  [136, 128, 114],
];
const DARK_GREY: Rgb = [38, 48, 56];
const ALGAE: Rgb = [92, 128, 78];

export interface Rock {
  /** Part of the view's width. */
  x: number;
  r: number;
  z: number;
  colour: Rgb;
  corners: { x: number; y: number }[];
  seed: number;
  picture?: { image: HTMLCanvasElement; width: number; height: number };
}

export function placeRocks(random: Random): Rock[] {
  return Array.from({ length: 7 }, (): Rock => {
    const count = 6 + Math.floor(4 * random());
    return {
      x: lerp(0.05, 0.95, random()),
      r: lerp(16, 62, random()),
      z: random(),
      colour: pick(random, GREYS),
      corners: Array.from({ length: count }, (_, k) => {
        const angle = (k / count) * Math.PI * 2;
        return { x: Math.cos(angle) * lerp(0.7, 1.2, random()), y: Math.sin(angle) * lerp(0.5, 0.9, random()) };
      }),
      seed: Math.floor(random() * 1e6),
    };
  }).sort((a, b) => a.z - b.z);
}

/** Paints every rock anew in the water's present colour. */
export function tintRocks(rocks: readonly Rock[], water: Water): void {
  for (const rock of rocks) rock.picture = paintRock(rock, water);
}

function paintRock(rock: Rock, water: Water): Rock['picture'] {
  const r = rock.r * lerp(0.7, 1.3, rock.z);
  const random = mulberry32(rock.seed);
  const { image, width, height, pen } = newPicture(2.5 * r + 2 * PAD, 1.5 * r + 2 * PAD);
  const tone = (colour: Rgb, alpha = 1) => css(mix(colour, water.middle, (0.4 - 0.4 * rock.z) * 0.42), alpha);
  pen.translate(width / 2, height / 2);
  const outline = rock.corners.map((c) => ({ x: c.x * r, y: c.y * r * 0.6 }));
  const stone = new Path2D();
  roundedOutline(stone, outline, 0.47);
  const shade = pen.createLinearGradient(-0.7 * r, -0.5 * r, 0.6 * r, 0.5 * r);
  shade.addColorStop(0, tone(mix(rock.colour, [214, 226, 216], 0.3)));
  shade.addColorStop(0.4, tone(rock.colour));
  shade.addColorStop(1, tone(DARK_GREY));
  pen.fillStyle = shade;
  pen.fill(stone);
  pen.save();
  pen.clip(stone);
  const top = new Path2D();
  roundedOutline(
    top,
    outline.map((p) => ({ x: p.x * 0.8 - 0.08 * r, y: p.y * 0.55 - 0.2 * r })),
    0.45,
  );
  pen.fillStyle = tone(mix(rock.colour, [226, 236, 222], 0.35), 0.5);
  pen.fill(top);
  for (let i = 0; i < 26; i++) {
    const x = between(random, -0.9, 0.7) * r;
    const y = between(random, -0.62, -0.1) * r;
    ellipse(pen, x, y, between(random, 0.05, 0.16) * r, 0.06 * r, tone(ALGAE, 0.34));
  }
  pen.restore();
  speckle(pen, random, Math.round(0.8 * r), 0, 0, r, 0.55 * r, [DARK_GREY, rock.colour]);
  // Its foot is buried: the sand laps over the lowest part.
  pen.globalCompositeOperation = 'destination-out';
  const buried = pen.createLinearGradient(0, 0.1 * r, 0, 0.27 * r);
  buried.addColorStop(0, 'rgba(0,0,0,0)');
  buried.addColorStop(1, 'rgba(0,0,0,1)');
  pen.fillStyle = buried;
  pen.fillRect(-width, 0.08 * r, 2 * width, height);
  return { image, width, height };
}

export function drawRocks(
  surface: CanvasRenderingContext2D,
  rocks: readonly Rock[],
  tank: Tank,
  shadow: CanvasImageSource,
): void {
  for (const rock of rocks) {
    if (!rock.picture) continue;
    const { image, width, height } = rock.picture;
    const x = rock.x * tank.width;
    const y = tank.bedAt(x) + 6 + tank.slope(rock.z);
    const r = rock.r * lerp(0.7, 1.3, rock.z);
    surface.globalAlpha = clamp(0.5 + 0.3 * rock.z, 0, 1);
    surface.drawImage(shadow, x - 1.15 * r, y - 0.02 * r, 2.7 * r, 0.62 * r);
    surface.globalAlpha = 1;
    surface.drawImage(image, x - width / 2, y - height / 2, width, height);
  }
}
