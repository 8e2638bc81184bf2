import type { CSSProperties } from 'react';

/** How much smaller a card has to be printed to fit on one page; read by `timetable-print.css`. */
export const printScale = (rows: number, rowHeight: number): CSSProperties =>
  ({ '--timetable-print-scale': Math.min(1, 194 / (44 + rows * rowHeight)) }) as CSSProperties;
