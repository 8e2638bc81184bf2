import { X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { IconButton } from './Button.tsx';
import { Drawer } from './Drawer.tsx';
import { isComposing } from './is-composing.ts';
import { Later } from './Later.tsx';
import { usePhone } from './use-phone.ts';

/**
 * A summary beside the page, which stays usable. While one is open, `--side-panel` is its width on `main`: the frame
 * keeps that much free at the right. On phones it is a drawer.
 */
export function SidePanel({
  about,
  focusOn = about,
  onClose,
  title,
  description,
  footer,
  children,
}: {
  /** The id of what it shows; without one it is closed. */
  about: string | undefined;
  /** It takes the focus when this changes: by default, whenever it shows something else. Null: not yet. */
  focusOn?: string | number | null;
  onClose: () => void;
  title: ReactNode;
  description?: ReactNode;
  footer?: ReactNode;
  children?: ReactNode;
}) {
  const phone = usePhone();
  const titleId = useId();
  const panel = useRef<HTMLElement>(null);
  // Keyboard users read on in the panel. Focusing forces a layout, so it waits for the next frame, which has one anyway.
  useEffect(() => {
    if (focusOn === null) return;
    const frame = requestAnimationFrame(() => panel.current?.focus({ preventScroll: true }));
    return () => cancelAnimationFrame(frame);
  }, [focusOn]);
  if (phone) {
    return (
      <Drawer open={about !== undefined} onClose={onClose} title={title} description={description} footer={footer}>
        {children}
      </Drawer>
    );
  }
  if (about === undefined) return null;
  return (
    <aside
      ref={panel}
      tabIndex={-1}
      aria-labelledby={titleId}
      onKeyDown={(event) => event.key === 'Escape' && !event.defaultPrevented && !isComposing(event) && onClose()}
      className="print:hidden fixed top-(--top-bar) right-0 bottom-0 z-30 flex w-85 flex-col border-line border-l bg-sheet outline-none"
    >
      <header className="flex items-start gap-2 py-3 pr-2 pl-5">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="font-semibold text-ink text-small">
            {title}
          </h2>
          {description ? <p className="text-note">{description}</p> : null}
        </div>
        <IconButton label="关闭" onClick={onClose}>
          <X />
        </IconButton>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto px-5 pb-4">{children}</div>
      {footer ? <footer className="border-line border-t px-5 py-3">{footer}</footer> : null}
      {/* The page makes room once the panel can be read: a long table takes its time to become narrower. */}
      <Later>
        <span hidden data-side-panel />
      </Later>
    </aside>
  );
}

/** A part of what the panel shows, set off by a line. */
export function SidePanelPart({ title, note, children }: { title: string; note?: ReactNode; children: ReactNode }) {
  return (
    <section aria-label={title} className="-mx-5 border-line border-t px-5 py-4">
      <header className="mb-1 flex items-baseline justify-between gap-3">
        <h3 className="font-semibold text-ink text-small">{title}</h3>
        {note ? <p className="text-ink-3 text-note">{note}</p> : null}
      </header>
      {children}
    </section>
  );
}
