import { type PointerEvent as ReactPointerEvent, useEffect, useLayoutEffect, useRef } from 'react';

export interface DragPoint {
  /** In the window. */
  x: number;
  y: number;
  /** Since the press. */
  movedX: number;
  movedY: number;
  /** What lies under the pointer, which its events no longer tell while it is dragging. */
  over: Element | null;
}

interface DragHandlers<Dragged> {
  onMove(dragged: Dragged, point: DragPoint): void;
  /** Let go, wherever that is. */
  onDrop(dragged: Dragged, point: DragPoint): void;
  /** After the drop, or when Escape, a menu or the system has broken the movement off. Never without an `onMove`. */
  onEnd?(dragged: Dragged): void;
}

interface DragOptions {
  /**
   * For things on a page that scrolls: a finger rests on them a moment before it drags, so that it can scroll too, and
   * the page follows at its upper and lower edge. Without it, what is dragged needs the style `touch-action: none`.
   */
  isOnPage?: boolean;
}

/** A press that moves less is a click. */
const SLIP_PX = 5;
const REST_MS = 250;
const EDGE_PX = 64;

/**
 * Dragging by mouse, finger and pen: call `begin(event, dragged)` in `onPointerDown`. The click that ends a movement
 * reaches nobody. A menu that opens by a long press calls `cancel`.
 */
export function usePointerDrag<Dragged>(handlers: DragHandlers<Dragged>, { isOnPage = false }: DragOptions = {}) {
  const latest = useRef(handlers);
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  const gesture = useRef<Gesture | null>(null);
  useEffect(() => () => gesture.current?.leave(), []);
  useEffect(() => {
    if (!isOnPage) return;
    // It must listen before the finger comes: only then may it keep the page from scrolling.
    const keepPage = (event: TouchEvent) => gesture.current?.isHeld() && event.cancelable && event.preventDefault();
    document.addEventListener('touchmove', keepPage, { passive: false });
    return () => document.removeEventListener('touchmove', keepPage);
  }, [isOnPage]);

  return {
    begin({ nativeEvent, currentTarget }: ReactPointerEvent, dragged: Dragged) {
      if (!nativeEvent.isPrimary || nativeEvent.button !== 0) return;
      gesture.current?.leave();
      gesture.current = followPointer(nativeEvent, currentTarget, isOnPage, {
        onMove: (point) => latest.current.onMove(dragged, point),
        onDrop: (point) => latest.current.onDrop(dragged, point),
        onEnd: () => latest.current.onEnd?.(dragged),
      });
    },
    cancel: () => gesture.current?.leave(),
  };
}

interface Gesture {
  /** Ends it; nothing more is reported but its end. */
  leave(): void;
  isHeld(): boolean;
}

function followPointer(
  { pointerId, pointerType, clientX, clientY }: PointerEvent,
  element: Element,
  isOnPage: boolean,
  report: { onMove(point: DragPoint): void; onDrop(point: DragPoint): void; onEnd(): void },
): Gesture {
  let state: 'resting' | 'held' | 'dragging' | 'over' = isOnPage && pointerType === 'touch' ? 'resting' : 'held';
  let hasMoved = false;
  let [x, y] = [clientX, clientY];
  const rest = setTimeout(() => {
    if (state === 'resting') state = 'held';
  }, REST_MS);
  const listening = new AbortController();

  const point = (): DragPoint => ({
    x,
    y,
    movedX: x - clientX,
    movedY: y - clientY,
    over: document.elementFromPoint(x, y),
  });
  function end() {
    const wasDragging = state === 'dragging';
    state = 'over';
    if (wasDragging) report.onEnd();
  }
  function leave() {
    clearTimeout(rest);
    listening.abort();
    end();
  }
  /** The click comes right after the pointer has been lifted. */
  const leaveAfterClick = () => setTimeout(leave);

  function followAtEdge() {
    if (state !== 'dragging') return;
    const depth = y < EDGE_PX ? y - EDGE_PX : Math.max(0, y - (window.innerHeight - EDGE_PX));
    const before = window.scrollY;
    if (depth !== 0) window.scrollBy({ top: depth / 4, behavior: 'instant' });
    if (window.scrollY !== before) report.onMove(point());
    requestAnimationFrame(followAtEdge);
  }

  function move() {
    const isPastSlip = Math.hypot(x - clientX, y - clientY) >= SLIP_PX;
    if (state === 'resting' && isPastSlip) leave(); // the page scrolls
    if (state === 'held' && isPastSlip) {
      state = 'dragging';
      hasMoved = true;
      element.setPointerCapture(pointerId);
      if (isOnPage) requestAnimationFrame(followAtEdge);
    }
    if (state === 'dragging') report.onMove(point());
  }

  const listen = <Type extends keyof WindowEventMap>(type: Type, does: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, does, { capture: true, signal: listening.signal });
  const listenToPointer = (
    type: 'pointermove' | 'pointerup' | 'pointercancel' | 'lostpointercapture',
    does: (event: PointerEvent) => void,
  ) =>
    listen(type, (event) => {
      if (event.pointerId !== pointerId) return;
      if (type === 'pointermove' || type === 'pointerup') [x, y] = [event.clientX, event.clientY];
      does(event);
    });

  listenToPointer('pointermove', move);
  listenToPointer('pointerup', () => {
    if (state === 'dragging') report.onDrop(point());
    end();
    leaveAfterClick();
  });
  listenToPointer('pointercancel', leave);
  listenToPointer('lostpointercapture', ({ target }) => {
    if (target instanceof Element && target !== element) return; // what the finger touched has lost it to the element
    end();
    leaveAfterClick();
  });
  listen('pointerdown', ({ isPrimary }) => isPrimary && leave());
  listen('contextmenu', leave);
  listen('dragstart', (event) => event.preventDefault()); // of a picture inside, which would end ours
  listen('blur', ({ target }) => target === window && leave());
  listen('keydown', (event) => {
    if (event.key !== 'Escape' || state !== 'dragging') return;
    event.preventDefault();
    event.stopPropagation(); // the dialog around it stays open
    end();
  });
  listen('click', (event) => {
    const isByKey = event.detail === 0;
    if (!hasMoved || isByKey) return;
    event.preventDefault();
    event.stopPropagation();
    hasMoved = false;
  });

  return { leave, isHeld: () => state === 'held' || state === 'dragging' };
}
