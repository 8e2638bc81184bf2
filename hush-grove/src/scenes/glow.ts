import { newPicture } from '../brush.ts';
import { css, type Rgb } from '../colour.ts';

export type GlowStop = readonly [at: number, colour: Rgb, alpha: number];

/** A round light painted once; scenes draw it stretched and with an alpha instead of making gradients per frame. */
export function paintGlow(stops: readonly GlowStop[], size = 128): HTMLCanvasElement {
  const { image, pen } = newPicture(size, size, 1);
  const r = size / 2;
  const fade = pen.createRadialGradient(r, r, 0, r, r, r);
  for (const [at, colour, alpha] of stops) fade.addColorStop(at, css(colour, alpha));
  pen.fillStyle = fade;
  pen.fillRect(0, 0, size, size);
  return image;
}

export function drawGlow(
  surface: CanvasRenderingContext2D,
  glow: HTMLCanvasElement,
  x: number,
  y: number,
  rx: number,
  ry: number,
  alpha: number,
): void {
  surface.globalAlpha = Math.min(alpha, 1);
  surface.drawImage(glow, x - rx, y - ry, 2 * rx, 2 * ry);
}
