import { newPicture, PAD, type Picture } from '../../brush.ts';
import { mix, type Rgb } from '../../colour.ts';
import { lerp, type Random } from '../../noise.ts';
import { drawGlow } from '../glow.ts';
import type { Tank, Water } from './tank.ts';

type Ramp = readonly [Rgb, Rgb, Rgb, Rgb, Rgb];

const RED: Ramp = [
  [54, 30, 38],
  [88, 40, 48],
  [122, 54, 58],
  [152, 76, 72],
  [190, 118, 98],
];
const GREENS: readonly [Ramp, Ramp, Ramp] = [
  [
    [18, 52, 40],
    [32, 84, 52],
    [58, 118, 62],
    [96, 152, 78],
    [148, 190, 104],
  ],
  [
    [16, 56, 56],
    [28, 88, 82],
    [50, 122, 106],
    [86, 158, 130],
    [138, 196, 162],
  ],
  [
    [40, 54, 28],
    [68, 86, 38],
    [104, 122, 52],
    [142, 158, 74],
    [184, 196, 108],
  ],
];

export interface Plant {
  kind: 'red' | 'broad' | 'blade';
  z: number;
  /** Part of the view's width. */
  x: number;
  /** Part of the view's height. */
  height: number;
  blades: number;
  ramp: Ramp;
  phase: number;
  lean: number;
  /** Growth at which it comes up. */
  threshold: number;
  /** The ramp as seen through the water. */
  shades: string[];
  /** The middle shades, each rising out of the dark of the root; made for a plant of `fillHeight` pixels. */
  fills: CanvasGradient[];
  fillHeight: number;
  /** The picture of a red plant's stems. */
  stem?: Picture;
}

export function growPlants(random: Random): Plant[] {
  return Array.from({ length: 34 }, (): Plant => {
    const kind = random() < 0.24 ? 'red' : random() < 0.45 ? 'broad' : 'blade';
    const broad = kind === 'broad';
    return {
      kind,
      z: random(),
      x: lerp(0.03, 0.97, random()),
      height: (broad ? 0.15 : 0.26) * lerp(0.6, 1.3, random()),
      blades: broad ? 5 + Math.floor(4 * random()) : 6 + Math.floor(7 * random()),
      ramp: kind === 'red' ? RED : (GREENS[Math.floor(random() * 3)] ?? GREENS[0]),
      phase: random() * 6.28,
      lean: lerp(-0.25, 0.25, random()),
      threshold: 0.88 * random() ** 1.5,
      shades: [],
      fills: [],
      fillHeight: 0,
    };
  }).sort((a, b) => a.z - b.z);
}

export function tintPlants(plants: readonly Plant[], water: Water): void {
  for (const plant of plants) {
    // The far ones stand behind a veil of water.
    const veil = plant.z <= 0.3 ? 0.42 : 0;
    plant.shades = plant.ramp.map((shade) => water.depthColour(mix(shade, water.middle, veil), plant.z));
    plant.fillHeight = 0;
  }
}

/** Height of the thick of a grown plant, where fish hide. */
export function middleOf(plant: Plant, tank: Tank): number {
  return tank.bedAt(plant.x * tank.width) + tank.slope(plant.z) - 0.45 * plant.height * tank.height;
}

export function drawPlant(
  surface: CanvasRenderingContext2D,
  plant: Plant,
  tank: Tank,
  growth: number,
  gust: number,
  time: number,
  shadow: HTMLCanvasElement,
): void {
  const t = (growth - plant.threshold) / 0.12;
  if (t <= 0) return;
  const x = plant.x * tank.width;
  const root = tank.bedAt(x) + 4 + tank.slope(plant.z);
  const full = plant.height * tank.height * (t >= 1 ? 1 : 0.12 + 0.88 * t);
  const sway = (0.05 + 0.16 * gust) * (0.6 + 0.6 * plant.z);
  const k = lerp(0.7, 1.25, plant.z);
  prepareFills(surface, plant, k * plant.height * tank.height);
  drawGlow(surface, shadow, x + 3, root - 1, (16 + 0.1 * full) * k, 7 * k, 0.75);
  surface.globalAlpha = 1;
  surface.save();
  surface.translate(x, root);
  if (plant.kind === 'blade') drawRibbons(surface, plant, full * k, k, sway, time);
  else {
    for (let i = 0; i < plant.blades; i++) {
      // From both sides inward: the tall blades of the middle stand in front.
      const place = i % 2 === 0 ? i / 2 : plant.blades - (i + 1) / 2;
      if (plant.kind === 'red') drawStem(surface, plant, place, full * k, k, sway, time);
      else drawStrap(surface, plant, place, full * k, k, sway, time);
    }
  }
  surface.restore();
}

/** Where blade `index` stands among its neighbours, from -1 to 1. */
function spreadOf(plant: Plant, index: number): number {
  return 2 * (index / (plant.blades - 1) - 0.5);
}

function prepareFills(surface: CanvasRenderingContext2D, plant: Plant, height: number): void {
  if (plant.fillHeight === height) return;
  plant.fillHeight = height;
  const [root = '', , , , tip = ''] = plant.shades;
  plant.fills = plant.shades.slice(1, 4).map((shade) => {
    const fill = surface.createLinearGradient(0, 0, 0, -height);
    // The foot is lost in the sand.
    fill.addColorStop(0, 'transparent');
    fill.addColorStop(0.05, root);
    fill.addColorStop(0.4, shade);
    fill.addColorStop(1, tip);
    return fill;
  });
  if (plant.kind === 'red') plant.stem = paintStem(plant, height);
}

/** The second, third and fourth shade in turn. */
function shade(plant: Plant, index: number): CanvasGradient | string {
  return plant.fills[index % 3] ?? '';
}

