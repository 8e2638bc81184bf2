import { type CSSProperties, type DragEvent, type MouseEvent, useMemo, useRef } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { describeFunctionalRoomSeat } from '../../../model/functional-room.ts';
import { listFunctionalRoomDesks } from '../../../model/room-desks.ts';
import { DRAG_TYPES } from '../chart/drag-types.ts';
import { FittedRoom } from '../chart/FittedRoom.tsx';
import type { SeatCanvasProps } from '../chart/seat-canvas.ts';
import { useSeatGestures } from '../chart/use-seat-gestures.ts';
import { FunctionalRoomDeskView } from './FunctionalRoomDeskView.tsx';
import { CELL_PX, MARGIN_PX, roomCanvasSize } from './room-canvas-size.ts';

interface FunctionalRoomCanvasProps extends SeatCanvasProps {
  /** Desks are moved, not students. */
  deskEditMode?: boolean;
  selectedDeskId?: string | null;
  onDeskSelect?(deskId: string): void;
  onDeskDrop?(deskId: string, x: number, y: number): void;
}

const deskAt = (target: EventTarget) =>
  target instanceof Element ? target.closest<HTMLElement>('[data-desk-id]') : null;

export function FunctionalRoomCanvas({
  deskEditMode = false,
  selectedDeskId,
  onDeskSelect,
  onDeskDrop,
  ...seats
}: FunctionalRoomCanvasProps) {
  const { layout, zoom, fillsBox, editable = false } = seats;
  const movesDesks = editable && deskEditMode;
  const desks = useMemo(() => listFunctionalRoomDesks(layout), [layout]);
  const size = roomCanvasSize(layout);
  const gestures = useSeatGestures({ ...seats, editable: editable && !deskEditMode });
  const floor = useRef<HTMLDivElement>(null);
  /** The desk on its way, and where in it the pointer holds it. */
  const held = useRef<{ deskId: string; x: number; y: number }>(null);

  /** In pixels of the canvas in full size. */
  function placeOf({ clientX, clientY }: DragEvent, element: HTMLElement) {
    const box = element.getBoundingClientRect();
    const scale = box.width / element.offsetWidth;
    return { x: (clientX - box.left) / scale, y: (clientY - box.top) / scale };
  }

  const deskEvents = {
    onClick: (event: MouseEvent) => {
      const desk = deskAt(event.target);
      if (desk) onDeskSelect?.(desk.dataset.deskId ?? '');
    },
    onDragStart: (event: DragEvent) => {
      const desk = deskAt(event.target);
      if (!desk) return;
      const deskId = desk.dataset.deskId ?? '';
      held.current = { deskId, ...placeOf(event, desk) };
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData('text/plain', deskId);
      event.dataTransfer.setData(DRAG_TYPES.desk, deskId);
    },
    onDragOver: (event: DragEvent) => {
      if (held.current) event.preventDefault();
    },
    onDrop: (event: DragEvent) => {
      const desk = held.current;
      held.current = null;
      if (!desk || !floor.current) return;
      event.preventDefault();
      const { x, y } = placeOf(event, floor.current);
      const cell = (place: number) => Math.max(0, Math.floor(place / CELL_PX));
      onDeskDrop?.(desk.deskId, cell(x - MARGIN_PX.side - desk.x), cell(y - MARGIN_PX.top - desk.y));
    },
    onDragEnd: () => {
      held.current = null;
    },
  };
  const [target] = gestures.shown.targets;

  return (
    <section
      aria-label="功能室座位画布"
      className="seat-chart select-none"
      {...(movesDesks ? deskEvents : gestures.events)}
    >
      <FittedRoom leastWidth={size.width} height={size.height} zoom={zoom} leastScale={0.55} fillsBox={fillsBox}>
        <div
          ref={floor}
          className={classNames('relative size-full rounded-control', movesDesks && 'room-cells bg-sunken/55')}
          style={
            {
              '--cell': `${CELL_PX}px`,
              '--side': `${MARGIN_PX.side}px`,
              '--top': `${MARGIN_PX.top}px`,
            } as CSSProperties
          }
        >
          <p className="absolute inset-x-0 top-0 text-center text-note leading-8">教室前方</p>
          {desks.map((desk, index) => (
            <FunctionalRoomDeskView
              key={desk.id}
              {...seats}
              desk={desk}
              number={index + 1}
              movesDesks={movesDesks}
              isSelected={movesDesks && desk.id === selectedDeskId}
              targets={gestures.shown.targets}
              dragged={gestures.shown.group}
            />
          ))}
        </div>
      </FittedRoom>
      <p role="status" className="sr-only">
        {target && `已选择放置位置 ${describeFunctionalRoomSeat(layout, target)}`}
      </p>
    </section>
  );
}
