/*
 * Collects coarse clicks and scrolls for the page being visited and sends them in batches.
 * `observe` opens a visit when the path changes, and clicks and scrolls count only while there is
 * one. The first of them arms a timer, which flushes what has gathered; a change of path or
 * leaving the page flushes at once. Visit, timer and sending flag live in the closure and are
 * shared by all these functions. The opt-out is asked at every step, and what is pending is thrown
 * away once it applies.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { sendAnonymously } from '#core/telemetry/send-anonymously.ts';
import {
  buildClickObservation,
  type ClickMetrics,
  dwellTimeBucket,
  observationIdOf,
  type ScrollDirection,
  type ScrollMetrics,
  scrollDepthBucket,
  type VisualBehaviorBatch,
  type VisualBehaviorObservation,
  viewportWidthBucket,
  visualBehaviorPageId,
  visualBehaviorSchemaVersion,
} from './observations.ts';
import { isVisualBehaviorOptedOut, visualBehaviorPreferenceEvent } from './opt-out.ts';

export const clickSampleRate = 0.1;
export const visualBehaviorFlushDelayMs = 5_000;
export const visualBehaviorBatchMax = 50;

const VISUAL_BEHAVIOR_PATH = '/api/kelvo/v1/platform/visual-behavior/events';

interface CollectorConfig {
  /** Asked at each use. */
  isEnabled: () => boolean;
  randomUuid: () => string | null;
  /** Milliseconds. */
  now: () => number;
  /** In [0, 1). */
  random: () => number;
  clickMetrics: (event: MouseEvent) => ClickMetrics;
  scrollMetrics: () => ScrollMetrics & { width: number };
  send: (batch: VisualBehaviorBatch) => Promise<void>;
  schedule: (work: () => void, delayMs: number) => unknown;
  cancel: (timer: unknown) => void;
}

interface Scrolling {
  startedAt: number;
  lastTop: number | null;
  direction: ScrollDirection;
  depth: number;
  width: number;
}

/**
 * One stay on one page. Its observations share `pageId` and `windowId`, so a visit must be flushed
 * before the next replaces it.
 */
interface Visit {
  pageId: string;
  windowId: string;
  pending: VisualBehaviorObservation[];
  /** What has happened since the last batch. */
  scrolling: Scrolling | null;
}

