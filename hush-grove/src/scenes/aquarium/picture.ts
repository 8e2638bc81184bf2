import type { SceneFrame } from '../../scene.ts';
import { Backdrop } from './backdrop.ts';
import type { Bubbles, Motes } from './drift.ts';
import { FishPictures } from './fish-pictures.ts';
import { drawTuft, paintTuft, type Tuft } from './lawn.ts';
import { WaterLight } from './light.ts';
import { drawPlant, type Plant, paintPlant } from './plants.ts';
import { drawRock, paintRock, type Rock } from './rocks.ts';
import type { Shoal } from './shoal.ts';
import type { Tank, Water } from './tank.ts';

export interface Contents {
  tank: Tank;
  water: Water;
  plants: readonly Plant[];
  rocks: readonly Rock[];
  lawn: readonly Tuft[];
  shoal: Shoal;
  bubbles: Bubbles;
  motes: Motes;
}

/** Plants, rocks and the lawn between them. */
interface Standing {
  z: number;
  /** Growth at which it comes up. */
  threshold: number;
  paint(scale: number): void;
  draw(surface: CanvasRenderingContext2D, frame: SceneFrame, scale: number): void;
}

/** What lies nearer than this may hide some of the fish. */
const AMONG_FISH = 0.62;

/** Time in a frame for painting pictures anew. */
const PAINTING_MS = 4;

/** How the tank is drawn, from far to near. */
export class TankPicture {
  readonly #contents: Contents;
  readonly #backdrop = new Backdrop();
  readonly #light = new WaterLight();
  readonly #fish: FishPictures;
  readonly #standing: readonly Standing[];
  /** What has yet to be painted in the water's present colour. */
  #stale = new Set<Standing>();
  #scale = 0;
  #waterStep = -1;

  constructor(contents: Contents) {
    const { tank, water, plants, rocks, lawn } = contents;
    this.#contents = contents;
    this.#fish = new FishPictures(water);
    this.#standing = [
      ...plants.map(
        (plant): Standing => ({
          z: plant.z,
          threshold: plant.threshold,
          paint: (scale) => paintPlant(plant, tank, water, scale),
          draw: (surface, frame, scale) => drawPlant(surface, plant, tank, scale, frame),
        }),
      ),
      ...rocks.map(
        (rock): Standing => ({
          z: rock.z,
          threshold: -1,
          paint: (scale) => paintRock(rock, water, scale),
          draw: (surface, _frame, scale) => drawRock(surface, rock, tank, scale),
        }),
      ),
      ...lawn.map(
        (tuft): Standing => ({
          z: tuft.z,
          threshold: tuft.threshold,
          paint: (scale) => paintTuft(tuft, water, scale),
          draw: (surface, frame, scale) => drawTuft(surface, tuft, tank, scale, frame.growth),
        }),
      ),
    ].sort((a, b) => a.z - b.z);
  }

  render(surface: CanvasRenderingContext2D, frame: SceneFrame): void {
    const { tank, water, bubbles, motes } = this.#contents;
    const { time } = frame;
    const scale = frame.dpr * tank.zoom;
    this.#refresh(scale, frame.growth);
    this.#backdrop.draw(surface, tank, water, scale);
    this.#light.drawShafts(surface, tank, water, scale, time);
    this.#light.drawCaustics(surface, tank, water, scale, time);
    this.#drawLayer(surface, frame, -1, AMONG_FISH);
    this.#drawLayer(surface, frame, AMONG_FISH, 1);
    bubbles.draw(surface);
    surface.globalCompositeOperation = 'lighter';
    motes.draw(surface, tank, time);
    this.#light.drawGlint(surface, tank, scale, time);
    surface.globalCompositeOperation = 'source-over';
  }

  /** A new size or colour of the water spreads from one thing to the next, so that no frame waits for all. */
  #refresh(scale: number, growth: number): void {
    const { step } = this.#contents.water;
    if (scale !== this.#scale || step !== this.#waterStep) this.#stale = new Set(this.#standing);
    this.#scale = scale;
    this.#waterStep = step;
    this.#fish.prepare(scale);
    const until = performance.now() + PAINTING_MS;
    for (const thing of this.#stale) {
      if (thing.threshold >= growth) continue;
      thing.paint(scale);
      this.#stale.delete(thing);
      if (performance.now() > until) return;
    }
  }

  /** All that stands within a range of depths, and the fish before it. */
  #drawLayer(surface: CanvasRenderingContext2D, frame: SceneFrame, beyond: number, upTo: number): void {
    const { shoal, tank } = this.#contents;
    const scale = this.#scale;
    for (const thing of this.#standing) if (thing.z > beyond && thing.z <= upTo) thing.draw(surface, frame, scale);
    surface.setTransform(scale, 0, 0, scale, 0, 0);
    for (const fish of shoal.fish) {
      if (fish.z <= beyond || fish.z > upTo || fish.x <= -80 || fish.x >= tank.width + 80) continue;
      this.#fish.draw(surface, fish, frame.gust);
    }
    surface.globalAlpha = 1;
  }
}
