import { type ReactNode, useRef } from 'react';
import { classNames } from './class-names.ts';
import { FloatingMissing } from './FloatingMissing.tsx';
import { type FloatingTrigger, useFloatingParts, useFloatingTrigger } from './floating.ts';

export const floatingBox =
  'rounded-pop border border-line bg-raised text-ink-2 shadow-pop outline-none transition-[opacity,translate] duration-180 ' +
  'data-starting-style:translate-y-1 data-starting-style:opacity-0 data-ending-style:opacity-0';

/** A card at its button. Children given as a function get `close`. Its first control or `data-initial-focus` gets the focus. */
export function Popover({
  trigger,
  label,
  align = 'start',
  offset = 4,
  keepsFocus = false,
  className,
  children,
}: {
  trigger: FloatingTrigger;
  /** What the card is, for screen readers; needed when it has no heading of its own. */
  label?: string;
  align?: 'start' | 'center' | 'end';
  /** How far from its button. */
  offset?: number;
  /** For a card to work in: the Tab key stays there until it is closed. */
  keepsFocus?: boolean;
  className?: string;
  children: ReactNode | ((close: () => void) => ReactNode);
}) {
  const { open, setOpen, button, anchor, onOpenChange } = useFloatingTrigger(trigger, 'dialog');
  const parts = useFloatingParts(open);
  const card = useRef<HTMLDivElement>(null);
  return (
    <>
      {button}
      {parts ? (
        <parts.BasePopover.Root open={open} onOpenChange={onOpenChange} modal={keepsFocus && 'trap-focus'}>
          <parts.BasePopover.Portal>
            <parts.BasePopover.Positioner
              anchor={anchor}
              align={align}
              sideOffset={offset}
              collisionPadding={8}
              className="z-60"
            >
              <parts.BasePopover.Popup
                ref={card}
                aria-label={label}
                initialFocus={() => card.current?.querySelector<HTMLElement>('[data-initial-focus]') ?? true}
                finalFocus={anchor}
                className={classNames(
                  floatingBox,
                  'max-h-(--available-height) max-w-(--available-width) overflow-y-auto p-3',
                  className,
                )}
              >
                {typeof children === 'function' ? children(() => setOpen(false)) : children}
                {keepsFocus && (
                  // The way out for screen readers without a keyboard; the focus is kept only beside it.
                  <parts.BasePopover.Close tabIndex={-1} className="sr-only">
                    关闭
                  </parts.BasePopover.Close>
                )}
              </parts.BasePopover.Popup>
            </parts.BasePopover.Positioner>
          </parts.BasePopover.Portal>
        </parts.BasePopover.Root>
      ) : (
        <FloatingMissing wanted={open} onClose={() => setOpen(false)} />
      )}
    </>
  );
}