/** A broad strap leaf with a bright half. */
function drawStrap(
  surface: CanvasRenderingContext2D,
  plant: Plant,
  index: number,
  tallest: number,
  k: number,
  sway: number,
  time: number,
): void {
  const spread = spreadOf(plant, index);
  const length = tallest * (0.62 + 0.38 * (1 - Math.abs(spread)));
  const w = 0.1 * length;
  surface.save();
  surface.translate(6 * spread * k, 0);
  surface.rotate(plant.lean + 0.62 * spread + sway * Math.sin(0.7 * time + plant.phase + index));
  surface.fillStyle = shade(plant, index);
  surface.beginPath();
  surface.moveTo(-0.4 * w, 0);
  surface.quadraticCurveTo(-w, -0.55 * length, 0.15 * w, -length);
  surface.quadraticCurveTo(w, -0.5 * length, 0.4 * w, 0);
  surface.fill();
  surface.fillStyle = plant.shades[4] ?? '';
  surface.globalAlpha = 0.28;
  surface.beginPath();
  surface.moveTo(-0.3 * w, 0);
  surface.quadraticCurveTo(-w, -0.55 * length, 0.15 * w, -length);
  surface.quadraticCurveTo(-0.1 * w, -0.5 * length, 0, 0);
  surface.fill();
  surface.globalAlpha = 1;
  surface.restore();
}

/** Ribbons that run out to a point, all of one shade in one stroke of the brush. */
function drawRibbons(
  surface: CanvasRenderingContext2D,
  plant: Plant,
  tallest: number,
  k: number,
  sway: number,
  time: number,
): void {
  const w = (2.2 + 1.6 * plant.z) * 0.8;
  for (let first = 0; first < 3; first++) {
    surface.fillStyle = shade(plant, first);
    surface.beginPath();
    for (let i = first; i < plant.blades; i += 3) {
      const spread = spreadOf(plant, i);
      const length = tallest * (0.55 + 0.45 * (1 - 0.8 * Math.abs(spread)));
      const bow = sway * length * Math.sin(0.9 * time + plant.phase + 0.7 * i);
      const foot = 6 * spread * k;
      const middle = 10 * spread * k + 0.4 * bow;
      const tip = 14 * spread * k + 0.5 * plant.lean * length + bow;
      surface.moveTo(foot - 0.6 * w, 0);
      surface.quadraticCurveTo(middle - 1.3 * w, -0.55 * length, tip, -length);
      surface.quadraticCurveTo(middle + 1.3 * w, -0.55 * length, foot + 0.6 * w, 0);
    }
    surface.fill();
  }
}

/** A leafy stem from its picture, leaning with the water; every second one is turned round. */
function drawStem(
  surface: CanvasRenderingContext2D,
  plant: Plant,
  index: number,
  tallest: number,
  k: number,
  sway: number,
  time: number,
): void {
  if (!plant.stem) return;
  const spread = spreadOf(plant, index);
  const length = tallest * (0.55 + 0.45 * (1 - 0.8 * Math.abs(spread)));
  const bow = sway * length * Math.sin(0.9 * time + plant.phase + 0.7 * index);
  const foot = 2.5 * spread * k;
  const { image, width, height } = plant.stem;
  const part = length / plant.fillHeight;
  const tip = 14 * spread * k * part + 0.5 * plant.lean * length + bow;
  surface.save();
  surface.transform((index % 2 === 0 ? 1 : -1) * (0.4 + 0.6 * part), 0, (foot - tip) / plant.fillHeight, part, foot, 0);
  surface.drawImage(image, -width / 2, PAD - height, width, height);
  surface.restore();
}

/** One stem with leaves in pairs, the youngest at the top. */
function paintStem(plant: Plant, length: number): Picture {
  const size = 0.62 + 0.4 * plant.z;
  const picture = newPicture(26 * size + 4, length + 2 * PAD);
  const { pen, width, height } = picture;
  const [root = '', dark = '', middle = '', light = '', tip = ''] = plant.shades;
  pen.translate(width / 2, height - PAD);
  const rise = pen.createLinearGradient(0, 0, 0, -length);
  for (const [at, colour] of [root, dark, middle, light].entries()) rise.addColorStop(at / 3, colour);
  pen.strokeStyle = rise;
  pen.lineWidth = 1.8 * size;
  pen.beginPath();
  pen.moveTo(0, 0);
  pen.lineTo(0, -length);
  pen.stroke();
  const pairs = Math.max(3, Math.round(length / 8));
  for (let p = 1; p <= pairs; p++) {
    const t = p / pairs;
    const y = -length * t;
    const leaf = (2.5 + 9 * Math.sin(Math.PI * (0.08 + 0.82 * t))) * size;
    const lift = 0.45 + 0.4 * t + 0.14 * Math.sin(5 * p);
    for (const side of [-1, 1]) {
      const [tipX, tipY] = [side * leaf, y - leaf * lift];
      pen.fillStyle = rise;
      pen.beginPath();
      pen.moveTo(0, y);
      pen.quadraticCurveTo(side * leaf * 0.3, y - leaf * (lift + 0.32), tipX, tipY);
      pen.quadraticCurveTo(side * leaf * 0.8, y + leaf * 0.14, 0, y);
      pen.fill();
      // The light falls on the upper half of a leaf.
      pen.fillStyle = tip;
      pen.globalAlpha = 0.1 + 0.3 * t;
      pen.beginPath();
      pen.moveTo(0, y);
      pen.quadraticCurveTo(side * leaf * 0.3, y - leaf * (lift + 0.32), tipX, tipY);
      pen.quadraticCurveTo(side * leaf * 0.5, y - leaf * 0.35, 0, y);
      pen.fill();
      pen.globalAlpha = 1;
    }
  }
  return picture;
}
