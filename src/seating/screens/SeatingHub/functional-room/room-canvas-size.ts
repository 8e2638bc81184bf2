import type { SeatLayout } from '../../../model/solver-records.ts';

/** One seat width of the canvas. */
export const CELL_PX = 76;
/** Around the desks; the one on top reads 教室前方. */
export const MARGIN_PX = { side: 16, top: 32 };
const LEAST_CELLS = 5;

export const roomCanvasSize = ({ width, height }: SeatLayout) => ({
  width: Math.max(width, LEAST_CELLS) * CELL_PX + 2 * MARGIN_PX.side,
  height: Math.max(height, LEAST_CELLS) * CELL_PX + MARGIN_PX.top + MARGIN_PX.side,
});
