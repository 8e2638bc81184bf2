import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { Brand } from './Brand.tsx';

/** The navigation (`children`) on screens without room for the sidebar. */
export function MobileDrawer({
  label = '主导航',
  closeLabel = '关闭导航',
  subtitle,
  foot,
  onClose,
  children,
}: {
  label?: string;
  closeLabel?: string;
  /** Under the mark: whose navigation it is. */
  subtitle?: string;
  foot: ReactNode;
  onClose: () => void;
  children: ReactNode;
}) {
  const panel = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const before = document.activeElement;
    focusable(panel.current)[0]?.focus();
    return () => {
      const opener = document.querySelector<HTMLElement>('[data-opens-drawer]');
      const back = before instanceof HTMLElement && before !== document.body && before.isConnected ? before : opener;
      back?.focus();
    };
  }, []);

  // A tablet was turned: the sidebar is there again.
  useEffect(() => {
    const wide = window.matchMedia('(width >= 64rem)');
    wide.addEventListener('change', onClose);
    return () => wide.removeEventListener('change', onClose);
  });

  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const at = event.target as Node;
      const isInside = panel.current?.contains(at);
      // A dialog opened from here has the keys to itself. What had the focus may have gone, and left it to the page.
      if (!isInside && at !== document.body) return;
      if (event.key === 'Escape') onClose();
      if (event.key !== 'Tab') return;
      const stops = focusable(panel.current);
      const [first, last] = event.shiftKey ? [stops.at(-1), stops[0]] : [stops[0], stops.at(-1)];
      if (isInside && at !== last && at !== panel.current) return;
      event.preventDefault();
      first?.focus();
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the panel closes it, as Escape and its button do
    <div
      className="fixed inset-0 z-50 bg-scrim lg:hidden"
      onMouseDown={(event) => {
        if (event.target === event.currentTarget) onClose();
      }}
    >
      <div
        ref={panel}
        role="dialog"
        aria-modal="true"
        aria-label={label}
        tabIndex={-1}
        className="flex h-full w-72 max-w-[calc(100vw-2rem)] flex-col border-line border-r bg-canvas"
      >
        <div className="flex h-17 shrink-0 items-center justify-between pr-3 pl-5">
          <Brand subtitle={subtitle} />
          <IconButton label={closeLabel} onClick={onClose}>
            <X className="size-5" />
          </IconButton>
        </div>
        <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-3 pb-4">{children}</div>
        <div className="px-3 pb-3">{foot}</div>
      </div>
    </div>
  );
}

/** What can take the focus and is to be seen. */
function focusable(panel: HTMLElement | null): HTMLElement[] {
  const stops = panel?.querySelectorAll<HTMLElement>(
    ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex="-1"])',
  );
  return [...(stops ?? [])].filter((element) => element.getClientRects().length > 0);
}
