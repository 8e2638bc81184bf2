import { expect, it } from 'vitest';
import { SessionTrace } from './chart.ts';

/** A drawing surface that notes every text and filled box with its colour. */
function notebook() {
  const texts: string[] = [];
  const boxes: { x: number; width: number; height: number; colour: string }[] = [];
  const pen: Record<string, unknown> = {
    fillText: (text: string) => texts.push(text),
    fillRect: (x: number, _y: number, width: number, height: number) =>
      boxes.push({ x, width, height, colour: String(pen.fillStyle) }),
  };
  const context = new Proxy(pen, { get: (known, name) => known[String(name)] ?? (() => {}) });
  const surface = { clientWidth: 0, clientHeight: 0, width: 0, height: 0, getContext: () => context };
  return { surface: surface as unknown as HTMLCanvasElement, texts, boxes };
}

const QUIET = 'rgb(146 186 158 / .5)';
const PAUSE = 'rgb(226 150 88 / .75)';

it('ends the time axis where the session ended, and fills the width', () => {
  const trace = new SessionTrace(40 * 60);
  for (let t = 0; t < 600; t += 1) trace.push(t, 2, 10, false, false);
  const { surface, texts, boxes } = notebook();
  expect(trace.draw(surface, 600)).toBe(true);
  expect(texts.slice(-5)).toEqual(['00:00', '02:30', '05:00', '07:30', '10:00']);
  expect(boxes).toHaveLength(75);
  const last = boxes[74];
  expect(last && last.x + last.width).toBeCloseTo(760 - 18, 0);
});

it.each([
  [12, 10, ['底噪', '+5', '+15', '安静阈值']],
  [40, 10, ['底噪', '+20', '+30', '+40', '安静阈值']],
])('labels the grid for a peak of %d dB and a threshold of %d', (peak, threshold, labels) => {
  const trace = new SessionTrace(60);
  trace.push(1, peak, threshold, true, false);
  const { surface, texts } = notebook();
  trace.draw(surface, 60);
  expect(texts.slice(0, -5)).toEqual(labels);
});

it('colours a bucket by its share of loud frames and underlines pauses', () => {
  const trace = new SessionTrace(300);
  for (let frame = 0; frame < 100; frame++) {
    trace.push(0, 1, 10, frame < 1, false);
    trace.push(1, 1, 10, frame < 3, false);
    trace.push(2, 1, 10, false, frame < 50);
    trace.push(3, 1, 10, false, frame < 49);
  }
  const { surface, boxes } = notebook();
  trace.draw(surface, 300);
  const colours = boxes.map((box) => box.colour);
  expect(colours).toEqual([QUIET, expect.stringContaining('rgb(231.76'), QUIET, QUIET, PAUSE]);
});

it('numbers the interruptions up to the end of the session', () => {
  const trace = new SessionTrace(2400);
  trace.push(0, 1, 10, false, false);
  for (const t of [190, 465, 700]) trace.mark(t);
  const { surface, texts } = notebook();
  trace.draw(surface, 600);
  expect(texts.filter((text) => /^\d$/.test(text))).toEqual(['1', '2']);
});

it('takes late samples into the last bucket and leaves out what is no number', () => {
  const trace = new SessionTrace(60);
  for (const rel of [Number.NaN, Number.POSITIVE_INFINITY, -1000]) trace.push(1, rel, 10, false, false);
  expect(trace.draw(notebook().surface, 60)).toBe(false);
  trace.push(75, 3, 10, false, false);
  expect(trace).toMatchObject({ dur: 0.2, filled: 299 });
});
