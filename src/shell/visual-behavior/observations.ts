/*
 * Turns raw measurements into the coarse values that may be sent, and defines the shape of a
 * batch. The functions keep no state: the collector measures, calls them, and gathers the results.
 * Ids and click measurements that don't hold up give null, which tells the caller to drop the
 * observation, while the bucket functions fall back to their lowest step.
 */
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { telemetryPageId } from '#core/telemetry/page-id.ts';

export type ViewportBucket = 'narrow' | 'standard' | 'wide';
export type ScrollDirection = 'none' | 'up' | 'down';
export type DwellBucket = '0_5' | '6_15' | '16_30' | '31_plus';

/** Where somebody clicked or how far they scrolled: in coarse cells, without a trace of who it was. */
export type VisualBehaviorObservation =
  | {
      kind: 'click';
      observationId: string;
      pageId: string;
      viewportBucket: ViewportBucket;
      xBucket: number;
      yBucket: number;
    }
  | {
      kind: 'scroll';
      observationId: string;
      pageId: string;
      viewportBucket: ViewportBucket;
      depthBucket: number;
      direction: ScrollDirection;
      dwellBucket: DwellBucket;
    };

export const visualBehaviorSchemaVersion = 1;

export interface VisualBehaviorBatch {
  schemaVersion: typeof visualBehaviorSchemaVersion;
  /** Made anew for each visit of a page. */
  windowId: string;
  observations: VisualBehaviorObservation[];
}

export interface ClickMetrics {
  clientX: number;
  clientY: number;
  scrollY: number;
  width: number;
  height: number;
  documentHeight: number;
}

export interface ScrollMetrics {
  top: number;
  height: number;
  viewportHeight: number;
}

/** The pages that are observed, in the order in which the operators' console offers them. */
export const visualBehaviorPageIds = Object.freeze([
  'workbench.home',
  'tools.timer',
  'tools.calendar',
  'tools.courseware',
  'tools.display',
  'tools.countdown',
  'affairs.todo-calendar',
  'tools.personal-timetable',
  'global.notifications',
  'global.docs',
]);

/**
 * Null, and so no visit, unless the route asks to be observed and lies outside the public shell.
 */
export function visualBehaviorPageId(route: RouteDescriptor | undefined): string | null {
  return route?.visualBehavior && route.shell !== 'public' ? telemetryPageId(route) : null;
}

const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** In lower case; null for anything else than a version-4 UUID. */
export const observationIdOf = (id: string | null): string | null => (id && UUID_V4.test(id) ? id.toLowerCase() : null);

export function viewportWidthBucket(width: number): ViewportBucket {
  // Written as a negation so that `NaN` counts as narrow too.
  if (!(width > 639)) return 'narrow';
  return width <= 1279 ? 'standard' : 'wide';
}

/**
 * The far edge belongs to the last cell: a fraction of 1 with 20 cells gives 20, which is cut to
 * 19.
 */
export const gridBucketIndex = (fraction: number, cells: number): number =>
  Math.min(cells - 1, Math.max(0, Math.trunc(fraction * cells)));

export function buildClickObservation(
  metrics: ClickMetrics,
  pageId: string | null,
  id: string | null,
): VisualBehaviorObservation | null {
  const observationId = observationIdOf(id);
  const { clientX, clientY, width, height, documentHeight } = metrics;
  if (!observationId || !pageId || !Object.values(metrics).every(Number.isFinite)) return null;
  // Rejects points outside the viewport, and sizes that can't be divided by.
  if (width <= 0 || height <= 0 || clientX < 0 || clientX > width || clientY < 0 || clientY > height) return null;
  // Some browsers report a negative position while the page bounces at its top.
  const scrollY = Math.max(0, metrics.scrollY);
  // Across, the cell is a share of the viewport; down, of the whole document. A click at 250 of
  // 1,000 gives `xBucket` 5. At 400 in a viewport of 800, scrolled by 1,200 in a document of
  // 3,200, it gives 1,600 / 3,200 and `yBucket` 20.
  return {
    kind: 'click',
    observationId,
    pageId,
    viewportBucket: viewportWidthBucket(width),
    xBucket: gridBucketIndex(clientX / width, 20),
    yBucket: gridBucketIndex((scrollY + clientY) / Math.max(height, documentHeight, height + scrollY), 40),
  };
}

/** In steps of ten percent. */
export function scrollDepthBucket(metrics: ScrollMetrics): number {
  const { top, height, viewportHeight } = metrics;
  const canScroll = Object.values(metrics).every(Number.isFinite) && height > viewportHeight;
  // A page that fits its viewport has no distance to scroll, so the division below never meets
  // zero.
  if (!canScroll || top <= 0) return 0;
  // A top of 450 with 1,200 pixels to scroll is 0.375, which rounds to 40.
  return Math.min(100, Math.round((top / (height - viewportHeight)) * 10) * 10);
}

export function dwellTimeBucket(seconds: number): DwellBucket {
  // Upper bounds are inclusive: 5 seconds is still `0_5`, and 5.1 is already `6_15`.
  if (!(seconds > 5)) return '0_5';
  if (seconds <= 15) return '6_15';
  return seconds <= 30 ? '16_30' : '31_plus';
}
