import { ellipse, type Pen } from '../brush.ts';
import { css, type Rgb } from '../colour.ts';
import { between, clamp, lerp, mulberry32, type Random } from '../noise.ts';
import type { Bark } from './palette.ts';

/** A trunk standing on (x, y), lit from the left, its top shifted sideways by `bend`. */
export function trunk(pen: Pen, x: number, y: number, h: number, w: number, bark: Bark, bend: number): void {
  const flare = pen.createRadialGradient(0, 0, 0, 0, 0, 1);
  flare.addColorStop(0, css(bark.dark));
  flare.addColorStop(0.55, css(bark.dark, 0.75));
  flare.addColorStop(1, css(bark.dark, 0));
  pen.save();
  pen.translate(x, y);
  pen.scale(2.3 * w, 0.95 * w);
  pen.fillStyle = flare;
  pen.beginPath();
  pen.arc(0, 0, 1, 0, Math.PI * 2);
  pen.fill();
  pen.restore();

  const shade = pen.createLinearGradient(x - w, 0, x + w, 0);
  shade.addColorStop(0, css(bark.light));
  shade.addColorStop(0.42, css(bark.mid));
  shade.addColorStop(1, css(bark.dark));
  pen.fillStyle = shade;
  pen.beginPath();
  pen.moveTo(x - 1.5 * w, y + 0.22 * w);
  pen.quadraticCurveTo(x - 0.85 * w, y - 0.1 * w, x - 0.8 * w, y - 1.6 * w);
  pen.quadraticCurveTo(x - 0.45 * w + bend / 2, y - 0.55 * h, x - 0.3 * w + bend, y - h);
  pen.lineTo(x + 0.3 * w + bend, y - h);
  pen.quadraticCurveTo(x + 0.45 * w + bend / 2, y - 0.55 * h, x + 0.8 * w, y - 1.6 * w);
  pen.quadraticCurveTo(x + 0.85 * w, y - 0.1 * w, x + 1.5 * w, y + 0.26 * w);
  pen.quadraticCurveTo(x + 0.5 * w, y + 0.1 * w, x + 0.1 * w, y + 0.5 * w);
  pen.quadraticCurveTo(x - 0.4 * w, y + 0.1 * w, x - 1.5 * w, y + 0.22 * w);
  pen.fill();
}

/** Leaves faint gaps in a crown, through which the night shows. */
export function punchHoles(
  pen: Pen,
  random: Random,
  count: number,
  x: number,
  y: number,
  rx: number,
  ry: number,
): void {
  pen.save();
  pen.globalCompositeOperation = 'destination-out';
  for (let i = 0; i < count; i++) {
    const distance = between(random, 0.2, 0.75);
    const angle = random() * Math.PI * 2;
    const colour = `rgba(0,0,0,${between(random, 0.2, 0.5)})`;
    const px = x + Math.cos(angle) * distance * rx;
    const py = y + Math.sin(angle) * distance * ry;
    ellipse(pen, px, py, between(random, 2, 5.4), between(random, 1.4, 3.8), colour, random());
  }
  pen.restore();
}

/** A rounded mass of leaves: a filled ellipse whose edge breaks up into single leaves. */
function leafMass(
  pen: Pen,
  random: Random,
  x: number,
  y: number,
  rx: number,
  ry: number,
  turn: number,
  colour: Rgb,
  leaf: number,
): void {
  pen.fillStyle = css(colour);
  pen.beginPath();
  pen.ellipse(x, y, rx * 0.9, ry * 0.9, turn, 0, Math.PI * 2);
  const count = Math.round((3.6 * (rx + ry)) / (2 * leaf));
  for (let i = 0; i < count; i++) {
    const angle = (i / count) * Math.PI * 2 + random() * 0.4;
    const out = between(random, 0.74, 1.06);
    const ux = Math.cos(angle) * rx * out;
    const uy = Math.sin(angle) * ry * out;
    const px = x + ux * Math.cos(turn) - uy * Math.sin(turn);
    const py = y + ux * Math.sin(turn) + uy * Math.cos(turn);
    const r = leaf * between(random, 0.7, 1.3);
    const lean = between(random, 0.2, 1.3);
    pen.moveTo(px + r * Math.cos(lean), py + r * Math.sin(lean));
    pen.ellipse(px, py, r, 0.58 * r, lean, 0, Math.PI * 2);
  }
  pen.fill();
}

