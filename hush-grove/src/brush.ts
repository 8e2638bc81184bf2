import { css, type Rgb } from './colour.ts';
import { between, pick, type Random } from './noise.ts';

export type Pen = CanvasRenderingContext2D;

const { devicePixelRatio = 1, screen = { height: 1080 } } = globalThis;

/**
 * Image pixels per world pixel. The forest is drawn enlarged, on large screens more so, and no picture need be sharper
 * than this screen can show.
 */
export const DENSITY = Math.min(2, Math.max(1.3, 1.3 * devicePixelRatio * (screen.height / 1080)));

/** Room left around every painting, so that no stroke is cut. */
export const PAD = 14;

export interface Picture {
  image: HTMLCanvasElement;
  /** Size in world pixels, as all measures of a painting. */
  width: number;
  height: number;
  pen: Pen;
}

export function newPicture(width: number, height: number, density = DENSITY): Picture {
  const image = document.createElement('canvas');
  const size = { width: Math.ceil(width), height: Math.ceil(height) };
  image.width = Math.ceil(size.width * density);
  image.height = Math.ceil(size.height * density);
  const pen = image.getContext('2d');
  if (!pen) throw new Error('This browser cannot paint pictures');
  pen.scale(density, density);
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  return { image, ...size, pen };
}

/**
 * Lays a picture down in the surface's own pixels, whatever its transform was. Without a graphics card this is twenty
 * times faster than scaling a picture, be it by a hair.
 */
export function stamp(surface: Pen, image: HTMLCanvasElement, x: number, y: number, size = 1): void {
  if (size === 1) surface.setTransform(1, 0, 0, 1, Math.round(x), Math.round(y));
  else surface.setTransform(size, 0, 0, size, x, y);
  surface.drawImage(image, 0, 0);
}

/** One pixel of the far view stands for so many of the picture, each way. */
export const AFAR = 8;
let afar: Pen | null = null;

/** Looks at a picture from far away and answers where it is painted, in steps of `AFAR` pixels. */
export function viewFromAfar(
  image: CanvasImageSource,
  width: number,
  height: number,
): (x: number, y: number) => boolean {
  afar ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!afar) return () => true;
  const columns = Math.ceil(width / AFAR);
  const rows = Math.ceil(height / AFAR);
  afar.canvas.width = columns;
  afar.canvas.height = rows;
  afar.drawImage(image, 0, 0, width / AFAR, height / AFAR);
  const { data } = afar.getImageData(0, 0, columns, rows);
  return (x, y) => Boolean(data[4 * (y * columns + x) + 3]);
}

export function ellipse(pen: Pen, x: number, y: number, rx: number, ry: number, colour: string, turn = 0): void {
  pen.fillStyle = colour;
  pen.beginPath();
  pen.ellipse(x, y, rx, ry, turn, 0, Math.PI * 2);
  pen.fill();
}

/** Dots spread evenly over an ellipse, only where something is painted already. */
export function speckle(
  pen: Pen,
  random: Random,
  count: number,
  x: number,
  y: number,
  rx: number,
  ry: number,
  colours: readonly Rgb[],
): void {
  pen.save();
  pen.globalCompositeOperation = 'source-atop';
  for (let i = 0; i < count; i++) {
    const distance = Math.sqrt(random());
    const angle = random() * Math.PI * 2;
    const r = between(random, 1.2, 3.8);
    const colour = css(pick(random, colours), between(random, 0.14, 0.36));
    ellipse(pen, x + Math.cos(angle) * distance * rx, y + Math.sin(angle) * distance * ry, r, 0.8 * r, colour);
  }
  pen.restore();
}

/** A closed outline through `points` with its corners worn off; `wear` is the worn part of each side. */
export function roundedOutline(path: Path2D, points: readonly { x: number; y: number }[], wear: number): void {
  points.forEach((corner, i) => {
    const before = points[(i + points.length - 1) % points.length] ?? corner;
    const after = points[(i + 1) % points.length] ?? corner;
    const inX = corner.x + (before.x - corner.x) * wear;
    const inY = corner.y + (before.y - corner.y) * wear;
    if (i === 0) path.moveTo(inX, inY);
    else path.lineTo(inX, inY);
    path.quadraticCurveTo(
      corner.x,
      corner.y,
      corner.x + (after.x - corner.x) * wear,
      corner.y + (after.y - corner.y) * wear,
    );
  });
  path.closePath();
}
