import { mix, type Rgb } from '../../colour.ts';
import { lerp, type Random } from '../../noise.ts';
import type { SceneFrame } from '../../scene.ts';
import { type PlantPicture, pressPlant } from './plant-pictures.ts';
import type { Tank, Water } from './tank.ts';

type Ramp = readonly [Rgb, Rgb, Rgb, Rgb, Rgb];

const RED: Ramp = [
  [46, 44, 38],
  [92, 56, 46],
  [140, 60, 62],
  [178, 84, 80],
  [220, 138, 118],
];
const GREENS: readonly [Ramp, Ramp, Ramp] = [
  [
    [18, 52, 40],
    [32, 84, 52],
    [58, 118, 62],
    [96, 152, 78],
    [158, 204, 112],
  ],
  [
    [16, 56, 56],
    [28, 88, 82],
    [50, 122, 106],
    [86, 158, 130],
    [146, 210, 172],
  ],
  [
    [40, 54, 28],
    [68, 86, 38],
    [104, 122, 52],
    [142, 158, 74],
    [196, 208, 116],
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
  /** Repeats every leaf when the plant is painted anew. */
  seed: number;
  picture?: PlantPicture;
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
      seed: Math.floor(random() * 1e9),
    };
  }).sort((a, b) => a.z - b.z);
}

/** Height of the thick of a grown plant, where fish hide. */
export function middleOf(plant: Plant, tank: Tank): number {
  return tank.bedAt(plant.x * tank.width) + tank.slope(plant.z) - 0.45 * plant.height * tank.height;
}

/** Drawn in the surface's own pixels, `scale` of them for one of the tank. */
export function drawPlant(
  surface: CanvasRenderingContext2D,
  plant: Plant,
  tank: Tank,
  scale: number,
  { growth, gust, time }: SceneFrame,
): void {
  const t = (growth - plant.threshold) / 0.12;
  if (t <= 0 || !plant.picture) return;
  const { image, footX, footY, pieces } = plant.picture;
  const grown = ((t >= 1 ? 1 : 0.12 + 0.88 * t) * scale) / plant.picture.scale;
  const x = plant.x * tank.width;
  const left = Math.round(x * scale - footX * grown);
  const top = Math.round((tank.bedAt(x) + 4 + tank.slope(plant.z)) * scale - footY * grown);
  const sway = (0.05 + 0.16 * gust) * (0.6 + 0.6 * plant.z) * footY;
  let below = 0;
  for (const piece of pieces) {
    const up = 1 - piece.top / footY;
    const above = sway * up ** 1.6 * Math.sin(0.9 * time + plant.phase - 1.7 * up);
    const tall = piece.bottom - piece.top;
    const shear = (below - above) / tall;
    surface.setTransform(grown, 0, shear * grown, grown, left + (above - shear * piece.top) * grown, top);
    below = above;
    if (piece.width <= 0) continue;
    // One row more lies over the piece below: a growing plant would show its joints.
    const rows = tall + (piece.bottom < image.height ? 1 : 0);
    surface.drawImage(image, piece.x, piece.top, piece.width, rows, piece.x, piece.top, piece.width, rows);
  }
}

/** Paints a plant in the present colours of the water. */
export function paintPlant(plant: Plant, tank: Tank, water: Water, scale: number): void {
  // The far ones stand behind a veil of water.
  const veil = plant.z <= 0.3 ? 0.42 : 0;
  const tint = (colour: Rgb) => mix(mix(colour, water.middle, veil), water.middle, (1 - plant.z) * 0.42);
  const size = lerp(0.7, 1.25, plant.z);
  const shades = plant.ramp.map(tint);
  plant.picture = pressPlant(plant, shades, plant.height * tank.height * size, size, scale);
}
