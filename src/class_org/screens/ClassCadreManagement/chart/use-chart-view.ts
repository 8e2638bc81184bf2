/*
 * Keeps the zoom and place of the chart in its box, and measures the box as it changes size. Until
 * the user zooms, moves or fits, the view is worked out anew from the measured sizes; after that
 * the chosen view holds. Wheel, buttons, dragging and `reveal` all change it through the same
 * function, and scale and corner are derived from it on each render.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useLatest } from '#core/use-latest.ts';
import { beginView, type ChartView, cornerOf, FITTED, scaleOf, zoomBy } from '../../../model/cadre/chart-view.ts';

const WHEEL_STEP = 1.1;
/** A trackpad sends dozens of small steps a second. */
const WHEEL_PAUSE_MS = 50;
/**
 * Pixels left free between a revealed part and the edge of the box.
 */
const MARGIN = 16;

const sizeOf = ({ clientWidth: width, clientHeight: height }: Element) => ({ width, height });

/** Zoom and place of a drawing in the box that shows it. */
export function useChartView(drawing: { width: number; height: number }) {
  const box = useRef<HTMLDivElement>(null);
  const [viewport, setViewport] = useState({ width: 0, height: 0 });
  const [chosen, setChosen] = useState<ChartView | null>(null);
  const view = chosen ?? beginView(viewport, drawing);
  // A ref, because noting the time of a step needs no new render.
  const lastWheel = useRef(0);

  // Works from the former state and not from `view`, so several changes before the next render add
  // up.
  const change = (make: (former: ChartView) => ChartView) =>
    setChosen((former) => make(former ?? beginView(viewport, drawing)));
  // Without an anchor, as from a button, the zoom is centred on the middle of the box.
  const zoom = (factor: number, anchor = { x: viewport.width / 2, y: viewport.height / 2 }) =>
    change((former) => zoomBy(former, factor, anchor, viewport, drawing));

  const turnWheel = useLatest((event: WheelEvent) => {
    event.preventDefault();
    // Steps inside the pause are dropped, but only after `preventDefault`, or the page would
    // scroll with them.
    if (event.deltaY === 0 || event.timeStamp - lastWheel.current < WHEEL_PAUSE_MS) return;
    lastWheel.current = event.timeStamp;
    const { left, top } = (event.currentTarget as Element).getBoundingClientRect();
    // The anchor is counted from the corner of the box, not of the window, so that the point under
    // the pointer can serve as the centre.
    zoom(event.deltaY < 0 ? WHEEL_STEP : 1 / WHEEL_STEP, { x: event.clientX - left, y: event.clientY - top });
  });

  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    setViewport(sizeOf(element)); // the observer speaks up only after the first picture
    const measure = new ResizeObserver(() => setViewport(sizeOf(element)));
    measure.observe(element);
    element.addEventListener('wheel', turnWheel, { passive: false }); // it keeps the page from scrolling
    return () => {
      measure.disconnect();
      element.removeEventListener('wheel', turnWheel);
    };
  }, [turnWheel]);

  return {
    box,
    view,
    scale: scaleOf(view, viewport, drawing),
    corner: cornerOf(view, viewport, drawing),
    zoom,
    fit: () => setChosen(FITTED),
    moveTo: (x: number, y: number) => change((former) => ({ ...former, x, y })),
    /** Moves the drawing as far as it takes to see a part of it whole. */
    reveal(part: Element) {
      if (!box.current) return;
      const [frame, target] = [box.current.getBoundingClientRect(), part.getBoundingClientRect()];
      // How far to shift along one axis, 0 if the part is already in sight. In a frame from 0 to
      // 500, a part from 520 to 600 gives 500 - 16 - 600 = -116, and one starting at -30 gives 16
      // + 30 = 46.
      const shift = (start: number, end: number, from: number, to: number) =>
        start < from + MARGIN ? from + MARGIN - start : Math.min(0, to - MARGIN - end);
      const x = shift(target.left, target.right, frame.left, frame.right);
      const y = shift(target.top, target.bottom, frame.top, frame.bottom);
      if (x || y) change((former) => ({ ...former, x: former.x + x, y: former.y + y }));
    },
  };
}
