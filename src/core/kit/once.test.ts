import type { MouseEvent } from 'react';
import { expect, test } from 'vitest';
import { once } from './once.ts';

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

test.each(presses)('$name after a tap counts: $counts', ({ second, pointerType = 'touch', counts }) => {
  const start = performance.now() + 10_000 * presses.findIndex((press) => press.second === second);
  const pressed: string[] = [];
  const press = (name: string, event: Partial<MouseEvent>) =>
    once(() => pressed.push(name))({
      nativeEvent: { pointerType },
      detail: 1,
      clientX: 100,
      clientY: 100,
      preventDefault() {},
      ...event,
      timeStamp: start + (event.timeStamp ?? 0),
    } as MouseEvent);
  press('first', {});
  press('second', second);
  expect(pressed).toEqual(counts ? ['first', 'second'] : ['first']);
});
