/*
 * Checks the timing rules for noise, the reading of a duration, and the cooldowns of beeps and
 * photos. The noise cases feed stretches of loud and quiet through the rules in small steps and
 * look at the state left at the end. The cooldown tests pass in their own seconds, so nothing here
 * waits for a real clock.
 */
import { describe, expect, it } from 'vitest';
import {
  makeThresholdBeepState,
  makeThresholdCaptureState,
  normalizeHushGroveDurationMinutes,
  type RuleState,
  shouldCaptureThreshold,
  shouldPlayThresholdBeep,
  stepRules,
} from './rules.ts';

const QUIET = false;
const LOUD = true;
/** A sixteenth of a second adds up without rounding. */
const STEP = 1 / 16;

type Stretch = [over: boolean, seconds: number];

function sitThrough(stretches: Stretch[]): RuleState {
  const state = { overFor: 0, quietFor: 0, warning: false, paused: false, interruptions: 0, effQuiet: 0 };
  for (const [over, seconds] of stretches) {
    // The last step is cut to what is left, so a stretch never runs longer than stated.
    for (let left = seconds; left > 0; left -= STEP) stepRules(state, over, Math.min(STEP, left));
  }
  return state;
}

describe('stepRules', () => {
  it.each<[string, Stretch[], Partial<RuleState>]>([
    ['noise just short of a warning', [[LOUD, 1.9375]], { warning: false, paused: false }],
    ['the warning comes at 2 s', [[LOUD, 2]], { warning: true, paused: false, interruptions: 0 }],
    ['the warning stands until just before 8 s', [[LOUD, 7.9375]], { warning: true, paused: false }],
    ['growth pauses at 8 s and the warning gives way', [[LOUD, 8]], { warning: false, paused: true, interruptions: 1 }],
    [
      'a short dip belongs to the noise',
      [
        [LOUD, 1.9375],
        [QUIET, 0.5],
        [LOUD, 0.125],
      ],
      { warning: true, effQuiet: 0.5 },
    ],
    [
      'a longer dip ends it',
      [
        [LOUD, 1.9375],
        [QUIET, 0.6875],
        [LOUD, 0.125],
      ],
      { warning: false, overFor: 0.125 },
    ],
    [
      'nearly quiet enough, then noise: still paused',
      [
        [LOUD, 8],
        [QUIET, 4.9375],
        [LOUD, STEP],
      ],
      { paused: true, quietFor: 0 },
    ],
    [
      '5 s of unbroken quiet end a pause',
      [
        [LOUD, 8],
        [QUIET, 3],
        [LOUD, STEP],
        [QUIET, 5],
      ],
      { paused: false, warning: false, overFor: 0 },
    ],
    ['noise during a pause counts no more', [[LOUD, 38]], { interruptions: 1 }],
    [
      'the next 8 s of noise are the second interruption',
      [
        [LOUD, 8],
        [QUIET, 5],
        [LOUD, 8],
      ],
      { paused: true, interruptions: 2 },
    ],
    [
      'quiet during a pause is not effective',
      [
        [QUIET, 10],
        [LOUD, 8],
        [QUIET, 4],
      ],
      { effQuiet: 10 },
    ],
  ])('%s', (_case, stretches, expected) => {
    expect(sitThrough(stretches)).toMatchObject(expected);
  });

  it('keeps the count over a dip of exactly 0.6 s', () => {
    // The dip is passed as a single step, since 0.6 is no multiple of a sixteenth. Only quiet
    // longer than the limit clears the count.
    const state = sitThrough([[LOUD, 1]]);
    expect(stepRules(state, QUIET, 0.6).overFor).toBe(1);
  });
});

it.each([
  ['25', undefined, 25],
  [' 25 ', undefined, 25],
  ['300', undefined, 240],
  ['0', undefined, 1],
  ['-5', undefined, 1],
  [90, undefined, 90],
  ['12.5', undefined, 40],
  ['  ', 45, 45],
  ['abc', 45, 45],
  [undefined, 45, 45],
  [null, 500, 240],
  ['', 2.5, 40],
  ['', '30', 40],
])('reads %j minutes with fallback %j as %d', (value, fallback, minutes) => {
  // Whole numbers out of range are clamped, so '0' gives 1 and not the fallback. '12.5' is no
  // whole number and falls back to 40. The fallback is clamped too, but must be a number already:
  // '30' as text is passed over.
  expect(normalizeHushGroveDurationMinutes(value, fallback)).toBe(minutes);
});

it('beeps when noise begins, at most every 30 s', () => {
  const state = makeThresholdBeepState();
  const beeps = [10, 20, 41].map((second) => {
    const due = shouldPlayThresholdBeep(state, LOUD, second);
    // Quiet in between arms the next crossing; without it the later noise would count as the same
    // one.
    shouldPlayThresholdBeep(state, QUIET, second + 1);
    return due;
  });
  // The crossing at 20 is dropped and does not restart the cooldown: 41 is measured from 10, which
  // makes 31 s.
  expect(beeps).toEqual([true, false, true]);

  let heldNoiseBeeps = 0;
  for (let second = 80; second <= 130; second++) heldNoiseBeeps += Number(shouldPlayThresholdBeep(state, LOUD, second));
  // The noise lasts 50 s, longer than the cooldown, but it begins only once.
  expect(heldNoiseBeeps).toBe(1);
});

// An interval of 0 or an unreadable one becomes the default of 60, while -3 is raised to 1 and
// gives a photo every second.
it.each([
  [60, [0, 60, 120]],
  [0, [0, 60, 120]],
  ['soon', [0, 60, 120]],
  [120, [0, 120]],
  [-3, Array.from({ length: 150 }, (_, second) => second)],
])('with an interval of %j photographs a loud room at %j', (interval, expected) => {
  const state = makeThresholdCaptureState();
  const taken: number[] = [];
  // A quiet moment must not start the interval, or the photo at second 0 would be missing below.
  expect(shouldCaptureThreshold(state, QUIET, 0, interval)).toBe(false);
  for (let second = 0; second < 150; second++) {
    if (shouldCaptureThreshold(state, LOUD, second, interval)) taken.push(second);
  }
  expect(taken).toEqual(expected);
});