/** Notes one click in ten and how far a page is scrolled. Whatever fails is forgotten. */
export function createVisualBehaviorCollector(config: CollectorConfig) {
  let lastPath: string | null = null;
  let visit: Visit | null = null;
  let timer: unknown = null;
  let isSending = false;

  function cancelTimer(): void {
    if (timer !== null) config.cancel(timer);
    timer = null;
  }

  function armTimer(): void {
    // A running timer is left as it is: later events join its batch instead of putting it off.
    if (timer !== null || !visit || (visit.pending.length === 0 && !visit.scrolling)) return;
    timer = config.schedule(() => {
      // Cleared before the flush, which may need to arm a new timer while a batch is still under
      // way.
      timer = null;
      flush();
    }, visualBehaviorFlushDelayMs);
  }

  function clearPending(): void {
    cancelTimer();
    if (!visit) return;
    visit.pending = [];
    visit.scrolling = null;
  }

  function scrollObservation({ pageId, scrolling }: Visit): VisualBehaviorObservation | null {
    const observationId = observationIdOf(config.randomUuid());
    if (!scrolling || !observationId) return null;
    // The dwell time runs from the first scroll since the last batch, not from the arrival: a
    // first scroll at 1,000 ms and a flush at 9,000 ms make 8 seconds, bucket `6_15`.
    return {
      kind: 'scroll',
      observationId,
      pageId,
      viewportBucket: viewportWidthBucket(scrolling.width), // not measured here: the next page may be half drawn
      depthBucket: scrolling.depth,
      direction: scrolling.direction,
      dwellBucket: dwellTimeBucket(Math.max(0, (config.now() - scrolling.startedAt) / 1000)),
    };
  }

  // Sends what is pending. Without `force` it waits while another batch is under way and tries
  // again after the delay; with `force` it sends beside it, since the visit is about to end.
  function flush(force = false): void {
    if (!visit) return;
    if (!config.isEnabled()) {
      clearPending();
      return;
    }
    if (isSending && !force) {
      armTimer();
      return;
    }
    cancelTimer();
    // Only the batch that raised `isSending` may lower it. A forced batch that overtakes an
    // earlier one would otherwise clear the flag while the first is still under way.
    const isFirst = !isSending;
    const settle = () => {
      if (isFirst) isSending = false;
    };
    try {
      const scroll = scrollObservation(visit);
      // A full batch of 50 has no room left, and the scroll is dropped.
      if (scroll && visit.pending.length < visualBehaviorBatchMax) visit.pending.push(scroll);
      const observations = visit.pending;
      // Emptied before sending, so that events during the request start a new batch and a failed
      // one isn't sent again.
      visit.pending = [];
      visit.scrolling = null;
      if (observations.length === 0) return;
      isSending = true;
      const { windowId } = visit;
      config.send({ schemaVersion: visualBehaviorSchemaVersion, windowId, observations }).then(settle, settle);
    } catch {
      // `send` may throw before there is a promise; a flag left standing would hold back every
      // later unforced flush.
      settle();
      clearPending();
    }
  }

  function observe(path: string, route: RouteDescriptor | undefined): void {
    if (path === lastPath) return;
    // Must come before the visit is replaced, so that the last events go out under the page they
    // belong to.
    flush(true);
    cancelTimer();
    visit = null;
    lastPath = path;
    if (!config.isEnabled()) return;
    const pageId = visualBehaviorPageId(route);
    const windowId = observationIdOf(config.randomUuid());
    if (pageId && windowId) visit = { pageId, windowId, pending: [], scrolling: null };
  }

  function observeClick(event: MouseEvent): void {
    if (!visit || !config.isEnabled() || config.random() >= clickSampleRate) return;
    const click = buildClickObservation(config.clickMetrics(event), visit.pageId, config.randomUuid());
    if (!click || visit.pending.length >= visualBehaviorBatchMax) return;
    visit.pending.push(click);
    armTimer();
  }

  function observeScroll(): void {
    if (!visit || !config.isEnabled()) return;
    const metrics = config.scrollMetrics();
    const { top } = metrics;
    // With `lastTop` null the first event has no direction. Tops of 300, 500 and 400 on a page
    // with 1,000 pixels to scroll give `none`, `down`, `up`, while the depth goes 30, 50 and stays
    // at 50.
    visit.scrolling ??= { startedAt: config.now(), lastTop: null, direction: 'none', depth: 0, width: 0 };
    const { scrolling } = visit;
    scrolling.width = metrics.width;
    if (scrolling.lastTop !== null && top !== scrolling.lastTop) {
      scrolling.direction = top > scrolling.lastTop ? 'down' : 'up';
    }
    if (Number.isFinite(top)) scrolling.lastTop = top;
    scrolling.depth = Math.max(scrolling.depth, scrollDepthBucket(metrics));
    armTimer();
  }

  return { observe, observeClick, observeScroll, flush, clearPending };
}

export const sendVisualBehaviorBatch = (batch: VisualBehaviorBatch): Promise<void> =>
  sendAnonymously(VISUAL_BEHAVIOR_PATH, batch, null);

let collector: ReturnType<typeof createVisualBehaviorCollector> | undefined;

/** The one collector of the page. */
export function getVisualBehaviorCollector() {
  // A second collector would add its listeners again and count each event twice.
  if (collector) return collector;
  const created = createVisualBehaviorCollector({
    isEnabled: () => !isVisualBehaviorOptedOut(),
    randomUuid: randomUuidV4,
    // Runs on evenly when the system clock is changed, which keeps dwell times right.
    now: () => performance.now(),
    random: Math.random,
    clickMetrics: ({ clientX, clientY }) => ({
      clientX,
      clientY,
      scrollY: window.scrollY,
      width: window.innerWidth,
      height: window.innerHeight,
      documentHeight: document.documentElement.scrollHeight,
    }),
    scrollMetrics: () => ({
      top: window.scrollY,
      // Asked for only when needed: it makes the browser lay out the page at once, amid a change of pages too.
      get height() {
        return document.documentElement.scrollHeight;
      },
      viewportHeight: window.innerHeight,
      width: window.innerWidth,
    }),
    send: sendVisualBehaviorBatch,
    schedule: (work, delayMs) => setTimeout(work, delayMs),
    cancel: (timer) => clearTimeout(timer as number),
  });
  // Capturing at the window sees clicks whose propagation a handler further down stops.
  window.addEventListener('click', created.observeClick, { capture: true, passive: true });
  window.addEventListener('scroll', created.observeScroll, { passive: true });
  window.addEventListener('pagehide', () => created.flush(true));
  // Opting out also discards what was noted before and not yet sent.
  window.addEventListener(visualBehaviorPreferenceEvent, () => {
    if (isVisualBehaviorOptedOut()) created.clearPending();
  });
  collector = created;
  return created;
}
