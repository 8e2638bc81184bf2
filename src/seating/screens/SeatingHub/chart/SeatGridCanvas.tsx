/*
 * Lays out a classroom as a CSS grid and turns what is done to it into callbacks. Places and track
 * sizes are computed from the layout and the view, and elements take their cells from them, not
 * from their order in the markup. Seat events are heard on the outer element: `useSeatGestures`
 * holds the running drag, and `useSeatPointer` steers that same drag for finger and pen and draws
 * the selection box. Rows, columns and aisles each have a drag state of their own. Assignments
 * aren't changed here, only reported on through the props.
 */
import { type CSSProperties, useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { chartTracks, placeOnChart } from '../../../model/chart-places.ts';
import {
  detectAisleColumns,
  formatSeatPosition,
  isPodiumSeat,
  seatToneForColumn,
  seatToneForGroup,
} from '../../../model/seat-grid.ts';
import type { SeatNode } from '../../../model/solver-records.ts';
import { AisleHandle } from './AisleHandle.tsx';
import { DRAG_TYPES } from './drag-types.ts';
import { FittedRoom } from './FittedRoom.tsx';
import { LineNumber } from './LineNumber.tsx';
import { SeatCard } from './SeatCard.tsx';
import { KEYBOARD_HELP_ID, type SeatCanvasProps, studentOnSeat } from './seat-canvas.ts';
import { useNumberDrag } from './use-number-drag.ts';
import { useSeatGestures } from './use-seat-gestures.ts';
import { useSeatPointer } from './use-seat-pointer.ts';

interface SeatGridCanvasProps extends SeatCanvasProps {
  /**
   * `index` is compared with the number on the button and with a seat's own row or column, so all
   * of them must count alike.
   */
  selectedLine?: { axis: 'row' | 'column'; index: number } | null;
  /**
   * Any mode lets a press on an unselected seat begin a box, and leaves only highlighted seats
   * draggable. The two modes differ in what a box reports.
   */
  selectionMode?: 'source' | 'target' | null;
  /** Row and column numbers can be pressed. */
  lineSelectionEnabled?: boolean;
  /**
   * A hidden seat leaves its cell blank; the others don't move up, since their cells are explicit.
   */
  hiddenSeatIds?: readonly string[];
  showRowNumbers?: boolean;
  showColumnNumbers?: boolean;
  /** Seats take the colour of their group, not of their section. */
  groupTones?: boolean;
  onSelectionChange?(seatIds: readonly string[]): void;
  onLineSelect?(axis: 'row' | 'column', index: number): void;
  onLineDrop?(axis: 'row' | 'column', from: number, to: number): void;
  /** Without it the gaps between the columns stay as they are. */
  onToggleAisle?(column: number): void;
  onMoveAisle?(from: number, to: number): void;
}

/** A classroom: seats in rows and columns, and the podium. */
export function SeatGridCanvas(props: SeatGridCanvasProps) {
  const { layout, assignmentBySeat, zoom, fillsBox, viewMode, editable = false } = props;
  const { selectedSeatId, selectedSeatIds = [], selectedLine, selectionMode, hiddenSeatIds = [] } = props;
  const { lineSelectionEnabled = editable, showRowNumbers = false, showColumnNumbers = false } = props;
  const { groupTones, onSeatClick, onSeatDragEnd, onSelectionChange, onToggleAisle } = props;

  const isMirrored = viewMode === 'teacher';
  // A drag redraws this component at each new target, and the memo spares the layout work then. It
  // compares `layout` by identity, so a layout changed in place would keep its old places.
  const { places, tracks, aisles } = useMemo(() => {
    const view = { isMirrored, showRowNumbers, showColumnNumbers };
    return {
      places: placeOnChart(layout, view),
      tracks: chartTracks(layout, view),
      aisles: detectAisleColumns(layout),
    };
  }, [layout, isMirrored, showRowNumbers, showColumnNumbers]);

  const gestures = useSeatGestures(props);
  const pointer = useSeatPointer({
    editable,
    isSelecting: Boolean(selectionMode),
    // Asks for the highlighted seats only, not `selectedSeatId`: a finger on a highlighted seat
    // moves the students instead of scrolling.
    isSelected: (seatId) => selectedSeatIds.includes(seatId),
    drag: gestures,
    onSeatClick,
    // Runs when the pointer is released, long after `besidePodium` below has been set.
    onBox: (cards) => {
      // Seats beside the podium never join a box, even with their middle inside it.
      const boxed = cards.map((card) => card.dataset.seatId ?? '').filter((seatId) => !besidePodium.has(seatId));
      // With three students on five boxed seats, a target selection reports five seats, any other
      // three.
      onSelectionChange?.(selectionMode === 'target' ? boxed : boxed.filter((seatId) => assignmentBySeat.has(seatId)));
    },
    onDragEnd: onSeatDragEnd,
  });
  // Each hook remembers only its own drag, so a row number dropped on a column number does
  // nothing.
  const rowDrag = useNumberDrag(DRAG_TYPES.row, (from, to) => props.onLineDrop?.('row', from, to));
  const columnDrag = useNumberDrag(DRAG_TYPES.column, (from, to) => props.onLineDrop?.('column', from, to));
  const aisleDrag = useNumberDrag(DRAG_TYPES.aisle, props.onMoveAisle);

  const besidePodium = new Set(places.podiumSeats.map(({ seat }) => seat.seatId));
  const drawSeat = ({ seat, row, column }: { seat: SeatNode; row: number; column: number }) => {
    const { seatId, active } = seat;
    if (hiddenSeatIds.includes(seatId)) return null;
    const isHighlighted = selectedSeatIds.includes(seatId);
    const student = studentOnSeat(seatId, props);
    // Seats beside the podium stay out of a selected line, even where their row or column equals
    // its index.
    const isOnLine = selectedLine && !besidePodium.has(seatId) && seat[selectedLine.axis] === selectedLine.index;
    return (
      <div
        key={seatId}
        // Where the podium takes the whole width, they sit at its ends.
        className={classNames(
          'min-w-0',
          layout.width < 3 && besidePodium.has(seatId) ? 'z-1 w-2/5 bg-sheet' : 'w-full',
          seatId === places.podiumSeats[1]?.seat.seatId && 'justify-self-end',
        )}
        style={{ gridRow: row, gridColumn: column }}
      >
        <SeatCard
          {...student}
          seatId={seatId}
          isActive={active}
          position={isPodiumSeat(seat) ? PODIUM_SIDES[seat.orientation] : formatSeatPosition(seat.row, seat.column)}
          tone={groupTones ? seatToneForGroup(seat.groupId) : seatToneForColumn(seat.column, aisles)}
          isEditable={editable}
          isDraggable={editable && active && assignmentBySeat.has(seatId) && (!selectionMode || isHighlighted)}
          isSelected={seatId === selectedSeatId || isHighlighted || Boolean(isOnLine)}
          isTarget={gestures.shown.targets.includes(seatId)}
          isDragged={gestures.shown.group.includes(seatId)}
          describedBy={editable ? KEYBOARD_HELP_ID : undefined}
        />
      </div>
    );
  };
  // Each call to `events` makes new handlers, but those of one axis share a ref: that is how
  // column 5 knows that column 2 was dropped on it.
  const drawNumber = (axis: 'row' | 'column', number: number, place: CSSProperties) => (
    <LineNumber
      key={`${axis}${number}`}
      axis={axis}
      number={number}
      isEnabled={lineSelectionEnabled}
      isDraggable={editable}
      isSelected={selectedLine?.axis === axis && selectedLine.index === number}
      onSelect={() => props.onLineSelect?.(axis, number)}
      dragEvents={(axis === 'row' ? rowDrag : columnDrag).events(number)}
      style={place}
    />
  );
  // Its cells are the same wherever it stands in the markup. Coming after the seats in the
  // teacher's view changes the tab and reading order.
  const podium = (
    <>
      {places.podiumSeats.map(drawSeat)}
      <div
        className="seat-podium"
        style={{ gridRow: places.podium.row, gridColumn: `${places.podium.column} / ${places.podium.columnEnd}` }}
      >
        讲台
      </div>
    </>
  );

  // The two sets of handlers share no name; if they did, the later spread would replace the
  // earlier. A press that `useSeatPointer` has dealt with is stopped in the capture phase, before
  // `onClick` of the gestures could report it again.
  return (
    <div
      {...gestures.events}
      {...pointer.events}
      className={classNames('seat-chart select-none', selectionMode && 'touch-none **:touch-none')}
    >
      <FittedRoom
        leastWidth={tracks.leastWidth}
        mostWidth={tracks.mostWidth}
        height={tracks.height}
        zoom={zoom}
        leastScale={0.8}
        isFluid
        fillsBox={fillsBox}
      >
        <div
          className="seat-grid"
          style={
            {
              '--columns': tracks.columns,
              '--rows': tracks.rows,
              '--filling-columns': tracks.filling.columns,
              '--filling-rows': tracks.filling.rows,
              '--printed-columns': tracks.printed.columns,
              '--printed-rows': tracks.printed.rows,
              '--row-count': layout.height,
            } as CSSProperties
          }
        >
          {places.columnNumbers.map(({ number, column }) =>
            drawNumber('column', number, { gridRow: 1, gridColumn: column }),
          )}
          {places.rowNumbers.map(({ number, row }) => drawNumber('row', number, { gridRow: row, gridColumn: 1 }))}
          {!isMirrored && podium}
          {places.seats.map(drawSeat)}
          {isMirrored && podium}
          {editable &&
            onToggleAisle &&
            places.gaps.map(({ afterColumn, column, isAisle }) => (
              <AisleHandle
                key={afterColumn}
                afterColumn={afterColumn}
                isAisle={isAisle}
                isWide={aisleDrag.isDragging}
                onToggle={() => onToggleAisle(afterColumn)}
                dragEvents={aisleDrag.events(afterColumn)}
                style={{ gridRow: `${places.seatRows.start} / ${places.seatRows.end}`, gridColumn: column }}
              />
            ))}
        </div>
      </FittedRoom>
      {pointer.box && (
        <div
          className="pointer-events-none fixed z-30 rounded-stamp border border-primary border-dashed bg-primary/10"
          style={pointer.box}
        />
      )}
    </div>
  );
}

/**
 * Read only while seats are drawn, when the module has loaded, so it may stand below the
 * component.
 */
const PODIUM_SIDES = { left: '讲台左侧', right: '讲台右侧', front: '讲台', back: '讲台' };
