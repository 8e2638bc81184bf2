import { classNames } from '#core/kit/class-names.ts';
import {
  detectAisleColumns,
  formatSeatPosition,
  seatGridColumnStart,
  seatGridColumnTracks,
  seatToneForColumn,
} from '../../../model/seat-grid.ts';
import { SEAT_TONE_LOOKS } from '../../../parts/seat-tones.ts';
import type { SeatCanvasProps } from './seat-canvas.ts';

interface SeatGridCanvasProps extends SeatCanvasProps {
  selectedLine?: { axis: 'row' | 'column'; index: number } | null;
  selectionMode?: 'source' | 'target' | null;
  /** Row and column numbers can be pressed. */
  lineSelectionEnabled?: boolean;
  hiddenSeatIds?: readonly string[];
  showRowNumbers?: boolean;
  showColumnNumbers?: boolean;
  /** Seats take the colour of their group, not of their section. */
  groupTones?: boolean;
  onSelectionChange?(seatIds: readonly string[]): void;
  onLineSelect?(axis: 'row' | 'column', index: number): void;
  onLineDrop?(axis: 'row' | 'column', from: number, to: number): void;
  onToggleAisle?(column: number): void;
  onMoveAisle?(from: number, to: number): void;
}

/** A classroom: seats in rows and columns, and the podium. */
export function SeatGridCanvas({ layout, assignmentBySeat, studentById }: SeatGridCanvasProps) {
  const aisles = detectAisleColumns(layout);
  return (
    <div
      className="grid gap-y-2 overflow-x-auto p-5"
      style={{ gridTemplateColumns: seatGridColumnTracks(layout.width, aisles) }}
    >
      {layout.seats.map(({ seatId, row, column }) => {
        const student = studentById.get(assignmentBySeat.get(seatId)?.studentId ?? '');
        const look = SEAT_TONE_LOOKS[seatToneForColumn(column, aisles)];
        return (
          <div
            key={seatId}
            className={classNames(
              'grid h-14 place-items-center rounded-control border',
              student ? look.seat : look.empty,
            )}
            style={{ gridRow: row, gridColumn: seatGridColumnStart(column, layout.width) }}
          >
            {student?.displayName ?? formatSeatPosition(row, column)}
          </div>
        );
      })}
    </div>
  );
}
