/*
 * Works out where a text layer goes and how large it becomes while it is dragged. Boxes and points
 * are in page units, while a layer's own `x` and `y` are percentages of the page. Both results are
 * computed from the state at the start of the drag, so passing that same start on each pointer
 * move keeps rounding and clamping from adding up.
 */
import { fontSizes, type PosterTextElement, strokeWidths } from './poster-document.ts';

/** A layer's box, in page units. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

export const handles = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const;
export type Handle = (typeof handles)[number];

const clamp = (value: number, { min, max }: { min: number; max: number }) => Math.min(max, Math.max(min, value));
const percents = { min: 0, max: 100 };

const isWest = (handle: Handle) => handle.endsWith('w');
const isEast = (handle: Handle) => handle.endsWith('e');
const isNorth = (handle: Handle) => handle.startsWith('n');
const isSouth = (handle: Handle) => handle.startsWith('s');

export function handlePoint({ x, y, width, height }: Box, handle: Handle): Point {
  return {
    x: isWest(handle) ? x : isEast(handle) ? x + width : x + width / 2,
    y: isNorth(handle) ? y : isSouth(handle) ? y + height : y + height / 2,
  };
}

/**
 * On a page 800 wide, a drag of 80 to the right adds 10 to `x`; from 95 it stops at 100.
 */
export function movedLayer(start: PosterTextElement, from: Point, to: Point, page: { width: number; height: number }) {
  return {
    x: clamp(start.x + ((to.x - from.x) / page.width) * 100, percents),
    y: clamp(start.y + ((to.y - from.y) / page.height) * 100, percents),
  };
}

/** How far the handle has been drawn from the opposite corner or edge, as a multiple of where it began. */
function stretch(box: Box, handle: Handle, { x, y }: Point): number {
  const begun = handlePoint(box, handle);
  const fixed = {
    x: isWest(handle) ? box.x + box.width : box.x,
    y: isNorth(handle) ? box.y + box.height : box.y,
  };
  if (handle === 'n' || handle === 's') return Math.abs(y - fixed.y) / box.height;
  if (handle === 'e' || handle === 'w') return Math.abs(x - fixed.x) / box.width;
  // A 30 by 40 box has a diagonal of 50; its corner drawn to a distance of 100 gives 2.
  return Math.hypot(x - fixed.x, y - fixed.y) / Math.hypot(begun.x - fixed.x, begun.y - fixed.y);
}

/** Letters, their distance and their stroke grow together, about the layer's anchor. */
export function scaledLayer(start: PosterTextElement, box: Box, handle: Handle, to: Point) {
  // The factor itself is limited, so spacing and stroke stop changing once the letters reach their
  // smallest or largest size.
  const factor = clamp(stretch(box, handle, to), {
    min: fontSizes.min / start.fontSize,
    max: fontSizes.max / start.fontSize,
  });
  return {
    fontSize: clamp(start.fontSize * factor, fontSizes),
    letterSpacing: clamp(start.letterSpacing * factor, strokeWidths),
    strokeWidth: clamp(start.strokeWidth * factor, strokeWidths),
  };
}
