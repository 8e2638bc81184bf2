import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';

/** Opens something while the mouse rests on it. The delays forgive a pointer that passes by or cuts a corner. */
export function useHoverOpen({ openDelayMs = 0, closeDelayMs }: { openDelayMs?: number; closeDelayMs: number }) {
  const [open, setOpenNow] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => () => clearTimeout(timer.current), []);

  function setOpen(next: boolean): void {
    clearTimeout(timer.current);
    setOpenNow(next);
  }

  function setOpenLater(next: boolean, delayMs: number): void {
    clearTimeout(timer.current);
    if (delayMs === 0) setOpenNow(next);
    else timer.current = setTimeout(() => setOpenNow(next), delayMs);
  }

  // A finger also "enters", just before it presses; its press decides alone.
  const hoverEvents = {
    onPointerEnter: (event: PointerEvent) => {
      if (event.pointerType !== 'touch') setOpenLater(true, openDelayMs);
    },
    onPointerLeave: (event: PointerEvent) => {
      if (event.pointerType !== 'touch') setOpenLater(false, closeDelayMs);
    },
  };
  /** A mouse has opened it on its way to the press, which must not close it again. */
  function press(event: MouseEvent): void {
    const isMouse = (event.nativeEvent as globalThis.PointerEvent).pointerType === 'mouse';
    setOpen(isMouse || !open);
  }

  return { open, setOpen, press, hoverEvents };
}

export type HoverOpen = ReturnType<typeof useHoverOpen>;
