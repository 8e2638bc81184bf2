/*
 * Measures a visited page over a limited window and sends one sample with its resource and
 * long-task figures and, for the page first loaded, its load timings. `observe` ends the running
 * sample before it starts the next. Observers feed the tallies through `takeIn`, and `end`
 * collects what they still hold, disconnects them and sends. `current` is the one running sample;
 * the observers' callbacks check it, so a late batch can't alter a finished sample.
 * `getPerformanceSampler` wires this to the browser once, and the `base` of its first call stays
 * in force.
 */
import { parseUrl } from '#core/parse-url.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { pathBelow, readInitialPageState } from './initial-page.ts';
import { telemetryPageId } from './page-id.ts';
import { TRAFFIC_PATH } from './page-views.ts';
import { sendAnonymously } from './send-anonymously.ts';

type EndReason = 'timer' | 'navigation' | 'hidden' | 'pagehide';
type ObservedKind = 'resource' | 'longtask';
type EntryKind = ObservedKind | 'navigation' | 'paint';

export interface PerformanceSample {
  sampleId: string;
  pageId: string;
  /**
   * Counted from the start of the sample, not from the navigation; between 0 and 10,000.
   */
  observedMs: number;
  endedBy: EndReason;
  /** More happened than was looked at. */
  truncated: boolean;
  /**
   * Null marks a figure that could not be had, whereas a count of 0 says that the browser watched
   * and nothing qualified.
   */
  metrics: Record<
    | 'ttfbMs'
    | 'domReadyMs'
    | 'loadMs'
    | 'fcpMs'
    | 'resourceCount'
    | 'resourceDurationMs'
    | 'resourceMaxMs'
    | 'longTaskCount'
    | 'longTaskDurationMs'
    | 'longTaskMaxMs',
    number | null
  >;
}

interface EntryObserver {
  takeRecords: () => PerformanceEntryList;
  disconnect: () => void;
}

export interface SamplerConfig {
  isEnabled: boolean;
  /**
   * Must share its time origin with the entries' `startTime`, as the two are compared directly.
   */
  now: () => number;
  isVisible: () => boolean;
  origin: string;
  /** `/workbench` */
  base: string;
  initialPage: typeof readInitialPageState;
  entries: (kind: EntryKind) => PerformanceEntryList;
  /** Null where the browser doesn't know the kind. */
  observeEntries: (kind: ObservedKind, onEntries: (entries: PerformanceEntryList) => void) => EntryObserver | null;
  randomUuid: () => string;
  send: (sample: PerformanceSample) => void;
}

const SAMPLES_PATH = '/api/kelvo/v1/platform/performance/samples';
const WINDOW_MS = 10_000;
const MAX_ENTRIES = 1_000;
const MAX_SAMPLES = 50;
const LONG_TASK_MS = 50;
const LONGEST_TIMING_MS = 3_600_000;

/** What one kind of entry adds up to within a sample. */
interface Tally {
  kind: ObservedKind;
  observer: EntryObserver | null;
  /**
   * When false, all three figures of this kind are sent as null, even if something was counted
   * before.
   */
  isSupported: boolean;
  /**
   * Includes the rejected entries; this, not `count`, is held against `MAX_ENTRIES`, which bounds
   * the work per sample.
   */
  examined: number;
  count: number;
  totalMs: number;
  maxMs: number;
}

interface RunningSample {
  sampleId: string;
  pageId: string;
  startedAt: number;
  isFirstLoad: boolean;
  truncated: boolean;
  tallies: Record<ObservedKind, Tally>;
  timer?: ReturnType<typeof setTimeout>;
}

