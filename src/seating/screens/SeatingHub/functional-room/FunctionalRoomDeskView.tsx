import { classNames } from '#core/kit/class-names.ts';
import type { DeskShape, FunctionalRoomDesk } from '../../../model/room-desks.ts';
import { seatToneForGroup } from '../../../model/seat-grid.ts';
import { SeatCard } from '../chart/SeatCard.tsx';
import { KEYBOARD_HELP_ID, type SeatCanvasProps, studentOnSeat } from '../chart/seat-canvas.ts';
import { DeskOutline } from './DeskOutline.tsx';
import { CELL_PX, MARGIN_PX } from './room-canvas-size.ts';

const SEAT_GAP_PX = 4;
/** A desk for one shows above its seat. */
const SINGLE_TOP_PX = 16;

/** Between the seats, reaching below them. */
const TOPS: Record<DeskShape, string> = {
  hexagon: 'inset-x-[22%] inset-y-[16%]',
  octagon: 'inset-[15%]',
  pair: 'inset-x-[16%] inset-y-0',
  single: 'inset-x-2 top-0 h-6 leading-4',
  unknown: 'inset-x-2 inset-y-[12%]',
};

/** A desk with its seats around it. The teacher sees it turned half round, where it stands. */
export function FunctionalRoomDeskView({
  desk,
  number,
  movesDesks,
  isSelected,
  targets,
  dragged,
  ...seats
}: SeatCanvasProps & {
  desk: FunctionalRoomDesk;
  number: number;
  movesDesks: boolean;
  isSelected: boolean;
  targets: readonly string[];
  dragged: readonly string[];
}) {
  const { assignmentBySeat, viewMode, editable = false, selectedSeatId, selectedSeatIds = [] } = seats;
  const movesStudents = editable && !movesDesks;
  const { id, shape, label, capacity, width, height } = desk;
  const above = shape === 'single' ? SINGLE_TOP_PX : SEAT_GAP_PX;
  const isTurned = viewMode === 'teacher';
  const placeOf = (seat: { x: number; y: number }) => {
    const [x, y] = [seat.x - desk.x, seat.y - desk.y];
    return isTurned ? { x: width - 1 - x, y: height - 1 - y } : { x, y };
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      role="group"
      aria-label={`第 ${number} 张桌，${label}，${capacity} 个座位`}
      data-desk-id={id}
      draggable={movesDesks}
      className={classNames(
        'absolute rounded-sheet print:outline-none',
        movesDesks && 'cursor-move hover:outline-2 hover:outline-line-strong',
        isSelected && 'outline-2 outline-primary hover:outline-primary',
      )}
      style={{
        left: MARGIN_PX.side + desk.x * CELL_PX,
        top: MARGIN_PX.top + desk.y * CELL_PX,
        width: width * CELL_PX,
        height: height * CELL_PX,
      }}
    >
      <div className={classNames('absolute grid place-items-center text-ink-3 text-note', TOPS[shape])}>
        <DeskOutline shape={shape} className="absolute size-full" />
        <span className={classNames('relative', shape === 'single' && 'self-start text-badge')}>
          {capacity === 1 ? '单人桌' : `${capacity} 人桌`}
        </span>
      </div>
      {desk.seats.map((seat, index) => {
        const { seatId, active } = seat;
        const { x, y } = placeOf(seat);
        return (
          <div
            key={seatId}
            className={classNames('absolute rounded-control bg-sheet', movesDesks && 'pointer-events-none')}
            style={{
              left: x * CELL_PX + SEAT_GAP_PX,
              top: y * CELL_PX + above,
              width: CELL_PX - 2 * SEAT_GAP_PX,
              height: CELL_PX - above - SEAT_GAP_PX,
            }}
          >
            <SeatCard
              {...studentOnSeat(seatId, seats)}
              seatId={seatId}
              isActive={active}
              position={`${number}-${index + 1}`}
              spokenPosition={`第 ${number} 张桌第 ${index + 1} 座`}
              tone={seatToneForGroup(id)}
              isEditable={movesStudents}
              isDraggable={movesStudents && active && assignmentBySeat.has(seatId)}
              isSelected={movesStudents && (seatId === selectedSeatId || selectedSeatIds.includes(seatId))}
              isTarget={targets.includes(seatId)}
              isDragged={dragged.includes(seatId)}
              describedBy={movesStudents ? KEYBOARD_HELP_ID : undefined}
            />
          </div>
        );
      })}
    </div>
  );
}
