/*
 * Plays repeated patterns of frame gaps to a fresh `FramePace` for 240 frames and checks its last
 * answer.
 */
import { expect, it } from 'vitest';
import { FramePace } from './frame-pace.ts';

it.each([
  ['a good machine', [17], false],
  ['one that stumbles now and then', [17, 17, 17, 17, 80], false],
  ['a weak one', [50], true],
  ['a weak one with single quick frames', [50, 50, 17, 50], true],
  ['a page that is mostly hidden', [17, 5000], false],
])('%s', (_machine, gaps, slow) => {
  const pace = new FramePace();
  const answers = Array.from({ length: 240 }, (_, frame) => pace.isTooSlow(gaps[frame % gaps.length] ?? 0));
  expect(answers.at(-1)).toBe(slow);
  // Even 30 gaps of 50 ms make only 1500 ms, too little for a verdict.
  expect(answers.slice(0, 30)).not.toContain(true);
});
