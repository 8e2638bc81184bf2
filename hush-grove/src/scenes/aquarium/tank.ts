import { css, mix, type Rgb } from '../../colour.ts';
import { lerp, smoothstep } from '../../noise.ts';

/**
 * The tank's own measures. A large window shows the same tank enlarged, not the same small fish in more water: all
 * positions are pixels of a view at most about 860 × 484 in size.
 */
export class Tank {
  width = 0;
  height = 0;
  /** Screen pixels per tank pixel. */
  zoom = 1;
  /** Heights of the water's surface and of the sand. */
  surface = 0;
  sand = 0;

  constructor(vw: number, vh: number) {
    this.fit(vw, vh);
  }

  fit(vw: number, vh: number): void {
    this.zoom = Math.max(1, Math.min(vw / 860, vh / 484));
    this.width = vw / this.zoom;
    this.height = vh / this.zoom;
    this.surface = 0.085 * this.height;
    this.sand = 0.845 * this.height;
  }

  /** Height of a depth position: 0 just under the surface, 1 on the bed. */
  heightOf(depth: number): number {
    return lerp(this.surface + 18, this.sand - 10, depth);
  }

  /** The bed's far edge, in gentle waves. */
  bedAt(x: number): number {
    return this.sand + 10 * Math.sin(0.004 * x + 1.2) + 6 * Math.sin(0.011 * x);
  }

  /** How far down the sloping bed a thing at depth `z` stands, below the far edge. */
  slope(z: number): number {
    return 0.42 * (this.height - this.sand) * z * z;
  }
}

const DEEP: Rgb = [12, 42, 52];
const MIDDLE: Rgb = [22, 70, 84];
const TOP: Rgb = [44, 112, 128];
const MURK: Rgb = [56, 78, 62];

/** The water's colours; they move in steps, so that everything tinted by them is worked out anew only now and then. */
export class Water {
  deep = DEEP;
  middle = MIDDLE;
  top = TOP;
  clarity = 0;
  step = -1;

  update(growth: number, warnGlow: number): void {
    this.clarity = smoothstep(0, 0.55, growth);
    const murk = (1 - this.clarity) * 0.34 + 0.16 * warnGlow;
    const step = Math.floor(12 * murk);
    if (step === this.step) return;
    this.step = step;
    this.deep = mix(DEEP, MURK, murk);
    this.middle = mix(MIDDLE, MURK, 0.9 * murk);
    this.top = mix(TOP, MURK, 0.7 * murk);
  }

  /** Far things (z = 0) sink into the water. */
  depthColour(colour: Rgb, z: number): string {
    return css(mix(colour, this.middle, (1 - z) * 0.42));
  }
}