/** Single leaves on a mass, brighter toward the moon, so that no part of a crown is one flat colour. */
function strewLeaves(
  pen: Pen,
  random: Random,
  x: number,
  y: number,
  rx: number,
  ry: number,
  brighter: Rgb,
  leaf: number,
): void {
  const count = Math.round((rx * ry) / (leaf * leaf * 5));
  pen.fillStyle = css(brighter, 0.4);
  pen.beginPath();
  for (let i = 0; i < count; i++) {
    const angle = random() * Math.PI * 2;
    const out = Math.sqrt(random()) * 0.86;
    const px = x - 0.1 * rx + Math.cos(angle) * out * rx;
    const py = y - 0.1 * ry + Math.sin(angle) * out * ry;
    const r = leaf * between(random, 0.5, 1);
    const lean = between(random, 0.2, 1.3);
    pen.moveTo(px + r * Math.cos(lean), py + r * Math.sin(lean));
    pen.ellipse(px, py, r, 0.5 * r, lean, 0, Math.PI * 2);
  }
  pen.fill();
}

export interface CrownPass {
  colour: Rgb;
  right: number;
  down: number;
  scale: number;
}

export interface Blob {
  x: number;
  y: number;
  rx: number;
  ry: number;
  turn: number;
}

/**
 * Paints the same masses of leaves pass by pass, each brighter, smaller and further up and to the left: a crown lit
 * by the moon. `blob` must draw the same numbers whatever the scale, so that every pass repeats the layout. Masses
 * that face away from the moon, low and to the right within `reach`, keep less of the bright passes.
 */
export function layeredCrown(
  pen: Pen,
  seed: number,
  x: number,
  y: number,
  reach: number,
  passes: readonly CrownPass[],
  count: number,
  leaf: number,
  blob: (random: Random, index: number, scale: number) => Blob,
): void {
  const leaves = mulberry32(seed + 1);
  for (const [p, pass] of passes.entries()) {
    const layout = mulberry32(seed);
    for (let i = 0; i < count; i++) {
      const b = blob(layout, i, pass.scale);
      const facing = clamp(0.72 - (0.5 * (0.8 * b.x + 1.3 * b.y)) / reach, 0.12, 1.1);
      const part = lerp(1, facing, 1 - pass.scale);
      const [px, py] = [x + b.x + pass.right * part, y + b.y + pass.down * part];
      leafMass(pen, leaves, px, py, b.rx * part, b.ry * part, b.turn, pass.colour, leaf);
      strewLeaves(pen, leaves, px, py, b.rx * part, b.ry * part, passes[p + 1]?.colour ?? pass.colour, leaf);
    }
  }
}

/** Rounds what is painted so far: a breath of light from the upper left, night from the lower right. */
export function modelVolume(pen: Pen, x: number, y: number, r: number, strength = 1): void {
  const shade = pen.createRadialGradient(x - 0.5 * r, y - 0.6 * r, 0, x - 0.5 * r, y - 0.6 * r, 2.1 * r);
  shade.addColorStop(0, `rgba(255,250,214,${0.2 * strength})`);
  shade.addColorStop(0.4, 'rgba(120,140,130,0)');
  shade.addColorStop(1, `rgba(8,18,44,${0.62 * strength})`);
  pen.save();
  pen.globalCompositeOperation = 'source-atop';
  pen.fillStyle = shade;
  pen.fillRect(x - 3 * r, y - 3 * r, 6 * r, 6 * r);
  pen.restore();
}

/** Short grass around a foot, so that nothing stands on the ground like a chess piece. */
export function footGrass(pen: Pen, random: Random, x: number, y: number, w: number, colour: Rgb): void {
  const count = Math.round(3 + w * 0.7);
  pen.lineWidth = 1.1;
  for (let i = 0; i < count; i++) {
    const bx = x + between(random, -w, w);
    const by = y + between(random, 0.5, 2.6) - (Math.abs(bx - x) / w) * 1.6;
    const lean = between(random, -2.6, 2.6);
    pen.strokeStyle = css(colour, between(random, 0.55, 0.95));
    pen.beginPath();
    pen.moveTo(bx, by);
    pen.quadraticCurveTo(bx, by - 3, bx + lean, by - between(random, 4, 8));
    pen.stroke();
  }
}
