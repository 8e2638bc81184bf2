import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { FloatingMissing } from '#core/kit/FloatingMissing.tsx';
import { useFloatingParts } from '#core/kit/floating.ts';

const isShown = (element: Element) => element.isConnected && element.getClientRects().length > 0;

/** Who called the settings gets the focus back; if that is gone, what the frame offers in its place. */
function useReturnFocus() {
  const [before] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      // With the next frame: until then the page still takes no focus.
      requestAnimationFrame(() => {
        if (document.querySelector('[data-desktop-settings]')) return;
        const places = [before, ...document.querySelectorAll('[data-settings-return-focus]')];
        const place = places.find((element) => element && element !== document.body && isShown(element));
        if (place instanceof HTMLElement) place.focus({ preventScroll: true });
      });
    },
    [before],
  );
}

/** The window over the page. What floats above it, such as menus and inner dialogs, keeps its own Escape and focus. */
export function SettingsWindow({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  useReturnFocus();
  const parts = useFloatingParts(true);
  const pressedBeside = useRef(false);
  if (!parts) return <FloatingMissing wanted onClose={onClose} />;
  const { BaseDialog } = parts;
  return (
    <BaseDialog.Root open onOpenChange={(next) => !next && onClose()}>
      <BaseDialog.Portal>
        <BaseDialog.Popup
          aria-label="设置"
          aria-modal="true"
          tabIndex={-1}
          data-desktop-settings
          finalFocus={false}
          className="fixed inset-0 z-50 flex items-center justify-center bg-scrim p-2 outline-none sm:p-4"
          onPointerDown={({ target, currentTarget }) => {
            pressedBeside.current = target === currentTarget;
          }}
          // Only a press that began beside the window closes it: not the end of a text selection, nor the double click
          // that opened it.
          onClick={({ target, currentTarget, detail }) =>
            target === currentTarget && pressedBeside.current && detail < 2 && onClose()
          }
        >
          <div className="relative flex h-full max-h-[calc(100dvh-1rem)] w-full max-w-224 flex-col overflow-hidden rounded-dialog bg-sheet text-ink-2 shadow-dialog sm:max-h-170 lg:max-h-160 lg:flex-row">
            <IconButton
              label="关闭设置"
              onClick={onClose}
              className="absolute top-2 right-2 z-20 rounded-full! lg:top-4 lg:right-4"
            >
              <X />
            </IconButton>
            {children}
          </div>
        </BaseDialog.Popup>
      </BaseDialog.Portal>
    </BaseDialog.Root>
  );
}
