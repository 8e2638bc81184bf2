/*
 * Runs the ambience frame by frame against an imitation of Web Audio and checks when its sounds
 * come, not how they sound. The spies on burst and tone replace the real methods and note the
 * ambience's own time, so five minutes of forest pass without waiting. Each test gets a fresh
 * instance and empty lists.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Ambience } from './audio.ts';

const FRAME = 1 / 60;

/** Accepts every call and every node, and plays nothing. */
const silence: unknown = new Proxy(class {}, {
  // Converting to a primitive gives 1, so arithmetic on a faked value works; any other property is
  // the same proxy again.
  get: (_target, name) => (name === Symbol.toPrimitive ? () => 1 : silence),
  apply: () => silence,
  construct: () => silence as object,
});

let ambience: Ambience;
let opened = 0;
let bursts: { second: number; frequency: number }[];
let owls: number[];

beforeEach(() => {
  opened = 0;
  // A plain function can be called with new, unlike an arrow, and the object it returns becomes
  // the result.
  vi.stubGlobal('AudioContext', function fakeContext() {
    opened += 1;
    return silence;
  });
  for (const node of ['BiquadFilterNode', 'GainNode']) vi.stubGlobal(node, silence);
  ambience = new Ambience();
  bursts = [];
  owls = [];
  vi.spyOn(ambience, 'burst').mockImplementation((frequency) => {
    bursts.push({ second: ambience.t, frequency });
  });
  vi.spyOn(ambience, 'tone').mockImplementation((frequency) => {
    if (frequency === 392) owls.push(ambience.t);
  });
});
afterEach(() => vi.unstubAllGlobals());

function play(seconds: number, fire: number, water: number, creatures: boolean) {
  const winds: number[] = [];
  for (let t = 0; t < seconds; t += FRAME) {
    ambience.update(FRAME, fire, water, creatures);
    winds.push(ambience.wind);
  }
  expect(Math.min(...winds)).toBeGreaterThanOrEqual(0.25);
  expect(Math.max(...winds)).toBeLessThanOrEqual(1);
}

function gaps(seconds: number[]): number[] {
  // Times 20, 50 and 90 give gaps of 30 and 40.
  return seconds.slice(1).map((second, i) => second - (seconds[i] ?? 0));
}

it('crackles, chirps and hoots in the forest', () => {
  ambience.start();
  play(300, 0.8, 0, true);
  const crackles = bursts.filter(({ frequency }) => frequency < 3000).map(({ second }) => second);
  // Bursts within one frame share the same time, so the set counts them as one chirp.
  const chirps = [...new Set(bursts.filter(({ frequency }) => frequency > 4000).map(({ second }) => second))];
  for (const [times, least, most] of [
    [crackles, 0.12, 0.62],
    [chirps, 0.4, 1.1],
    [owls, 26, 70],
  ] as const) {
    // Sounds can start only on a frame, so gaps may miss their limits by a frame or two.
    expect(Math.min(...gaps(times))).toBeGreaterThanOrEqual(least - FRAME);
    expect(Math.max(...gaps(times))).toBeLessThanOrEqual(most + 2 * FRAME);
  }
  expect(owls[0]).toBeCloseTo(20, 1);
});

it('leaves the aquarium to wind and water', () => {
  ambience.start();
  play(60, 0, 0.85, false);
  expect([...bursts, ...owls]).toEqual([]);
});

it('drops a chime that is asked for while muted', () => {
  ambience.start();
  ambience.setMuted(true);
  ambience.chime();
  ambience.swell();
  ambience.setMuted(false);
  expect(ambience.tone).not.toHaveBeenCalled();
  ambience.chime();
  // One chime is three tones; a fourth would mean that a muted request had been kept.
  expect(ambience.tone).toHaveBeenCalledTimes(3);
});

it('starts once, and only where there is sound output', () => {
  ambience.start();
  ambience.start();
  expect(opened).toBe(1);
  vi.stubGlobal('AudioContext', undefined);
  const mute = new Ambience();
  mute.start();
  expect(mute.on).toBe(false);
});
