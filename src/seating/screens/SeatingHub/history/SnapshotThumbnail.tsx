/*
 * Draws a room layout as a small grid of rectangles, one per cell, darker where an active seat
 * stands.
 */
import type { SeatLayout } from '../../../model/solver-records.ts';

const WIDTH = 48;
const HEIGHT = 36;
const GAP = 0.3;

/** The room as a drawing the size of a stamp: seats in use, and those that are not. */
export function SnapshotThumbnail({ layout: { width, height, seats } }: { layout: SeatLayout }) {
  const active = new Set(seats.filter((seat) => seat.active).map(({ row, column }) => `${row} ${column}`));
  // Rows and columns count from 1, as in the seats. In a room 8 wide, index 10 gives row 2, column
  // 3, drawn at x 2.15 with a width of 0.7, so neighbours stay 0.3 apart.
  const cells = Array.from({ length: width * height }, (_, index) => [
    Math.floor(index / width) + 1,
    (index % width) + 1,
  ]);
  return (
    <svg
      role="img"
      aria-label="座位排布缩略图"
      width={WIDTH}
      height={HEIGHT}
      viewBox={`0 0 ${width} ${height}`}
      preserveAspectRatio="none"
      className="rounded-stamp border border-line bg-sheet p-1"
    >
      {cells.map(([row = 1, column = 1]) => (
        <rect
          key={`${row} ${column}`}
          x={column - 1 + GAP / 2}
          y={row - 1 + GAP / 2}
          width={1 - GAP}
          height={1 - GAP}
          className={active.has(`${row} ${column}`) ? 'fill-ink-3/50' : 'fill-line'}
        />
      ))}
    </svg>
  );
}
