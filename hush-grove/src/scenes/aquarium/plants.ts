import type { Rgb } from '../../colour.ts';
import { lerp, type Random } from '../../noise.ts';
import type { Tank, Water } from './tank.ts';

type Ramp = readonly [Rgb, Rgb, Rgb, Rgb, Rgb];

const RED: Ramp = [
  [62, 24, 34],
  [98, 36, 46],
  [132, 52, 56],
  [164, 78, 70],
  [196, 112, 92],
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
    };
  }).sort((a, b) => a.z - b.z);
}

export function tintPlants(plants: readonly Plant[], water: Water): void {
  for (const plant of plants) plant.shades = plant.ramp.map((shade) => water.depthColour(shade, plant.z));
}

export function drawPlant(
  surface: CanvasRenderingContext2D,
  plant: Plant,
  tank: Tank,
  growth: number,
  gust: number,
  time: number,
): void {
  const t = (growth - plant.threshold) / 0.12;
  if (t <= 0) return;
  const x = plant.x * tank.width;
  const root = tank.bedAt(x) + 4 + tank.slope(plant.z);
  const full = plant.height * tank.height * (t >= 1 ? 1 : 0.12 + 0.88 * t);
  const sway = (0.05 + 0.16 * gust) * (0.6 + 0.6 * plant.z);
  const draw = plant.kind === 'broad' ? drawStrap : plant.kind === 'red' ? drawStem : drawRibbon;
  for (let i = 0; i < plant.blades; i++) {
    const spread = 2 * (i / (plant.blades - 1) - 0.5);
    draw(surface, plant, i, spread, x, root, full, sway, time);
  }
}

type BladePainter = (
  surface: CanvasRenderingContext2D,
  plant: Plant,
  index: number,
  spread: number,
  x: number,
  root: number,
  full: number,
  sway: number,
  time: number,
) => void;

/** A broad strap leaf with a bright half and a midrib. */
const drawStrap: BladePainter = (surface, plant, i, spread, x, root, full, sway, time) => {
  const k = lerp(0.7, 1.25, plant.z);
  const length = full * (0.62 + 0.38 * (1 - Math.abs(spread))) * k;
  const w = 0.1 * length;
  surface.save();
  surface.translate(x + 6 * spread * k, root);
  surface.rotate(plant.lean + 0.62 * spread + sway * Math.sin(0.7 * time + plant.phase + i));
  surface.fillStyle = shade(plant, i);
  surface.beginPath();
  surface.moveTo(-0.4 * w, 0);
  surface.quadraticCurveTo(-w, -0.55 * length, 0.15 * w, -length);
  surface.quadraticCurveTo(w, -0.5 * length, 0.4 * w, 0);
  surface.fill();
  surface.fillStyle = shade(plant, i + 1);
  surface.globalAlpha = 0.6;
  surface.beginPath();
  surface.moveTo(-0.3 * w, 0);
  surface.quadraticCurveTo(-w, -0.55 * length, 0.15 * w, -length);
  surface.quadraticCurveTo(-0.1 * w, -0.5 * length, 0, 0);
  surface.fill();
  surface.globalAlpha = 1;
  surface.restore();
};

/** A ribbon that runs out to a point, rooted at its broad end. */
const drawRibbon: BladePainter = (surface, plant, i, spread, x, root, full, sway, time) => {
  const k = lerp(0.7, 1.25, plant.z);
  const length = full * (0.55 + 0.45 * (1 - 0.8 * Math.abs(spread))) * k;
  const s = sway * length * Math.sin(0.9 * time + plant.phase + 0.7 * i);
  const w = (2.2 + 1.6 * plant.z) * 0.8;
  const foot = x + 6 * spread * k;
  const midX = x + 10 * spread * k + 0.4 * s;
  const tipX = x + 14 * spread * k + 0.5 * plant.lean * length + s;
  surface.fillStyle = shade(plant, i);
  surface.beginPath();
  surface.moveTo(foot - 0.6 * w, root);
  surface.quadraticCurveTo(midX - 1.3 * w, root - 0.55 * length, tipX, root - length);
  surface.quadraticCurveTo(midX + 1.3 * w, root - 0.55 * length, foot + 0.6 * w, root);
  surface.fill();
};

/** A stem with small leaves in pairs. */
const drawStem: BladePainter = (surface, plant, i, spread, x, root, full, sway, time) => {
  const k = lerp(0.7, 1.25, plant.z);
  const length = full * (0.55 + 0.45 * (1 - 0.8 * Math.abs(spread))) * k;
  const s = sway * length * Math.sin(0.9 * time + plant.phase + 0.7 * i);
  const foot = x + 6 * spread * k;
  const midX = x + 10 * spread * k + 0.4 * s;
  const tipX = x + 14 * spread * k + 0.5 * plant.lean * length + s;
  surface.strokeStyle = shade(plant, 0);
  surface.lineWidth = (1 + 0.8 * plant.z) * 0.9;
  surface.beginPath();
  surface.moveTo(foot, root);
  surface.quadraticCurveTo(midX, root - 0.55 * length, tipX, root - length);
  surface.stroke();
  surface.fillStyle = shade(plant, i);
  surface.beginPath();
  const pairs = Math.max(3, Math.round(length / 11));
  for (let p = 1; p <= pairs; p++) {
    const t = p / pairs;
    const px = (1 - t) * (1 - t) * foot + 2 * t * (1 - t) * midX + t * t * tipX;
    const py = root - 2 * t * (1 - t) * 0.55 * length - t * t * length;
    const leaf = (7.5 - 4 * t) * (0.7 + 0.5 * plant.z);
    for (let side = -1; side <= 1; side += 2) {
      surface.moveTo(px, py);
      surface.quadraticCurveTo(px + side * leaf * 0.5, py - leaf * 0.75, px + side * leaf, py - leaf * 0.5);
      surface.quadraticCurveTo(px + side * leaf * 0.7, py + leaf * 0.12, px, py);
    }
  }
  surface.fill();
};

/** The second, third and fourth shade in turn. */
function shade(plant: Plant, index: number): string {
  return plant.shades[1 + (index % 3)] ?? '';
}
