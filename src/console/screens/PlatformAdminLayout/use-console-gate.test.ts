/*
 * Checks how long the gate waits before it looks for the end of the console session, with a fixed
 * `now`.
 */
import { expect, test } from 'vitest';
import { untilNextLook } from './use-console-gate.ts';

const HOUR = 3_600_000;
const now = Date.parse('2027-01-04T08:00:00Z');
const at = (ms: number) => new Date(now + ms).toISOString();

test.each([
  ['when the time is over', HOUR, 0, HOUR],
  ['at once for an end that lies behind', -5 * HOUR, 0, 0],
  ['not sooner than 30 seconds after a look that found the console still open', -5 * HOUR, now - 1000, 29_000],
])('the end of the console is looked for %s', (_, end, lastLook, wait) => {
  // In the third case the last look was 1000 ms ago, which leaves 29,000 of 30,000.
  expect(untilNextLook(at(end), now, lastLook)).toBe(wait + 100);
});
