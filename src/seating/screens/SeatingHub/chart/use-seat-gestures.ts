import { type DragEvent, type KeyboardEvent, type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { planGroupDrop } from '../../../model/manual-adjustment.ts';
import { followArrow } from '../../../parts/use-cell-arrows.ts';
import { type DragPicture, makeDragPicture } from './drag-picture.ts';
import { DRAG_TYPES } from './drag-types.ts';
import type { SeatCanvasProps } from './seat-canvas.ts';

const NOTHING = { group: [], targets: [] } satisfies ShownDrag;

interface ShownDrag {
  group: readonly string[];
  /** Where they would land. */
  targets: readonly string[];
}

export const seatCardAt = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('[data-seat-id]') : null;

/**
 * What is done to the seats of a room, heard at the room. Students are dragged by the browser or, step by step, by whoever
 * calls `start`, `hover` and `drop`. What is dragged is remembered here: while a drag hovers its payload can't be read, and
 * a drag from another tab has no business in this room.
 */
export function useSeatGestures({
  layout,
  assignmentBySeat,
  editable = false,
  selectedSeatIds = [],
  onSeatClick,
  onSeatContextMenu,
  onSeatDragStart,
  onSeatDragEnd,
  onSeatDrop,
}: SeatCanvasProps) {
  const usesMouse = useRef(true);
  const dragged = useRef<{ seatId: string; group: readonly string[] }>(null);
  const picture = useRef<DragPicture>(null);
  const [shown, setShown] = useState<ShownDrag>(NOTHING);

  const accepts = (seatId: string | undefined) =>
    editable && layout.seats.some((seat) => seat.seatId === seatId && seat.active);

  function start(card: HTMLElement) {
    const seatId = card.dataset.seatId ?? '';
    const group = selectedSeatIds.includes(seatId) ? selectedSeatIds : [seatId];
    const room = card.closest('.fitted-room');
    const cards = group.flatMap((id) => room?.querySelector<HTMLElement>(`[data-seat-id="${CSS.escape(id)}"]`) ?? []);
    dragged.current = { seatId, group };
    picture.current = makeDragPicture(cards, card);
    onSeatDragStart?.(seatId, group);
    // The browser takes its own picture first, of the seat as it was.
    setTimeout(() => dragged.current && setShown({ group, targets: [] }));
    return { seatId, group, picture: picture.current };
  }

  /** Whether they may be dropped there. */
  function hover(seatId: string | undefined): boolean {
    const drag = dragged.current;
    if (!drag || !seatId || !accepts(seatId)) {
      setShown((present) => (present.targets.length > 0 ? { ...present, targets: [] } : present));
      return false;
    }
    setShown((present) => {
      if (present.targets[0] === seatId) return present;
      const plan = drag.group.length > 1 ? planGroupDrop(layout, drag.group, drag.seatId, seatId) : null;
      const others = plan?.ok ? plan.targetSeatIds.filter((id) => id !== seatId) : [];
      return { group: drag.group, targets: [seatId, ...others] };
    });
    return true;
  }

  /** The picture goes where the finger is; a single seat has none and stays faded. */
  function follow(x: number, y: number) {
    const whole = picture.current;
    if (whole) Object.assign(whole.element.style, { left: `${x - whole.x}px`, top: `${y - whole.y}px` });
  }

  function end() {
    picture.current?.element.remove();
    picture.current = null;
    dragged.current = null;
    setShown(NOTHING);
  }

  function drop(seatId: string | undefined) {
    const drag = dragged.current;
    end();
    if (drag && seatId && accepts(seatId)) onSeatDrop?.(seatId, drag.group);
  }

  const events = {
    onPointerDownCapture(event: PointerEvent) {
      usesMouse.current = event.pointerType === 'mouse';
    },
    onKeyDownCapture() {
      usesMouse.current = true;
    },
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => followArrow(event, '[data-seat-id]'),
    onClick(event: MouseEvent) {
      const card = seatCardAt(event.target);
      if (card) onSeatClick?.(card.dataset.seatId ?? '');
    },
    /** A long press only looks like a right click. */
    onContextMenu(event: MouseEvent) {
      const seatId = seatCardAt(event.target)?.dataset.seatId;
      if (!editable || !seatId || !assignmentBySeat.has(seatId)) return;
      event.preventDefault();
      if (usesMouse.current) onSeatContextMenu?.(seatId);
    },
    onDragStart(event: DragEvent) {
      const card = seatCardAt(event.target);
      if (!card) return;
      if (!usesMouse.current) return event.preventDefault();
      const { seatId, group, picture: whole } = start(card);
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData('text/plain', seatId);
      event.dataTransfer.setData(DRAG_TYPES.seat, seatId);
      event.dataTransfer.setData(DRAG_TYPES.seatGroup, JSON.stringify(group));
      if (whole) event.dataTransfer.setDragImage(whole.element, whole.x, whole.y);
    },
    onDragOver(event: DragEvent) {
      if (dragged.current && hover(seatCardAt(event.target)?.dataset.seatId)) event.preventDefault();
    },
    onDragLeave(event: DragEvent) {
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) hover(undefined);
    },
    onDrop(event: DragEvent) {
      if (!dragged.current) return;
      event.preventDefault();
      drop(seatCardAt(event.target)?.dataset.seatId);
    },
    onDragEnd(event: DragEvent) {
      if (!seatCardAt(event.target)) return;
      end();
      onSeatDragEnd?.();
    },
  };
  return { shown, events, start, follow, hover, drop, end };
}
