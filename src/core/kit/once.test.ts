/*
 * Plays made-up presses through `once` and checks which of them reach the handler. The last
 * counted tap is remembered for the whole module, so it outlives each test; `pressInTurn`
 * therefore gives every run its own stretch of time.
 */
import type { MouseEvent } from 'react';
import { expect, test } from 'vitest';
import { once } from './once.ts';

/**
 * Times count from the start of a run, and the first tap lies at x 100: a second at 110 is 10 px
 * away, within the 24 px limit, one at 140 is beyond it.
 */
const presses: { name: string; second: Partial<MouseEvent>; pointerType?: string; counts: boolean }[] = [
  {
    name: 'a second tap, on what has taken the place of the first',
    second: { timeStamp: 300, clientX: 110 },
    counts: false,
  },
  { name: 'a tap on the next button', second: { timeStamp: 300, clientX: 140 }, counts: true },
  { name: 'a later tap', second: { timeStamp: 600 }, counts: true },
  { name: 'a key', second: { timeStamp: 100, detail: 0 }, counts: true },
  { name: 'a second click', second: { timeStamp: 400, detail: 2 }, pointerType: 'mouse', counts: false },
  { name: 'a click that the mouse calls a first one', second: { timeStamp: 400 }, pointerType: 'mouse', counts: true },
];

/** Which of these presses count. */
function pressInTurn(pointerType: string, ...events: Partial<MouseEvent>[]): number[] {
  const start = nextStart;
  // The longest run lasts 1,350 ms, so the next one starts far outside the 500 ms in which a tap
  // could count as a second.
  nextStart += 10_000;
  const counted: number[] = [];
  // Each event gets a handler of its own, as if another button had taken the first one's place.
  events.forEach((event, place) => {
    const press = once(() => counted.push(place + 1));
    press({
      nativeEvent: { pointerType },
      detail: 1,
      clientX: 100,
      clientY: 100,
      preventDefault() {},
      ...event,
      timeStamp: start + (event.timeStamp ?? 0),
    } as MouseEvent);
  });
  return counted;
}
let nextStart = performance.now();

test.each(presses)('$name after a tap counts: $counts', ({ second, pointerType = 'touch', counts }) => {
  expect(pressInTurn(pointerType, {}, second)).toEqual(counts ? [1, 2] : [1]);
});

// The tap at 450 is ignored and not remembered, so the one at 900 is measured from 0 and counts.
// The one at 1350 comes only 450 ms after that and is ignored.
test('who taps on steadily, as down a list that becomes shorter, is not ignored for good', () => {
  const taps = [0, 450, 900, 1350].map((timeStamp) => ({ timeStamp }));
  expect(pressInTurn('touch', ...taps)).toEqual([1, 3]);
});
