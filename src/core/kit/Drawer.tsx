/*
 * Fits the common FloatingFrame into a drawer that slides in from an edge. `useFloatingParts`
 * supplies the building blocks, and FloatingMissing stands in while there are none. The same
 * `frame` properties serve twice: `closing` makes the root's close handler from them, and
 * FloatingFrame draws head, body and foot.
 */
import { classNames } from './class-names.ts';
import { scrim } from './Dialog.tsx';
import { FloatingFrame, type FloatingFrameProps } from './FloatingFrame.tsx';
import { FloatingMissing } from './FloatingMissing.tsx';
import { closing, useFloatingParts } from './floating.ts';
import { usePhone } from './use-phone.ts';

/** Details over the page, from the right: 448 or 512 wide. On phones it rises from below and is swiped away. */
export function Drawer({ open, wide = false, ...frame }: FloatingFrameProps & { open: boolean; wide?: boolean }) {
  const parts = useFloatingParts(open);
  const phone = usePhone();
  // Stays below both hooks: React needs them called in the same order on each render, with or
  // without the parts.
  if (!parts) return <FloatingMissing wanted={open} onClose={frame.onClose} />;
  const { BaseDrawer } = parts;
  // The swipe has to go the way the panel leaves. The classes below send it down under the `md`
  // width and to the right from there on, so `usePhone` must agree with that breakpoint.
  return (
    <BaseDrawer.Root open={open} onOpenChange={closing(frame)} swipeDirection={phone ? 'down' : 'right'}>
      <BaseDrawer.Portal>
        <BaseDrawer.Backdrop className={scrim} />
        <BaseDrawer.Viewport className="fixed inset-0 z-50 flex justify-end max-md:items-end">
          <BaseDrawer.Popup
            className={classNames(
              'flex w-full flex-col bg-sheet text-ink-2 shadow-dialog outline-none transition-[translate] duration-240 data-swiping:duration-0',
              'translate-x-(--drawer-swipe-movement-x) translate-y-(--drawer-swipe-movement-y)',
              'md:h-full md:data-starting-style:translate-x-full md:data-ending-style:translate-x-full',
              'max-md:max-h-[88dvh] max-md:rounded-t-drawer max-md:data-starting-style:translate-y-full max-md:data-ending-style:translate-y-full',
              wide ? 'md:max-w-128' : 'md:max-w-112',
            )}
          >
            <span
              aria-hidden="true"
              className="-mb-2 mx-auto mt-2 h-1 w-9 shrink-0 rounded-full bg-line-strong md:hidden"
            />
            <BaseDrawer.Content className="flex min-h-0 flex-1 flex-col">
              <FloatingFrame {...frame} />
            </BaseDrawer.Content>
          </BaseDrawer.Popup>
        </BaseDrawer.Viewport>
      </BaseDrawer.Portal>
    </BaseDrawer.Root>
  );
}
