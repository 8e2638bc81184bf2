import { newPicture, PAD, type Pen, speckle } from '../brush.ts';
import { css, mix, type Rgb } from '../colour.ts';
import { between, clamp, pick, type Random } from '../noise.ts';
import type { Painting } from '../sprites.ts';
import { footGrass, layeredCrown, modelVolume, punchHoles, trunk } from './foliage.ts';
import {
  AUTUMN,
  BARKS,
  BIRCH_BARK,
  BIRCH_MARK,
  CONIFERS,
  DEAD_BARK,
  type Foliage,
  GRASS,
  GREENS,
  GREY_GREEN,
  OLIVE,
} from './palette.ts';

export function paintPine(random: Random, _seed: number, size: number): Painting {
  const h = between(random, 110, 180) * size;
  const s = h * between(random, 0.26, 0.33);
  const { image, width, height, pen } = newPicture(2 * s + 2 * PAD, h + 2 * PAD);
  const x = width / 2;
  const y = height - PAD;
  const ramp = pick(random, CONIFERS);
  const bend = between(random, -3, 3);
  trunk(pen, x, y, 0.5 * h, 3 + 0.016 * h, pick(random, BARKS), bend);
  footGrass(pen, random, x, y, 8 + 0.02 * h, GRASS);

  const layers = 6 + Math.floor(random() * 3);
  for (let i = 0; i < layers; i++) {
    const t = i / (layers - 1);
    const half = s * (1 - t) ** 0.72 * between(random, 0.92, 1.08) + 4;
    const tall = half * between(random, 1.05, 1.35);
    const cx = x + bend * t;
    const base = y - 0.24 * h - 0.62 * h * t;
    const shades = layerShades(ramp, t);
    // The layer's own shadow falls on the branches below it.
    pen.save();
    pen.globalCompositeOperation = 'source-atop';
    boughs(pen, random, cx + 0.1 * half, base + 0.2 * half + 3, half * 0.98, tall, css(ramp.deep, 0.62));
    pen.restore();
    boughs(pen, random, cx, base, half, tall, css(shades.base));
    boughs(pen, random, cx - 0.16 * half, base - 0.1 * tall, half * 0.66, tall * 0.66, css(shades.lit));
    boughs(pen, random, cx - 0.26 * half, base - 0.16 * tall, half * 0.3, tall * 0.3, css(ramp.tip, 0.5));
    needles(pen, random, cx, base, half, tall, shades.base, shades.lit, ramp.tip);
  }
  speckle(pen, random, 40, x, y - 0.6 * h, 0.7 * s, 0.28 * h, [ramp.deep, ramp.tip]);
  modelVolume(pen, x, y - 0.5 * h, 0.55 * h, 0.8);
  return { image, width, height, ax: x, ay: y, r: s, sway: 0.07 };
}

function layerShades(ramp: Foliage, t: number): { base: Rgb; lit: Rgb } {
  if (t >= 2 / 2.2) return { base: ramp.light, lit: ramp.tip };
  if (t >= 1 / 2.2) return { base: ramp.mid, lit: ramp.sunlit };
  return { base: ramp.dark, lit: ramp.light };
}

/** One layer of a conifer: a triangle whose lower edge hangs down in tips. */
function boughs(pen: Pen, random: Random, x: number, base: number, half: number, tall: number, colour: string): void {
  const tips = Math.max(3, Math.round(half / 7));
  const edge = (position: number) => base - 0.12 * Math.abs(position) * half;
  pen.fillStyle = colour;
  pen.beginPath();
  pen.moveTo(x - half, edge(-1));
  for (let step = 1; step <= 2 * tips; step++) {
    const position = step / tips - 1;
    const drop = step % 2 === 1 ? between(random, 5, 8) : 0;
    const px = x + position * half;
    pen.quadraticCurveTo(px - half / tips / 3, edge(position) + drop * 0.3, px, edge(position) + drop);
  }
  pen.quadraticCurveTo(x + 0.42 * half, base - 0.42 * tall, x, base - tall);
  pen.quadraticCurveTo(x - 0.42 * half, base - 0.42 * tall, x - half, edge(-1));
  pen.fill();
}

