/** How a drawing is looked at through its viewport: moved by `x` and `y`, and fitted in unless a zoom was chosen. */
export interface ChartView {
  zoom: number | null;
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

export const FITTED: ChartView = { zoom: null, x: 0, y: 0 };
export const LEAST_ZOOM = 0.1;
export const MOST_ZOOM = 2;
const LEAST_FIT = 0.05;
const MARGIN = 32;

export function scaleOf({ zoom }: ChartView, viewport: Size, drawing: Size): number {
  if (zoom !== null) return zoom;
  if (!viewport.width || !viewport.height) return 1;
  const fit = Math.min((viewport.width - MARGIN) / drawing.width, (viewport.height - MARGIN) / drawing.height);
  return Math.max(LEAST_FIT, Math.min(1, fit));
}

/** A phone: fitted in there, a chart can't be read. It begins with the middle of its top, as large as this. */
const NARROW = 480;
const READABLE = 0.75;

export function beginView(viewport: Size, drawing: Size): ChartView {
  const overhang = drawing.width * READABLE - viewport.width;
  const isPhone = viewport.width > 0 && viewport.width < NARROW;
  return isPhone && overhang > 0 ? { zoom: READABLE, x: -overhang / 2, y: 0 } : FITTED;
}

const centring = (viewport: Size, drawing: Size, scale: number) =>
  Math.max(0, (viewport.width - drawing.width * scale) / 2);

/** Where the drawing's upper left corner lies in the viewport. */
export const cornerOf = (view: ChartView, viewport: Size, drawing: Size) => ({
  left: centring(viewport, drawing, scaleOf(view, viewport, drawing)) + view.x,
  top: view.y,
});

/** What lies at `anchor` in the viewport stays there. */
export function zoomBy(
  view: ChartView,
  factor: number,
  anchor: { x: number; y: number },
  viewport: Size,
  drawing: Size,
): ChartView {
  const before = scaleOf(view, viewport, drawing);
  const zoom = Math.min(MOST_ZOOM, Math.max(LEAST_ZOOM, before * factor));
  const [left, top] = [anchor.x - centring(viewport, drawing, before) - view.x, anchor.y - view.y];
  return {
    zoom,
    x: anchor.x - centring(viewport, drawing, zoom) - (left * zoom) / before,
    y: anchor.y - (top * zoom) / before,
  };
}
