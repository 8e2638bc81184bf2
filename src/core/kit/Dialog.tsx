import { useCallback, useRef } from 'react';
import { classNames } from './class-names.ts';
import { FloatingFrame, type FloatingFrameProps } from './FloatingFrame.tsx';
import { FloatingMissing } from './FloatingMissing.tsx';
import { closing, useFloatingParts } from './floating.ts';
import { returnToDrawing } from './return-to-drawing.ts';

const widths = {
  sm: 'max-w-100 rounded-dialog',
  md: 'max-w-120 rounded-dialog',
  lg: 'max-w-180 rounded-dialog',
  xl: 'max-w-224 rounded-dialog',
  xxl: 'max-w-300 rounded-dialog',
  full: 'h-full',
};

export const scrim =
  'fixed inset-0 z-50 bg-scrim transition-opacity duration-240 data-ending-style:opacity-0 data-starting-style:opacity-0';

/**
 * One task over the page: 400, 480, 720, 896 or 1200 wide, or as large as the window. Its content lives only while it is open. The focus goes to what is
 * marked with `data-initial-focus`, else to the first field.
 */
export function Dialog({
  open,
  width = 'md',
  ...frame
}: FloatingFrameProps & { open: boolean; width?: keyof typeof widths }) {
  const parts = useFloatingParts(open);
  const popup = useRef<HTMLDivElement>(null);
  const attachPopup = useCallback((element: HTMLDivElement) => {
    popup.current = element;
    holdUpperEdge(element);
    return returnToDrawing();
  }, []);
  if (!parts) return <FloatingMissing wanted={open} onClose={frame.onClose} />;
  const { BaseDialog } = parts;
  return (
    <BaseDialog.Root open={open} onOpenChange={closing(frame)}>
      <BaseDialog.Portal>
        {/* Also over another dialog, from which this one was opened. */}
        <BaseDialog.Backdrop forceRender className={scrim} />
        <BaseDialog.Viewport
          className={classNames('fixed inset-0 z-50 flex items-start justify-center', width !== 'full' && 'px-4')}
        >
          <BaseDialog.Popup
            ref={attachPopup}
            initialFocus={() => popup.current?.querySelector<HTMLElement>('[data-initial-focus]') ?? true}
            className={classNames(
              'flex w-full flex-col bg-sheet text-ink-2 shadow-dialog outline-none transition-[opacity,translate] duration-240',
              'data-starting-style:translate-y-1 data-ending-style:opacity-0 data-starting-style:opacity-0',
              width !== 'full' && 'mt-(--upper-edge) max-h-[calc(100dvh-var(--upper-edge)-1rem)]',
              widths[width],
            )}
          >
            <FloatingFrame {...frame} />
          </BaseDialog.Popup>
        </BaseDialog.Viewport>
      </BaseDialog.Portal>
    </BaseDialog.Root>
  );
}

/**
 * Centres the dialog when it opens. After that its upper edge stays in place when a tab or a message changes its
 * height.
 */
function holdUpperEdge(popup: HTMLElement) {
  const centred = Math.max(16, Math.round((window.innerHeight - popup.offsetHeight) / 2));
  popup.style.setProperty('--upper-edge', `min(${centred}px, 20dvh)`);
}