/** Fine strokes fanning out from the stem; they turn a flat layer into twigs. */
function needles(
  pen: Pen,
  random: Random,
  x: number,
  base: number,
  half: number,
  tall: number,
  dark: Rgb,
  light: Rgb,
  tip: Rgb,
): void {
  const count = Math.round(half * 1.5);
  for (let i = 0; i < count; i++) {
    const side = between(random, -1, 1);
    const up = random() ** 1.4 * 0.75;
    const reach = (1 - up) * half * side;
    const px = x + reach * 0.96;
    const py = base - up * tall - 0.12 * Math.abs(side) * half + 3;
    const length = between(random, 4, 8.5);
    const facing = (0.35 - side) / 1.35;
    const lit = facing > 0 ? mix(light, tip, facing * random() * 0.8) : dark;
    pen.strokeStyle = css(lit, facing > 0 ? between(random, 0.35, 0.85) : between(random, 0.3, 0.7));
    pen.lineWidth = between(random, 0.9, 1.7);
    pen.beginPath();
    pen.moveTo(px - side * length * 0.5, py - length * 0.55);
    pen.quadraticCurveTo(px, py - length * 0.35, px + side * length * 0.35, py + length * 0.3);
    pen.stroke();
  }
}

export function paintBroadleaf(random: Random, seed: number, size: number): Painting {
  const h = between(random, 100, 166) * size;
  const c = h * between(random, 0.34, 0.44);
  const { image, width, height, pen } = newPicture(2.6 * c + 2 * PAD, h + 0.7 * c + 2 * PAD);
  const x = width / 2;
  const y = height - PAD;
  const ramp = random() < 0.14 ? AUTUMN : pick(random, GREENS);
  const bark = pick(random, BARKS);
  const bend = between(random, -6, 6);
  trunk(pen, x, y, 0.58 * h, 4 + 0.026 * h, bark, bend);
  footGrass(pen, random, x, y, 11 + 0.03 * h, GRASS);
  pen.strokeStyle = css(bark.dark);
  for (const [aside, line] of [
    [-0.52, 2.8],
    [0, 4],
    [0.52, 2.8],
  ] as const) {
    pen.lineWidth = line;
    pen.beginPath();
    pen.moveTo(x + 0.8 * bend, y - 0.46 * h);
    pen.quadraticCurveTo(x + bend + 0.3 * aside * c, y - 0.64 * h, x + bend + aside * c, y - 0.74 * h);
    pen.stroke();
  }

  const cx = x + 0.4 * bend;
  const cy = y - 0.78 * h;
  const blobs = 8 + Math.floor(random() * 4);
  const passes = [
    { colour: ramp.deep, right: 5, down: 6, scale: 1 },
    { colour: ramp.dark, right: 2, down: 2, scale: 0.94 },
    { colour: ramp.mid, right: -2, down: -3, scale: 0.84 },
    { colour: ramp.light, right: -7, down: -8, scale: 0.64 },
    { colour: ramp.sunlit, right: -12, down: -13, scale: 0.42 },
    { colour: ramp.tip, right: -16, down: -17, scale: 0.24 },
  ];
  layeredCrown(pen, seed + 77, cx, cy, c, passes, blobs + 1, 3 + 0.012 * h, (layout, k, scale) => {
    const angle = (k / blobs) * Math.PI * 2 + layout() * 0.6;
    // The last one closes the middle of the crown.
    const distance = between(layout, 0.2, 0.88) * c * (k < blobs ? 1 : 0.1);
    const rx = c * between(layout, 0.3, 0.48) * (0.28 + 0.87 * scale);
    const room = width / 2 - 1.1 * rx - 10;
    return {
      x: clamp(1.12 * Math.cos(angle) * distance, -room, room),
      y: 0.78 * Math.sin(angle) * distance,
      rx,
      ry: 0.86 * rx,
      turn: layout() * 0.6,
    };
  });
  punchHoles(pen, random, 5, cx, cy, 0.95 * c, 0.7 * c);
  speckle(pen, random, 70, cx, cy, c, 0.7 * c, [ramp.deep, ramp.tip, ramp.sunlit]);
  modelVolume(pen, cx, cy, 1.15 * c);
  return { image, width, height, ax: x, ay: y, r: c, sway: 0.13 };
}