/** Watches each page visited for at most ten seconds and sends one sample of how fast it was. */
export function createPerformanceSampler(config: SamplerConfig) {
  const { isEnabled, now, isVisible, origin, base, initialPage, entries, observeEntries, randomUuid, send } = config;
  const ownPaths = [SAMPLES_PATH, TRAFFIC_PATH];
  let lastPath: string | null = null;
  // Turns true with the second path and stays so: coming back to the loaded page later is no first
  // load.
  let hasNavigated = false;
  // Never goes down, so one sampler starts at most 50 samples.
  let startedCount = 0;
  let current: RunningSample | null = null;

  /** Only the very page that the browser loaded, seen from the start, tells how fast loading was. */
  function isFirstLoadOf(path: string | null): boolean {
    const initial = initialPage();
    if (!initial || initial.initiallyHidden || initial.pathnameChanged || initial.restored || hasNavigated)
      return false;
    const navigation = entries('navigation')[0] as PerformanceNavigationTiming | undefined;
    if (!navigation || navigation.type === 'back_forward') return false;
    const address = new URL(navigation.name);
    return (
      address.origin === origin &&
      pathBelow(base, address.pathname) === path &&
      pathBelow(base, initial.initialPathname) === path
    );
  }

  function newTally(kind: ObservedKind): Tally {
    return { kind, observer: null, isSupported: true, examined: 0, count: 0, totalMs: 0, maxMs: 0 };
  }

  function isCounted(entry: PerformanceEntry, { kind }: Tally, startedAt: number, limit: number): boolean {
    const { startTime, duration } = entry;
    const isPlausible = [startTime, duration].every((value) => Number.isFinite(value) && value >= 0);
    // The entry must lie wholly within the sample. With a start of 300 and a limit of 4,300, one
    // that begins at 4,200 and lasts 500 ends at 4,700 and is left out.
    if (!isPlausible || startTime < startedAt || startTime + duration > limit) return false;
    if (kind === 'longtask') return duration >= LONG_TASK_MS;
    const address = parseUrl(entry.name);
    // Without the exclusion, the telemetry's own posts would count as work of the page.
    return address?.origin === origin && !ownPaths.includes(address.pathname);
  }

  function takeIn(sample: RunningSample, tally: Tally, list: PerformanceEntryList, limit: number): void {
    try {
      for (const entry of list) {
        // Asked before the entry is examined, so exactly 1,000 entries are still complete and only
        // a further one marks the sample as truncated.
        if (tally.examined >= MAX_ENTRIES) {
          sample.truncated = true;
          return;
        }
        tally.examined += 1;
        if (!isCounted(entry, tally, sample.startedAt, limit)) continue;
        tally.count += 1;
        tally.totalMs += entry.duration;
        tally.maxMs = Math.max(tally.maxMs, entry.duration);
      }
    } catch {
      tally.isSupported = false;
    }
  }

  function watch(sample: RunningSample, tally: Tally): void {
    try {
      tally.observer = observeEntries(tally.kind, (list) => {
        // A batch may arrive after the window has closed but before the timer has run; the limit
        // then stays at the window's end.
        if (current === sample) takeIn(sample, tally, list, Math.min(now(), sample.startedAt + WINDOW_MS));
      });
    } catch {
      // A browser that refuses the kind doesn't know it.
    }
    // Stands after the `try` so that a refusal by exception and a null observer come to the same.
    tally.isSupported = tally.observer !== null;
  }

  function drop(sample: RunningSample): void {
    clearTimeout(sample.timer);
    for (const { observer } of Object.values(sample.tallies)) observer?.disconnect();
    if (current === sample) current = null;
  }

  function end(endedBy: EndReason): void {
    const sample = current;
    if (!sample) return;
    try {
      const { startedAt } = sample;
      const time = now();
      if (!Number.isFinite(time)) throw new RangeError('The clock is gone');
      // Kept within the window: a clock that ran backwards gives 0 ms, and a late timer no more
      // than 10,000.
      const endedAt = Math.min(Math.max(time, startedAt), startedAt + WINDOW_MS);
      // A timer can fire slightly early by the measure of `now()`. At 9,998 ms it is set again for
      // the remaining 2 ms, and the sample goes on.
      if (endedBy === 'timer' && endedAt < startedAt + WINDOW_MS) {
        sample.timer = setTimeout(end, startedAt + WINDOW_MS - endedAt, 'timer');
        return;
      }
      // Disconnecting discards entries that were not delivered yet, so they are taken before
      // `drop`.
      for (const tally of Object.values(sample.tallies)) {
        if (tally.observer) takeIn(sample, tally, tally.observer.takeRecords(), endedAt);
      }
      drop(sample);
      // Asked again at the end, because since the start the page may have come back from the
      // back-forward cache or its path may have changed.
      const hasLoadFigures = sample.isFirstLoad && endedBy !== 'navigation' && isFirstLoadOf(lastPath);
      send({
        sampleId: sample.sampleId,
        pageId: sample.pageId,
        observedMs: endedAt - startedAt,
        endedBy,
        truncated: sample.truncated,
        metrics: {
          ...(hasLoadFigures ? loadFigures(entries, endedAt) : noLoadFigures),
          ...figuresOf(sample.tallies),
        },
      });
    } catch {
      drop(sample);
    }
  }

  function start(path: string, pageId: string): void {
    const sampleId = randomUuid();
    const startedAt = now();
    if (!Number.isFinite(startedAt) || startedAt < 0) return;
    const sample: RunningSample = {
      sampleId,
      pageId,
      startedAt,
      isFirstLoad: isFirstLoadOf(path),
      truncated: false,
      tallies: { resource: newTally('resource'), longtask: newTally('longtask') },
    };
    // Set before the observers are attached, since their callbacks accept entries for the current
    // sample only.
    current = sample;
    startedCount += 1;
    for (const tally of Object.values(sample.tallies)) watch(sample, tally);
    sample.timer = setTimeout(end, WINDOW_MS, 'timer');
  }

  function observe(path: string, route: RouteDescriptor | undefined): void {
    if (!isEnabled || path === lastPath) return;
    try {
      if (lastPath !== null) hasNavigated = true;
      // Comes before the checks on the new page, so the old sample ends even when the new page
      // isn't measured itself.
      end('navigation');
      lastPath = path;
      const pageId = telemetryPageId(route);
      if (!pageId || !isVisible() || startedCount >= MAX_SAMPLES) return;
      const initial = initialPage();
      // A page loaded in the background stays unmeasured until the path changes, even if it has
      // become visible meanwhile.
      if (initial?.initiallyHidden && !hasNavigated && !initial.pathnameChanged) return;
      start(path, pageId);
    } catch {
      // Ends a sample that `start` had already made current when it failed, along with its
      // observers.
      end('navigation');
    }
  }

  return { observe, hidden: () => end('hidden'), pagehide: () => end('pagehide') };
}

