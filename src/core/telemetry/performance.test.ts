/*
 * Drives the sampler with fake timers and hand-made browser entries, and checks the samples it
 * passes to `send`. `openPage` supplies observers that never call back: what a test puts into
 * `pending` is picked up through `takeRecords` when the sample ends. A test therefore observes a
 * page first, then lets time pass or adds entries, and ends the sample by timer, navigation,
 * hiding or `pagehide`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RouteRegistry } from '#core/registries/routes.ts';
import { createPerformanceSampler, type PerformanceSample, type SamplerConfig } from './performance.ts';

const roster = RouteRegistry.get('class.roster');
/**
 * A console has no page id, so going there ends the running sample without starting another.
 */
const console = RouteRegistry.all.find((route) => route.shell === 'platform-admin');

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const entry = (name: string, startTime: number, duration: number) =>
  ({ name, startTime, duration }) as PerformanceEntry;

/** A page loaded at /workbench/class/roster whose clock is the timers' own, 300 ms after navigation. */
function openPage(
  change: { hidden?: boolean; restored?: boolean; navigationType?: string; noLongTasks?: boolean } = {},
) {
  const samples: PerformanceSample[] = [];
  const pending: Record<'resource' | 'longtask', PerformanceEntry[]> = { resource: [], longtask: [] };
  // A `loadEventEnd` of 0 means that the load event isn't over, which is why `loadMs` is null even
  // in `firstLoad`.
  const navigation = {
    name: 'http://x/workbench/class/roster?a=1',
    type: change.navigationType ?? 'navigate',
    startTime: 0,
    responseStart: 40,
    domContentLoadedEventEnd: 200,
    loadEventEnd: 0,
  };
  const config: SamplerConfig = {
    isEnabled: true,
    // A page observed at once starts at 300, so its window closes at 10,300; after 4,000 ms more,
    // entries may end at 4,300 at the latest.
    now: () => Date.now() + 300,
    isVisible: () => !change.hidden,
    origin: 'http://x',
    base: '/workbench',
    initialPage: () => ({
      initialPathname: '/workbench/class/roster',
      initiallyHidden: change.hidden ?? false,
      pathnameChanged: false,
      restored: change.restored ?? false,
    }),
    entries: (kind) => {
      if (kind === 'navigation') return [navigation as unknown as PerformanceEntry];
      return kind === 'paint' ? [entry('first-contentful-paint', 180, 0)] : [];
    },
    observeEntries: (kind) => {
      if (kind === 'longtask' && change.noLongTasks) return null;
      // `splice(0)` hands out the entries and empties the list, so none is counted twice.
      return { takeRecords: () => pending[kind].splice(0), disconnect: () => {} };
    },
    randomUuid: () => '00000000-0000-4000-8000-000000000000',
    send: (sample) => samples.push(sample),
  };
  return { sampler: createPerformanceSampler(config), samples, pending };
}

const firstLoad = { ttfbMs: 40, domReadyMs: 200, loadMs: null, fcpMs: 180 };
const noLoad = { ttfbMs: null, domReadyMs: null, loadMs: null, fcpMs: null };

// Load figures need a first load and an end other than navigation. They count from the navigation
// while `observedMs` counts from the first observation, so the two don't add up to one another.
test.each([
  { how: 'left open', endedBy: 'timer', observedMs: 10_000, load: firstLoad },
  { how: 'left for another page', endedBy: 'navigation', observedMs: 4_000, load: noLoad },
  { how: 'hidden', endedBy: 'hidden', observedMs: 4_000, load: firstLoad },
  {
    how: 'hidden, but from the back-forward cache',
    change: { restored: true },
    endedBy: 'hidden',
    observedMs: 4_000,
    load: noLoad,
  },
  {
    how: 'hidden, but reached by going back',
    change: { navigationType: 'back_forward' },
    endedBy: 'hidden',
    observedMs: 4_000,
    load: noLoad,
  },
])('the first page, $how', ({ change, endedBy, observedMs, load }) => {
  const { sampler, samples } = openPage(change);
  sampler.observe('/class/roster', roster);
  vi.advanceTimersByTime(endedBy === 'timer' ? 10_000 : 4_000);
  if (endedBy === 'navigation') sampler.observe('/admin', console);
  if (endedBy === 'hidden') sampler.hidden();
  expect(samples).toMatchObject([{ pageId: 'class.roster', endedBy, observedMs, metrics: load }]);
});

test('a page opened in the background is measured only after the visitor has moved on', () => {
  const { sampler, samples } = openPage({ hidden: true });
  sampler.observe('/class/roster', roster);
  // Twice the window passes, so a timer, had one been started, would have sent its sample by now.
  vi.advanceTimersByTime(20_000);
  expect(samples).toEqual([]);
});

test('own posts, foreign files and short tasks are not counted; what the browser cannot see is null', () => {
  const { sampler, samples, pending } = openPage();
  sampler.observe('/class/roster', roster);
  // Only `a` and `b` count, 20 + 60 = 80 ms. `early` began at 100, before the start at 300;
  // `unfinished` would end at 4,700, past the limit of 4,300; the last two are of a foreign origin
  // and the telemetry's own.
  pending.resource.push(
    entry('http://x/api/a', 400, 20),
    entry('http://x/api/b', 500, 60),
    entry('http://x/api/early', 100, 20),
    entry('http://x/api/unfinished', 4_200, 500),
    entry('http://elsewhere/a', 400, 20),
    entry('http://x/api/kelvo/v1/platform/traffic/events', 400, 20),
  );
  // A long task starts at 50 ms: 49 falls out, 80 stays.
  pending.longtask.push(entry('self', 600, 49), entry('self', 700, 80));
  vi.advanceTimersByTime(4_000);
  sampler.pagehide();
  expect(samples[0]?.metrics).toMatchObject({
    resourceCount: 2,
    resourceDurationMs: 80,
    resourceMaxMs: 60,
    longTaskCount: 1,
    longTaskMaxMs: 80,
  });

  const old = openPage({ noLongTasks: true });
  old.sampler.observe('/class/roster', roster);
  // The clock already stands at 4,300, so entries from 400 are too early and none is counted. They
  // are examined all the same, and the 1,001st sets `truncated`.
  old.pending.resource.push(...Array.from({ length: 1_001 }, () => entry('http://x/a', 400, 1)));
  old.sampler.hidden();
  expect(old.samples[0]).toMatchObject({ truncated: true, metrics: { longTaskCount: null, resourceCount: 0 } });
});