export function paintBirch(random: Random, seed: number, size: number): Painting {
  const h = between(random, 105, 165) * size;
  const c = 0.3 * h;
  const { image, width, height, pen } = newPicture(2.4 * c + 2 * PAD, h + 0.9 * c + 2 * PAD);
  const x = width / 2;
  const y = height - PAD;
  const ramp = pick(random, [OLIVE, GREY_GREEN, AUTUMN]);
  const bend = between(random, -7, 7);
  const t = 3 + 0.012 * h;
  trunk(pen, x, y, 0.74 * h, t, BIRCH_BARK, bend);
  for (let i = 0; i < 11; i++) {
    const f = random();
    const w = t * (1 - f / 2);
    const left = x + bend * f * f - w * between(random, 0.2, 0.7);
    pen.fillStyle = css(BIRCH_MARK, between(random, 0.45, 0.85));
    pen.beginPath();
    pen.ellipse(left + w * 0.4, y - f * 0.74 * h, w * between(random, 0.25, 0.6), between(random, 0.7, 1.6), 0, 0, 7);
    pen.fill();
  }
  footGrass(pen, random, x, y, 9 + 0.02 * h, GRASS);

  const cx = x + 0.7 * bend;
  const cy = y - 0.82 * h;
  const passes = [
    { colour: ramp.deep, right: 4, down: 4, scale: 1 },
    { colour: ramp.dark, right: 1, down: 1, scale: 0.9 },
    { colour: ramp.mid, right: -3, down: -3, scale: 0.78 },
    { colour: ramp.sunlit, right: -8, down: -8, scale: 0.5 },
    { colour: ramp.tip, right: -12, down: -12, scale: 0.3 },
  ];
  layeredCrown(pen, seed + 31, cx, cy, c, passes, 12, 2.8 + 0.008 * h, (layout, k, scale) => {
    const angle = layout() * Math.PI * 2;
    // Two of them hold the loose crown together.
    const distance = (k < 10 ? 0.8 : 0.25) * Math.sqrt(layout()) * c;
    const grown = 0.35 + 0.85 * scale;
    return {
      x: 1.05 * Math.cos(angle) * distance,
      y: 0.95 * Math.sin(angle) * distance,
      rx: c * between(layout, 0.24, 0.4) * grown,
      ry: c * between(layout, 0.2, 0.32) * grown,
      turn: layout(),
    };
  });
  punchHoles(pen, random, 6, cx, cy, 0.9 * c, 0.9 * c);
  modelVolume(pen, cx, cy, 1.2 * c, 0.85);
  return { image, width, height, ax: x, ay: y, r: c, sway: 0.18 };
}

export function paintDeadTree(random: Random): Painting {
  const h = between(random, 80, 135);
  const { image, width, height, pen } = newPicture(148, h + 2 * PAD);
  const x = width / 2;
  const y = height - PAD;
  const bend = between(random, -5, 5);
  trunk(pen, x, y, h, 4.5, DEAD_BARK, bend);
  footGrass(pen, random, x, y, 11, GRASS);
  const first = random() < 0.5 ? 0 : 1;
  for (let i = 0; i < 5; i++) {
    const f = between(random, 0.4, 0.9);
    const side = (i + first) % 2 === 0 ? -1 : 1;
    const reach = between(random, 20, 36) * side;
    const from = { x: x + bend * f * f, y: y - f * h };
    const to = { x: from.x + reach, y: Math.max(from.y - 0.19 * h, PAD - 8) };
    for (const [colour, line, shift] of [
      [DEAD_BARK.dark, 3.6 - 2 * f, 0],
      [DEAD_BARK.light, 0.9, -0.9],
    ] as const) {
      pen.strokeStyle = css(colour, shift ? 0.6 : 1);
      pen.lineWidth = line;
      pen.beginPath();
      pen.moveTo(from.x, from.y + shift);
      pen.quadraticCurveTo(from.x + 16 * side, from.y - 2 + shift, to.x, to.y + shift);
      pen.moveTo(from.x + reach * 0.6, from.y - 0.07 * h + shift);
      pen.quadraticCurveTo(from.x + reach * 0.8, from.y - 0.06 * h, to.x + 5 * side, to.y + 0.12 * h + shift);
      pen.stroke();
    }
  }
  return { image, width, height, ax: x, ay: y, r: 12, sway: 0.04 };
}
