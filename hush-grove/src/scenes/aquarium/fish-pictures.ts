import { newPicture, type Pen } from '../../brush.ts';
import { paintFish } from '../../fish.ts';
import { clamp, lerp } from '../../noise.ts';
import type { Species } from './species.ts';
import type { Water } from './tank.ts';

/** Positions of the tail in one beat. */
const STROKES = 20;
/** Steps from the far glass to the near one; animals of one step share their pictures. */
const DEPTHS = 5;
/** Ways of being spotted. */
const SPOTTINGS = 3;
/** Pixels per tank pixel; sharper pictures would only fill the memory. */
const SHARPEST = 3;
/** Time in a frame for painting fish again that only changed their colour. */
const REPAINTING_MS = 3;
/** How far an animal reaches behind its middle, before it and to its sides, in lengths. */
const REACH = {
  veil: { back: 1.16, front: 0.54, side: 0.28 },
  long: { back: 1.06, front: 0.54, side: 0.24 },
  fork: { back: 0.8, front: 0.56, side: 0.13 },
  none: { back: 0.64, front: 0.88, side: 0.1 },
};

export interface Fish {
  species: Species;
  /** 0 far to 1 near. */
  z: number;
  /** Its stature among its kind, about 1. */
  size: number;
  x: number;
  y: number;
  vx: number;
  vy: number;
  /** -1 left to 1 right; passes through 0 in a turn. */
  facing: number;
  tailPhase: number;
  fade: number;
  /** Places the spots. */
  hue: number;
}

/** One look in every position of its beat, side by side; each is painted when it is first needed. */
interface Sheet {
  species: Species;
  /** Depth, hue and haste that the animals of this sheet share. */
  z: number;
  hue: number;
  haste: number;
  length: number;
  image: HTMLCanvasElement;
  pen: Pen;
  /** Size of one position in tank pixels, and where in it the animal's middle lies. */
  width: number;
  height: number;
  middle: number;
  /** The step of the water in whose colour each position is painted. */
  painted: number[];
}

/** Laying a picture into the water costs a tenth of painting a fish, and a full tank holds more than 150. */
export class FishPictures {
  readonly #water: Water;
  readonly #sheets = new Map<string, Sheet>();
  #sharpness = 0;
  #paintUntil = 0;

  constructor(water: Water) {
    this.#water = water;
  }

  /** To be called before the fish of a frame; `scale` is the surface's pixels per tank pixel. */
  prepare(scale: number): void {
    const sharpness = Math.min(scale, SHARPEST);
    if (sharpness !== this.#sharpness) this.#sheets.clear();
    this.#sharpness = sharpness;
    this.#paintUntil = performance.now() + REPAINTING_MS;
  }

  /** Animals dim while the room is loud. */
  draw(surface: CanvasRenderingContext2D, fish: Fish, gust: number): void {
    const sheet = this.#sheetOf(fish);
    const turns = fish.tailPhase / (2 * Math.PI);
    const stroke = Math.floor((turns - Math.floor(turns)) * STROKES);
    const step = sheet.painted[stroke];
    // A new colour of the water may wait: the old one is nearly the same.
    const stale = step !== this.#water.step && performance.now() < this.#paintUntil;
    if (step === undefined || stale) this.#paint(sheet, stroke);
    const { width, height, middle } = sheet;
    const size = (lengthOf(fish.species, fish.z) * fish.size) / sheet.length;
    surface.save();
    placeFish(surface, fish);
    surface.globalAlpha = fish.fade * (1 - 0.35 * gust);
    surface.drawImage(
      sheet.image,
      stroke * width * this.#sharpness,
      0,
      width * this.#sharpness,
      height * this.#sharpness,
      -middle * size,
      (-height / 2) * size,
      width * size,
      height * size,
    );
    surface.restore();
  }

  #sheetOf({ species, z, hue, vx, vy }: Fish): Sheet {
    const depth = Math.min(DEPTHS - 1, Math.floor(z * DEPTHS));
    const spotting = species.pattern === 'spot' ? Math.floor(hue * SPOTTINGS) : 0;
    const fleeing = Math.hypot(vx, vy) > 1.5 * species.speed;
    const key = `${species.key} ${depth} ${spotting} ${fleeing}`;
    let sheet = this.#sheets.get(key);
    if (!sheet) {
      const haste = Math.min(1, (species.speed / 60) * (fleeing ? 2 : 1));
      sheet = newSheet(species, (depth + 0.5) / DEPTHS, spotting / SPOTTINGS, haste, this.#sharpness);
      this.#sheets.set(key, sheet);
    }
    return sheet;
  }

  #paint(sheet: Sheet, stroke: number): void {
    const { species, z, hue, haste, length, pen, width, height } = sheet;
    const water = this.#water;
    const colours = {
      body: water.depthColour(species.bodyColour, z),
      back: water.depthColour(species.backColour, z),
      belly: water.depthColour(species.bellyColour, z),
      accent: water.depthColour(species.accentColour, z),
      edge: water.depthColour([18, 30, 38], z),
    };
    const phase = ((stroke + 0.5) / STROKES) * 2 * Math.PI;
    pen.save();
    pen.translate(stroke * width, 0);
    pen.clearRect(0, 0, width, height);
    pen.translate(sheet.middle, height / 2);
    paintFish(pen, { species, length, hue, colours }, { phase, haste }, this.#sharpness);
    pen.restore();
    sheet.painted[stroke] = water.step;
  }
}

function newSheet(species: Species, z: number, hue: number, haste: number, sharpness: number): Sheet {
  const length = lengthOf(species, z);
  const { back, front, side } = REACH[species.tail];
  const middle = Math.ceil(back * length) + 3;
  const width = middle + Math.ceil(front * length) + 1;
  const tallFins = species.key === 'angel' ? 0.96 : 0.68;
  const height =
    2 * Math.ceil(Math.max(tallFins * length * species.ratio, side * length + 0.5 * length * species.ratio + 3));
  const { image, pen } = newPicture(STROKES * width, height, sharpness);
  return { species, z, hue, haste, length, image, pen, width, height, middle, painted: [] };
}

/** Drawn length in tank pixels, before an animal's own stature. */
function lengthOf(species: Species, z: number): number {
  // In plain proportion to their kind the smallest would be specks to the last row.
  return 1.65 * species.length * Math.sqrt(species.length / 16) * lerp(0.62, 1.3, z);
}

/** Turning, an animal narrows through zero width; it points its nose up when it rises, whichever way it faces. */
export function placeFish(
  surface: CanvasRenderingContext2D,
  { x, y, vy, facing }: Pick<Fish, 'x' | 'y' | 'vy' | 'facing'>,
): void {
  surface.translate(x, y);
  surface.rotate(clamp(vy / 90, -0.5, 0.5) * facing);
  surface.scale(facing, 1);
}
