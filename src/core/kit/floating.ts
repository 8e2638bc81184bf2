import {
  type ComponentProps,
  cloneElement,
  type MouseEvent,
  type ReactElement,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { whenIdle } from '#core/page/when-idle.ts';

type FloatingParts = typeof import('./floating-parts.ts');

/** Long after the first screen is usable, yet before most people open their first menu. */
const preloadDelayMs = 3000;

let parts: FloatingParts | null = null;
/** Why they could not be fetched. */
let failure: { error: unknown } | null = null;
const listeners = new Set<() => void>();

export async function loadFloatingParts(): Promise<void> {
  if (parts) return;
  const result = await import('./floating-parts.ts').then(
    (loaded) => ({ parts: loaded, failure: null }),
    (error: unknown) => ({ parts: null, failure: { error } }),
  );
  ({ parts, failure } = result);
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void) {
  if (!parts && listeners.size === 0) setTimeout(() => whenIdle(loadFloatingParts), preloadDelayMs);
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/**
 * The code of dialogs, menus and cards: 50 kB, loaded a while after the first screen, or at once when `wanted`. Null
 * until it is loaded and this component has wanted it: a page may have a hundred menus, and most are never opened.
 */
export function useFloatingParts(wanted: boolean): FloatingParts | null {
  const [wasWanted, setWasWanted] = useState(wanted);
  if (wanted && !wasWanted) setWasWanted(true);
  useEffect(() => {
    if (wanted) void loadFloatingParts();
  }, [wanted]);
  const loaded = useSyncExternalStore(subscribe, () => parts);
  return wasWanted ? loaded : null;
}

export const useFloatingFailure = () => useSyncExternalStore(subscribe, () => failure);

/** How a dialog or drawer is closed, but not by the second half of the double click that has opened it. */
export const closing =
  ({ busy, onClose }: { busy?: boolean; onClose: () => void }) =>
  (next: boolean, { reason, event }: { reason: string; event: Event }) => {
    const isSecondHalf = reason === 'outside-press' && 'detail' in event && Number(event.detail) > 1;
    if (!next && !busy && !isSecondHalf) onClose();
  };

export type FloatingTrigger = ReactElement<ComponentProps<'button'>>;

/** The button that opens a popover or menu, and what the floating part needs to know about it. */
export function useFloatingTrigger(trigger: FloatingTrigger, popup: 'dialog' | 'menu') {
  const [open, setOpen] = useState(false);
  const anchor = useRef<HTMLButtonElement>(null);

  const button = cloneElement(trigger, {
    ref: anchor,
    'aria-haspopup': popup,
    'aria-expanded': open,
    onPointerEnter: loadFloatingParts,
    onClick: (event: MouseEvent<HTMLButtonElement>) => {
      trigger.props.onClick?.(event);
      if (!event.defaultPrevented && event.detail < 2) setOpen(!open);
    },
  });

  function onOpenChange(next: boolean, details: { reason: string; event: Event; cancel: () => void }) {
    const { event } = details;
    const goesTo = event instanceof FocusEvent ? event.relatedTarget : event.target;
    // A press on the button itself is answered by its own onClick.
    const onButton = goesTo instanceof Node && anchor.current?.contains(goesTo);
    if (!next && onButton && (details.reason === 'outside-press' || details.reason === 'focus-out')) details.cancel();
    else setOpen(next);
  }

  return { open, setOpen, button, anchor, onOpenChange };
}
