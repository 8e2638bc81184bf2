import { useEffect, useRef, useState } from 'react';
import { useLatest } from '#core/use-latest.ts';
import { type ChartView, cornerOf, FITTED, scaleOf, zoomBy } from '../../../model/cadre/chart-view.ts';

const WHEEL_STEP = 1.1;
/** A trackpad sends dozens of small steps a second. */
const WHEEL_PAUSE_MS = 50;
const MARGIN = 16;
/** A phone: fitted in there, a chart can't be read. It begins at its top, as large as this. */
const NARROW = 480;
const READABLE = 0.75;

const sizeOf = ({ clientWidth: width, clientHeight: height }: Element) => ({ width, height });

/** Zoom and place of a drawing in the box that shows it. */
export function useChartView(drawing: { width: number; height: number }) {
  const box = useRef<HTMLDivElement>(null);
  const [viewport, setViewport] = useState({ width: 0, height: 0 });
  const [view, setView] = useState<ChartView>(FITTED);
  const lastWheel = useRef(0);

  const zoom = (factor: number, anchor = { x: viewport.width / 2, y: viewport.height / 2 }) =>
    setView((former) => zoomBy(former, factor, anchor, viewport, drawing));

  const turnWheel = useLatest((event: WheelEvent) => {
    event.preventDefault();
    if (event.deltaY === 0 || event.timeStamp - lastWheel.current < WHEEL_PAUSE_MS) return;
    lastWheel.current = event.timeStamp;
    const { left, top } = (event.currentTarget as Element).getBoundingClientRect();
    zoom(event.deltaY < 0 ? WHEEL_STEP : 1 / WHEEL_STEP, { x: event.clientX - left, y: event.clientY - top });
  });

  const beginReadable = useLatest((width: number) => {
    const overhang = drawing.width * READABLE - width;
    if (width < NARROW && overhang > 0) setView({ zoom: READABLE, x: -overhang / 2, y: 0 });
  });

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const measure = new ResizeObserver(() => setViewport(sizeOf(element)));
    measure.observe(element);
    beginReadable(sizeOf(element).width);
    element.addEventListener('wheel', turnWheel, { passive: false }); // it keeps the page from scrolling
    return () => {
      measure.disconnect();
      element.removeEventListener('wheel', turnWheel);
    };
  }, [turnWheel, beginReadable]);

  return {
    box,
    view,
    scale: scaleOf(view, viewport, drawing),
    corner: cornerOf(view, viewport, drawing),
    zoom,
    fit: () => setView(FITTED),
    moveTo: (x: number, y: number) => setView((former) => ({ ...former, x, y })),
    /** Moves the drawing as far as it takes to see a part of it whole. */
    reveal(part: Element) {
      if (!box.current) return;
      const [frame, target] = [box.current.getBoundingClientRect(), part.getBoundingClientRect()];
      const shift = (start: number, end: number, from: number, to: number) =>
        start < from + MARGIN ? from + MARGIN - start : Math.min(0, to - MARGIN - end);
      const x = shift(target.left, target.right, frame.left, frame.right);
      const y = shift(target.top, target.bottom, frame.top, frame.bottom);
      if (x || y) setView((former) => ({ ...former, x: former.x + x, y: former.y + y }));
    },
  };
}
