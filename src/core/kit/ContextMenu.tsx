import { type MouseEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react';
import { classNames } from './class-names.ts';
import { FloatingMissing } from './FloatingMissing.tsx';
import { useFloatingParts } from './floating.ts';
import { floatingBox } from './Popover.tsx';
import { returnToDrawing } from './return-to-drawing.ts';

const LONG_PRESS_MS = 500;
/** How far a finger may slip while it presses. */
const SLIP_PX = 10;

interface Opened<Target> {
  target: Target;
  x: number;
  y: number;
  /** Gets the focus back. */
  from: HTMLElement | SVGElement;
}

/**
 * Opens a `ContextMenu` by right click, by the menu key and by a long press. `on(target)` goes onto what the menu is
 * about: `<div tabIndex={0} {...menu.on(student)}>`.
 */
export function useContextMenu<Target>() {
  const [opened, setOpened] = useState<Opened<Target> | null>(null);
  const press = useRef<{ timer: ReturnType<typeof setTimeout>; x: number; y: number; of: Event } | null>(null);

  function open(target: Target, from: Element, x: number, y: number) {
    setOpened({ target, x, y, from: from as HTMLElement });
  }
  function endPress() {
    clearTimeout(press.current?.timer);
    press.current = null;
  }

  const on = (target: Target) => ({
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      event.stopPropagation();
      endPress();
      const box = event.currentTarget.getBoundingClientRect();
      const isByKey = event.clientX === 0 && event.clientY === 0;
      open(target, event.currentTarget, isByKey ? box.left : event.clientX, isByKey ? box.bottom : event.clientY);
    },
    // Some phones know no context menu of their own.
    onPointerDown({ pointerType, isPrimary, currentTarget, clientX: x, clientY: y, nativeEvent: of }: PointerEvent) {
      if (press.current?.of === of) return; // something inside has a menu of its own
      endPress();
      if (pointerType === 'mouse' || !isPrimary) return;
      const timer = setTimeout(() => {
        ignoreRelease();
        open(target, currentTarget, x, y);
      }, LONG_PRESS_MS);
      press.current = { timer, x, y, of };
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const start = press.current;
      if (start && Math.hypot(clientX - start.x, clientY - start.y) > SLIP_PX) endPress();
    },
    onPointerUp: endPress,
    onPointerCancel: endPress,
  });

  return { opened, on, close: () => setOpened(null) };
}

/** Some browsers end a long press with a click, which would close the menu and do what a short press does. */
function ignoreRelease() {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  window.addEventListener('touchend', (event) => event.cancelable && event.preventDefault(), options);
  window.addEventListener('pointerdown', () => listening.abort(), options);
}

/** Where the pointer is; filled with `MenuItem`, `MenuLine` … */
export function ContextMenu<Target>({
  menu,
  label,
  children,
}: {
  menu: ReturnType<typeof useContextMenu<Target>>;
  label: string;
  children: (target: Target) => ReactNode;
}) {
  const { opened, close } = menu;
  const parts = useFloatingParts(opened !== null);
  if (!parts) return <FloatingMissing wanted={opened !== null} onClose={close} />;
  if (!opened) return null;
  const anchor = { getBoundingClientRect: () => new DOMRect(opened.x, opened.y, 0, 0) };
  return (
    <parts.BaseMenu.Root open onOpenChange={(next) => !next && close()} modal={false}>
      <parts.BaseMenu.Portal>
        <parts.BaseMenu.Positioner anchor={anchor} align="start" sideOffset={2} collisionPadding={8} className="z-60">
          <parts.BaseMenu.Popup
            ref={returnToDrawing}
            aria-label={label}
            finalFocus={() => opened.from as HTMLElement}
            className={classNames(floatingBox, 'max-h-(--available-height) min-w-40 overflow-y-auto p-1')}
          >
            {children(opened.target)}
          </parts.BaseMenu.Popup>
        </parts.BaseMenu.Positioner>
      </parts.BaseMenu.Portal>
    </parts.BaseMenu.Root>
  );
}