type LoadFigures = Pick<PerformanceSample['metrics'], 'ttfbMs' | 'domReadyMs' | 'loadMs' | 'fcpMs'>;

const noLoadFigures: LoadFigures = { ttfbMs: null, domReadyMs: null, loadMs: null, fcpMs: null };

function loadFigures(entries: SamplerConfig['entries'], endedAt: number): LoadFigures {
  const navigation = entries('navigation')[0] as PerformanceNavigationTiming;
  const firstPaint = entries('paint').find((entry) => entry.name === 'first-contentful-paint');
  const since = (time: number | undefined) => {
    // The browser gives 0 for a milestone not reached yet. That, and a time after the end of the
    // sample, becomes null and not a misleading number.
    if (!time || time < navigation.startTime || time > endedAt) return null;
    const duration = time - navigation.startTime;
    return duration <= LONGEST_TIMING_MS ? duration : null;
  };
  // Paint times already count from the time origin, so nothing is subtracted from them.
  const paintedAt = firstPaint?.startTime;
  return {
    ttfbMs: since(navigation.responseStart),
    domReadyMs: since(navigation.domContentLoadedEventEnd),
    loadMs: since(navigation.loadEventEnd),
    fcpMs: paintedAt !== undefined && paintedAt <= Math.min(endedAt, LONGEST_TIMING_MS) ? paintedAt : null,
  };
}

function figuresOf({ resource, longtask }: Record<ObservedKind, Tally>) {
  const figure = (tally: Tally, value: number) => (tally.isSupported ? value : null);
  return {
    resourceCount: figure(resource, resource.count),
    resourceDurationMs: figure(resource, resource.totalMs),
    resourceMaxMs: figure(resource, resource.maxMs),
    longTaskCount: figure(longtask, longtask.count),
    longTaskDurationMs: figure(longtask, longtask.totalMs),
    longTaskMaxMs: figure(longtask, longtask.maxMs),
  };
}

function observeInBrowser(
  kind: ObservedKind,
  onEntries: (entries: PerformanceEntryList) => void,
): EntryObserver | null {
  // Asked first because `observe` ignores an unsupported `type` without throwing, and the figures
  // would then read 0 where null is meant.
  if (!globalThis.PerformanceObserver?.supportedEntryTypes?.includes(kind)) return null;
  const observer = new PerformanceObserver((list) => onEntries(list.getEntries()));
  // Unbuffered, so entries from before this call aren't delivered and don't use up the limit on
  // examined entries.
  observer.observe({ type: kind, buffered: false });
  return observer;
}

let sampler: ReturnType<typeof createPerformanceSampler> | undefined;

export function getPerformanceSampler(base: string) {
  if (!sampler) {
    const created = createPerformanceSampler({
      isEnabled: !isDemoBuild,
      now: () => performance.now(),
      isVisible: () => document.visibilityState === 'visible',
      origin: location.origin,
      base,
      initialPage: readInitialPageState,
      entries: (kind) => performance.getEntriesByType(kind),
      observeEntries: observeInBrowser,
      randomUuid: randomUuidV4,
      send: (sample) => void sendAnonymously(SAMPLES_PATH, sample),
    });
    // Leaving a page can bring both this event and `pagehide`; the first ends the sample, and the
    // second finds none and does nothing.
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'hidden') created.hidden();
    });
    window.addEventListener('pagehide', created.pagehide);
    sampler = created;
  }
  return sampler;
}
