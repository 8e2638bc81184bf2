import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { seatCardAt, type useSeatGestures } from './use-seat-gestures.ts';

/** A shorter way is a press. */
const SLIP_PX = 4;
/** This near the edge of a room that scrolls it moves on. */
const EDGE_PX = 40;

interface Press {
  card: HTMLElement | null;
  x: number;
  y: number;
  /** Highlighted students under a finger move, everything else is a box around seats. */
  isDrag: boolean;
  hasMoved: boolean;
}

export interface SelectionBox {
  left: number;
  top: number;
  width: number;
  height: number;
}

const centreOf = (card: HTMLElement) => {
  const { left, top, width, height } = card.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
};

/** Boxes drawn around seats, and students that a finger or pen moves: for those the browser knows no dragging. */
export function useSeatPointer({
  editable,
  isSelecting,
  isSelected,
  drag,
  onSeatClick,
  onBox,
  onDragEnd,
}: {
  editable: boolean;
  /** Presses collect students. */
  isSelecting: boolean;
  isSelected: (seatId: string) => boolean;
  drag: ReturnType<typeof useSeatGestures>;
  onSeatClick?: (seatId: string) => void;
  /** All cards with their middle in the box, in the order on the screen. */
  onBox: (cards: HTMLElement[]) => void;
  onDragEnd?: () => void;
}) {
  const press = useRef<Press>(null);
  const isClickDone = useRef(false);
  const [box, setBox] = useState<SelectionBox | null>(null);

  function onPointerDown(event: PointerEvent<HTMLElement>) {
    isClickDone.current = false;
    if (!editable || !event.isPrimary || event.button !== 0) return;
    if (event.target instanceof Element && event.target.closest('[data-chart-control]')) return;
    const card = seatCardAt(event.target);
    const isMouse = event.pointerType === 'mouse';
    const isDrag = card !== null && isSelected(card.dataset.seatId ?? '');
    // A mouse drags by itself, and a finger scrolls.
    if (isDrag ? isMouse : !isSelecting && (card || !isMouse)) return;
    press.current = { card, x: event.clientX, y: event.clientY, isDrag, hasMoved: false };
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function onPointerMove(event: PointerEvent<HTMLElement>) {
    const begun = press.current;
    if (!begun) return;
    const { clientX: x, clientY: y } = event;
    if (!begun.hasMoved) {
      if (Math.hypot(x - begun.x, y - begun.y) < SLIP_PX) return;
      begun.hasMoved = true;
      if (begun.isDrag && begun.card) drag.start(begun.card);
    }
    if (begun.isDrag) {
      drag.follow(x, y);
      scrollAtEdge(event.currentTarget, x);
      drag.hover(seatCardAt(document.elementFromPoint(x, y))?.dataset.seatId);
    } else {
      const [left, top] = [Math.min(x, begun.x), Math.min(y, begun.y)];
      setBox({ left, top, width: Math.abs(x - begun.x), height: Math.abs(y - begun.y) });
    }
  }

  function onPointerUp({ currentTarget, clientX: x, clientY: y }: PointerEvent<HTMLElement>) {
    const begun = press.current;
    if (!begun) return;
    forget();
    isClickDone.current = true;
    if (!begun.hasMoved) {
      if (begun.card) onSeatClick?.(begun.card.dataset.seatId ?? '');
    } else if (begun.isDrag) {
      drag.drop(seatCardAt(document.elementFromPoint(x, y))?.dataset.seatId);
      onDragEnd?.();
    } else {
      const [left, right] = [Math.min(x, begun.x), Math.max(x, begun.x)];
      const [top, bottom] = [Math.min(y, begun.y), Math.max(y, begun.y)];
      const cards = [...currentTarget.querySelectorAll<HTMLElement>('[data-seat-id]')];
      onBox(
        cards.filter((card) => {
          const centre = centreOf(card);
          return centre.x >= left && centre.x <= right && centre.y >= top && centre.y <= bottom;
        }),
      );
    }
  }

  function onPointerCancel() {
    if (press.current?.isDrag) {
      drag.end();
      onDragEnd?.();
    }
    forget();
  }

  function forget() {
    press.current = null;
    setBox(null);
  }

  /** The browser reports the press once more, at the room instead of the seat. Enter is no such press. */
  function onClickCapture(event: MouseEvent) {
    if (!isClickDone.current || event.detail === 0) return;
    isClickDone.current = false;
    event.stopPropagation();
  }

  return { box, events: { onPointerDown, onPointerMove, onPointerUp, onPointerCancel, onClickCapture } };
}

function scrollAtEdge(room: HTMLElement, x: number) {
  const scroller = room.querySelector('.fitted-room');
  const { left, right } = room.getBoundingClientRect();
  if (x < left + EDGE_PX) scroller?.scrollBy(-EDGE_PX / 4, 0);
  if (x > right - EDGE_PX) scroller?.scrollBy(EDGE_PX / 4, 0);
}
