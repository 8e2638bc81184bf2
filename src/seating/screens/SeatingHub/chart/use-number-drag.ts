/*
 * Makes drag handlers for numbers that share one ref, filled when a drag starts and cleared when
 * it ends. Dropping relies on this ref, not on the payload, so drags begun elsewhere are ignored.
 */
import { type DragEvent, useRef, useState } from 'react';

/** The number of a row, a column or an aisle, dragged onto another of its kind. */
export function useNumberDrag(type: string, onDrop?: (from: number, to: number) => void) {
  const dragged = useRef<number>(null);
  const [isDragging, setDragging] = useState(false);
  const events = (number: number) => ({
    onDragStart(event: DragEvent) {
      dragged.current = number;
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData(type, String(number));
      // The drag may be over before this runs, so the ref is asked again.
      setTimeout(() => setDragging(dragged.current !== null));
    },
    onDragOver(event: DragEvent) {
      if (dragged.current !== null) event.preventDefault();
    },
    onDrop(event: DragEvent) {
      if (dragged.current === null) return;
      event.preventDefault();
      if (dragged.current !== number) onDrop?.(dragged.current, number);
    },
    onDragEnd() {
      dragged.current = null;
      setDragging(false);
    },
  });
  return { isDragging, events };
}
