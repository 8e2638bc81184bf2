import {
  detectAisleColumns,
  displayColumnNumber,
  hasPodiumSideSeats,
  seatGridColumnStart,
  seatGridColumnTracks,
} from './seat-grid.ts';
import type { SeatLayout, SeatNode } from './solver-records.ts';

// Where everything of a classroom stands on the chart. A line of seats is one row or column of the room; its place is a
// line of the drawn grid, in which gaps and aisles have tracks of their own.

interface ChartView {
  /** The teacher looks from the podium: her room is turned half round. */
  isMirrored: boolean;
  showRowNumbers: boolean;
  showColumnNumbers: boolean;
}

interface Placed {
  row: number;
  column: number;
}

/** All lists are in the order in which they are seen. */
export interface ChartPlaces {
  seats: (Placed & { seat: SeatNode })[];
  podium: Placed & { columnEnd: number };
  /** Left and right of it as seen. */
  podiumSeats: (Placed & { seat: SeatNode })[];
  rowNumbers: { number: number; row: number }[];
  columnNumbers: { number: number; column: number }[];
  /** Between two columns of seats; `afterColumn` is the one that an aisle there belongs to. */
  gaps: { afterColumn: number; column: number; isAisle: boolean }[];
  /** The first line of the seats and the one behind them. */
  seatRows: { start: number; end: number };
}

const besidePodium = ({ row, orientation }: SeatNode) =>
  row === 1 && (orientation === 'left' || orientation === 'right');

export function placeOnChart(
  layout: SeatLayout,
  { isMirrored, showRowNumbers, showColumnNumbers }: ChartView,
): ChartPlaces {
  const { width, height, seats } = layout;
  const firstRow = showColumnNumbers ? 2 : 1;
  const beforeColumns = showRowNumbers ? 1 : 0;
  const podiumRow = isMirrored ? firstRow + height : firstRow;
  const seatRows = isMirrored ? firstRow : firstRow + 1;
  const rowOf = (row: number) => seatRows + displayColumnNumber(row, height, isMirrored) - 1;
  const columnOf = (column: number) => beforeColumns + seatGridColumnStart(column, width, isMirrored);
  /** Of a place counted from the left as seen. */
  const columnAt = (place: number) => beforeColumns + seatGridColumnStart(place, width);

  const isNarrow = width < 3;
  const span = isNarrow ? width : width === 3 ? 1 : 2;
  const leftSlot = Math.max(1, Math.floor((width - span - 2) / 2) + 1);
  const podiumStart = isNarrow ? 1 : leftSlot + 1;
  const [podium, rightSlot] = [columnAt(podiumStart), isNarrow ? width : podiumStart + span];

  const podiumSeats = hasPodiumSideSeats(layout) ? seats.filter(besidePodium) : [];
  const slotOf = ({ orientation }: SeatNode) => ((orientation === 'left') === isMirrored ? rightSlot : leftSlot);
  const bySight = (a: Placed, b: Placed) => a.row - b.row || a.column - b.column;
  const aisles = detectAisleColumns(layout);
  return {
    seats: seats
      .filter((seat) => !podiumSeats.includes(seat))
      .map((seat) => ({ seat, row: rowOf(seat.row), column: columnOf(seat.column) }))
      .sort(bySight),
    podium: { row: podiumRow, column: podium, columnEnd: podium + 2 * span - 1 },
    podiumSeats: podiumSeats.map((seat) => ({ seat, row: podiumRow, column: columnAt(slotOf(seat)) })).sort(bySight),
    rowNumbers: showRowNumbers ? numbersTo(height, isMirrored).map((number) => ({ number, row: rowOf(number) })) : [],
    columnNumbers: showColumnNumbers
      ? numbersTo(width, isMirrored).map((number) => ({ number, column: columnOf(number) }))
      : [],
    gaps: numbersTo(width - 1, isMirrored).map((afterColumn) => {
      const place = isMirrored ? width - afterColumn : afterColumn;
      return { afterColumn, column: columnAt(place) + 1, isAisle: aisles.has(afterColumn) };
    }),
    seatRows: { start: seatRows, end: seatRows + height },
  };
}

const numbersTo = (last: number, isMirrored: boolean) =>
  Array.from({ length: last }, (_, index) => (isMirrored ? last - index : index + 1));

const SEAT = { least: 78, most: 92, height: 58 };
const GAP = 8;
const LEAST_AISLE = 36;
const NUMBERS = { width: 64, height: 32 };

/** The tracks of the grid: at their own size, and as shares of a box that they fill, with and without the numbers. */
export function chartTracks(layout: SeatLayout, { isMirrored, showRowNumbers, showColumnNumbers }: ChartView) {
  const { width, height } = layout;
  const aisles = detectAisleColumns(layout);
  const columns = (options: { seatTrack: string; regularGapTrack: string }) =>
    seatGridColumnTracks(width, aisles, {
      ...options,
      aisleGapTrack: `minmax(${LEAST_AISLE}px, 0.7fr)`,
      mirrored: isMirrored,
    });
  const own = columns({ seatTrack: `minmax(${SEAT.least}px, ${SEAT.most}px)`, regularGapTrack: `${GAP}px` });
  const shared = columns({ seatTrack: 'minmax(0, 1fr)', regularGapTrack: 'minmax(4px, 0.08fr)' });
  const sharedRows = `repeat(${height + 1}, minmax(0, 1fr))`;
  const beforeColumns = (track: string) => (showRowNumbers ? `${track} ` : '');
  const beforeRows = (track: string) => (showColumnNumbers ? `${track} ` : '');

  const gaps = (width - 1 - aisles.size) * GAP + aisles.size * LEAST_AISLE + (showRowNumbers ? NUMBERS.width : 0);
  return {
    columns: beforeColumns(`${NUMBERS.width}px`) + own,
    rows: `${beforeRows(`${NUMBERS.height}px`)}repeat(${height + 1}, ${SEAT.height}px)`,
    filling: {
      columns: beforeColumns(`${NUMBERS.width}px`) + shared,
      rows: beforeRows(`${NUMBERS.height}px`) + sharedRows,
    },
    printed: { columns: beforeColumns('0px') + shared, rows: beforeRows('0px') + sharedRows },
    leastWidth: width * SEAT.least + gaps,
    mostWidth: width * SEAT.most + gaps,
    height: (height + 1) * SEAT.height + height * GAP + (showColumnNumbers ? NUMBERS.height + GAP : 0),
  };
}
