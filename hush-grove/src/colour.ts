import { clamp } from './noise.ts';

export type Rgb = readonly [red: number, green: number, blue: number];

/** Moves `from` toward `to` by the fraction `t`, each channel a whole number. */
export function mix(from: Rgb, to: Rgb, t: number): Rgb {
  const part = clamp(t, 0, 1);
  return [
    Math.round(from[0] + (to[0] - from[0]) * part),
    Math.round(from[1] + (to[1] - from[1]) * part),
    Math.round(from[2] + (to[2] - from[2]) * part),
  ];
}

export function css(colour: Rgb, alpha = 1): string {
  return alpha === 1
    ? `rgb(${colour[0]},${colour[1]},${colour[2]})`
    : `rgba(${colour[0]},${colour[1]},${colour[2]},${alpha})`;
}
