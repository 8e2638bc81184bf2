/** Yields the next number in [0, 1). */
export type Random = () => number;

/**
 * The seed is cut to 32 unsigned bits, so seeds that differ by 2^32 give the same sequence. Each
 * returned function keeps its own state.
 */
export function mulberry32(seed: number): Random {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), state | 1);
    t = (t + Math.imul(t ^ (t >>> 7), t | 61)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

/** A number drawn evenly between two others. */
export function between(random: Random, lo: number, hi: number): number {
  return lerp(lo, hi, random());
}

export function pick<T>(random: Random, list: readonly T[]): T {
  // The draw stays below 1, so the index stays inside the list. An empty list ends in the error
  // below.
  const item = list[Math.floor(random() * list.length)];
  if (item === undefined) throw new Error('Nothing to pick from');
  return item;
}

/** A fresh seed for a scene that nobody has seen before. */
export function randomSeed(): number {
  return Math.floor(Math.random() * 1e9);
}

/**
 * The same point and seed give the same number in [0, 1), which is what makes the noise
 * repeatable.
 */
function hash2(ix: number, iy: number, seed: number): number {
  let h = Math.imul(ix, 374761393) + Math.imul(iy, 668265263) + Math.imul(seed, 1274126177);
  h = Math.imul(h ^ (h >>> 13), 1274126177);
  return ((h ^ (h >>> 16)) >>> 0) / 4294967296;
}

export function valueNoise(x: number, y: number, seed: number): number {
  // Rounds down, not towards zero: x = -2.25 lies in cell -3 at 0.75 of its width.
  const ix = Math.floor(x);
  const iy = Math.floor(y);
  const fx = ease(x - ix);
  const fy = ease(y - iy);
  const a = hash2(ix, iy, seed);
  const b = hash2(ix + 1, iy, seed);
  const c = hash2(ix, iy + 1, seed);
  const d = hash2(ix + 1, iy + 1, seed);
  return (a + (b - a) * fx) * (1 - fy) + (c + (d - c) * fx) * fy;
}

/** Several octaves of value noise, scaled back into [0, 1). */
export function fbm(x: number, y: number, seed: number, octaves = 4, lacunarity = 2, gain = 0.5): number {
  let amplitude = 1;
  let frequency = 1;
  let sum = 0;
  let norm = 0;
  for (let i = 0; i < octaves; i++) {
    // Each octave gets its own seed, so the layers do not share one pattern.
    sum += amplitude * valueNoise(x * frequency, y * frequency, seed + 1013 * i);
    norm += amplitude;
    amplitude *= gain;
    frequency *= lacunarity;
  }
  // With the defaults the divisor is 1 + 0.5 + 0.25 + 0.125 = 1.875.
  return sum / norm;
}

export function lerp(a: number, b: number, t: number): number {
  return a + (b - a) * t;
}

export function clamp(v: number, lo: number, hi: number): number {
  return Math.max(lo, Math.min(v, hi));
}

/**
 * The edges must differ, as their distance is the divisor.
 */
export function smoothstep(e0: number, e1: number, x: number): number {
  return ease(clamp((x - e0) / (e1 - e0), 0, 1));
}

function ease(t: number): number {
  return t * t * (3 - 2 * t);
}
