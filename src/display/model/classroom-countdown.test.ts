/*
 * Drives the countdown with made-up moments instead of a timer, since every function takes the
 * time as an argument.
 */
import { expect, test } from 'vitest';
import { clockText, countdownOf, pressCountdown, secondsLeft, startFresh } from './classroom-countdown.ts';

const START = 1_800_000_000_000;
const after = (seconds: number) => START + seconds * 1_000;

// Minutes are rounded and kept within 1 and 120.
test.each([
  [5, '05:00'],
  [500, '120:00'],
  [0, '01:00'],
  [2.6, '03:00'],
])('%d minutes are %s', (minutes, text) => {
  expect(clockText(secondsLeft(countdownOf(minutes), START))).toBe(text);
});

test('it rests while it is paused, goes on from there, and begins anew after its end', () => {
  const running = pressCountdown(countdownOf(5), START);
  expect(secondsLeft(running, after(10))).toBe(290);

  const paused = pressCountdown(running, after(10));
  expect(secondsLeft(paused, after(4_000))).toBe(290);

  const goingOn = pressCountdown(paused, after(4_000));
  // With 290 seconds left at 4000 it ends at 4290. Half a second before that still reads 1, so 0
  // appears only at the end.
  expect(secondsLeft(goingOn, after(4_289.5))).toBe(1);
  expect(secondsLeft(goingOn, after(4_290))).toBe(0);
  expect(secondsLeft(goingOn, after(9_999))).toBe(0); // the tab slept

  const again = pressCountdown(goingOn, after(9_999));
  expect(again).toEqual(startFresh(countdownOf(5), after(9_999)));
  expect(secondsLeft(again, after(9_999))).toBe(300);
});
