/*
 * Checks what may be recorded of clicks, scrolling and dwelling, and when the collector sends it.
 * The first tests call the bucket functions directly at their limits. The later ones drive a
 * collector whose clock, chance, measurements and sending are replaced, so that its batches land
 * in `sent`. `beforeEach` must install the fake timers before a collector is opened, because
 * `Date.now` is handed over at that moment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import { openTab } from '#core/testing.ts';
import { createVisualBehaviorCollector } from './collector.ts';
import {
  buildClickObservation,
  dwellTimeBucket,
  scrollDepthBucket,
  type VisualBehaviorBatch,
  viewportWidthBucket,
  visualBehaviorPageId,
  visualBehaviorPageIds,
} from './observations.ts';
import { isVisualBehaviorOptedOut, setVisualBehaviorOptOut } from './opt-out.ts';

const click = { clientX: 640, clientY: 100, scrollY: 0, width: 1280, height: 800, documentHeight: 3000 };

test.each([
  ['the right edge', { clientX: 1280 }, { xBucket: 19, yBucket: 1, viewportBucket: 'wide' }],
  ['below what was scrolled away', { scrollY: 900 }, { xBucket: 10, yBucket: 13 }],
  ['the bottom of a short page', { clientY: 800, documentHeight: 500 }, { yBucket: 39 }],
  ['a page drawn down beyond its top', { scrollY: -50 }, { yBucket: 1 }],
  ['a narrower window', { width: 1279 }, { viewportBucket: 'standard' }],
  ['beside the window', { clientX: 1281 }, null],
  ['no place', { clientY: Number.NaN }, null],
  ['no window', { width: 0, clientX: 0 }, null],
])('a click at %s', (_, metrics, cells) => {
  // The id goes in as capitals, so the cases that expect cells also prove that such an id is
  // accepted. The cells fit 20 columns and 40 rows: 640 of 1280 gives column 10, and 900 + 100 of
  // 3000 gives row 13.
  const observation = buildClickObservation({ ...click, ...metrics }, 'workbench.home', randomUuidV4().toUpperCase());
  if (cells) expect(observation).toMatchObject(cells);
  else expect(observation).toBeNull();
});

test('classes end where they should', () => {
  expect([639, 640, 1279, 1280, Number.NaN].map(viewportWidthBucket)).toEqual([
    'narrow',
    'standard',
    'standard',
    'wide',
    'narrow',
  ]);
  expect([5, 5.1, 15, 30, 31, Number.NaN].map(dwellTimeBucket)).toEqual([
    '0_5',
    '6_15',
    '6_15',
    '16_30',
    '31_plus',
    '0_5',
  ]);
  // With 1800 high and 800 visible, 1000 can be scrolled: 449 is 44.9 percent and becomes 40, 450
  // becomes 50. A page no higher than its window has no depth and gives 0.
  const depth = (top: number, height = 1800) => scrollDepthBucket({ top, height, viewportHeight: 800 });
  expect([depth(0), depth(449), depth(450), depth(1000), depth(1200), depth(100, 800), depth(Number.NaN)]).toEqual([
    0, 40, 50, 100, 100, 0, 0,
  ]);
});

test('the observed pages are those that the route table names', () => {
  // Both lists are sorted but keep duplicates, so two routes with the same page id would fail
  // here, too.
  expect(RouteRegistry.all.map(visualBehaviorPageId).filter(Boolean).sort()).toEqual([...visualBehaviorPageIds].sort());
});

const home = RouteRegistry.get('workbench.home');
const sent: VisualBehaviorBatch[] = [];
/**
 * Written by the loop in the test and read by `scrollMetrics` at the time of the call.
 */
let top: number;

function openCollector() {
  return createVisualBehaviorCollector({
    isEnabled: () => !isVisualBehaviorOptedOut(),
    randomUuid: randomUuidV4,
    now: Date.now,
    random: () => 0.05,
    clickMetrics: () => click,
    scrollMetrics: () => ({ top, height: 1800, viewportHeight: 800, width: 1280 }),
    send: async (batch) => void sent.push(batch),
    schedule: (work, delayMs) => setTimeout(work, delayMs),
    cancel: (timer) => clearTimeout(timer as number),
  });
}

beforeEach(() => {
  openTab();
  vi.useFakeTimers();
  sent.length = 0;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * May be empty, because `clickMetrics` ignores the event and answers with `click`.
 */
const press = {} as MouseEvent;

test('a visit sends its clicks and one summary of its scrolling, and the rest when it ends', async () => {
  const collector = openCollector();
  collector.observe('/', home);
  // The deepest place, 700 of 1000, gives 70. The direction is that of the last step, 700 to 300,
  // although the visit ends lower than it began.
  for (top of [100, 400, 700, 300]) collector.observeScroll();
  collector.observeClick(press);
  await vi.advanceTimersByTimeAsync(6_000);
  expect(sent).toMatchObject([
    {
      schemaVersion: 1,
      observations: [{ kind: 'click' }, { kind: 'scroll', depthBucket: 70, direction: 'up', dwellBucket: '0_5' }],
    },
  ]);

  collector.observeClick(press);
  await vi.advanceTimersByTimeAsync(2_000);
  // Two seconds are too short for the timer, so it is the change of page that sends the second
  // batch.
  collector.observe('/class/attendance', RouteRegistry.get('class.attendance'));
  expect(sent).toHaveLength(2);
  expect(sent[1]?.windowId).toBe(sent[0]?.windowId);
  collector.observeClick(press);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toHaveLength(2);
});

test('whoever opts out is not observed, and nothing that waits is sent', async () => {
  const collector = openCollector();
  collector.observe('/', home);
  collector.observeClick(press);
  expect(setVisualBehaviorOptOut(true)).toBe(true);
  await vi.advanceTimersByTimeAsync(6_000);
  collector.observe('/notifications', RouteRegistry.get('global.notifications'));
  // Opting in again does not revive the page that was opened meanwhile: the click after it stays
  // unsent.
  setVisualBehaviorOptOut(false);
  collector.observeClick(press);
  await vi.advanceTimersByTimeAsync(6_000);
  expect(sent).toEqual([]);

  // Without storage the answer is opted out, and a choice can't be kept.
  vi.stubGlobal('localStorage', undefined);
  expect([isVisualBehaviorOptedOut(), setVisualBehaviorOptOut(false)]).toEqual([true, false]);
});
