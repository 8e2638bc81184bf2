import { ArrowLeft, X } from 'lucide-react';
import { type MouseEvent, type ReactNode, useState } from 'react';
import { Button, IconButton } from './Button.tsx';
import { classNames } from './class-names.ts';
import { useFloatingParts } from './floating.ts';

export type FloatingFrameProps = {
  onClose: () => void;
  title: ReactNode;
  description?: ReactNode;
  /** Stays above the scrolling body: the steps of a wizard, tabs, a search. */
  subhead?: ReactNode;
  /** Buttons, the main one last. */
  footer?: ReactNode;
  /** Begins the footer with 取消. */
  cancellable?: boolean;
  /** Makes it a form: the footer's `type="submit"` button and Enter in a field call this. */
  onSubmit?: () => void;
  /** While it works, nothing closes it. */
  busy?: boolean;
  /** What its close button is called, where several could be meant. */
  closeLabel?: string;
  /** Closes by an arrow before its title: one goes back to what it was opened from. */
  leadsBack?: boolean;
  children?: ReactNode;
};

/** Head, body and foot of a dialog or drawer. When the body scrolls, the others stay, set off by a line. */
export function FloatingFrame({
  onClose,
  title,
  description,
  subhead,
  footer,
  cancellable = false,
  onSubmit,
  busy = false,
  closeLabel = '关闭',
  leadsBack = false,
  children,
}: FloatingFrameProps) {
  const parts = useFloatingParts(true);
  const [openedAt] = useState(() => performance.now());
  if (!parts) return null;
  const { BaseDialog } = parts;
  /**
   * Ignores the second click of the double click that opened the dialog: it would press whatever has appeared below the
   * pointer.
   */
  const onClickCapture = (event: MouseEvent) => {
    if (event.detail < 2 || performance.now() - openedAt > 500) return;
    event.preventDefault();
    event.stopPropagation();
  };
  const content = (
    <>
      <header
        className={classNames(
          'border-b px-6 pt-6 pb-3.5 in-data-scrolls:border-line max-md:px-4 max-md:pt-5',
          subhead ? 'mb-3.5 border-line' : 'border-transparent',
        )}
      >
        <BaseDialog.Title className={classNames('font-semibold text-dialog text-ink', leadsBack ? 'pl-8' : 'pr-10')}>
          {title}
        </BaseDialog.Title>
        {description ? (
          <BaseDialog.Description className="mt-1 pr-10 text-small">{description}</BaseDialog.Description>
        ) : null}
        {subhead ? <div className="mt-4">{subhead}</div> : null}
      </header>
      <div
        ref={markScrolling}
        className={classNames(
          'min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 py-0.5 max-md:px-4',
          !subhead && 'in-data-scrolls:pt-3.5',
        )}
      >
        {children}
      </div>
      <footer
        className={classNames(
          'flex flex-wrap justify-end gap-2 px-6 pb-6 max-md:px-4 max-md:pb-4',
          Boolean(footer) && 'border-transparent border-t pt-5.5 in-data-scrolls:border-line',
        )}
      >
        {cancellable && (
          <Button variant="secondary" disabled={busy} onClick={onClose}>
            取消
          </Button>
        )}
        {footer}
      </footer>
      {/* Last, so that the first field gets the focus and not this. */}
      <IconButton
        label={closeLabel}
        disabled={busy}
        onClick={onClose}
        className={classNames(
          'absolute top-4.5 max-md:top-2.75',
          leadsBack ? 'left-3.5 max-md:left-1' : 'right-4.5 max-md:right-2',
        )}
      >
        {leadsBack ? <ArrowLeft /> : <X />}
      </IconButton>
    </>
  );
  const look = 'relative flex min-h-0 flex-1 flex-col';
  if (!onSubmit) {
    return (
      <div className={look} onClickCapture={onClickCapture}>
        {content}
      </div>
    );
  }
  return (
    <form
      noValidate
      onClickCapture={onClickCapture}
      className={look}
      onSubmit={(event) => {
        event.preventDefault();
        // A dialog may stand inside another form's React tree.
        event.stopPropagation();
        if (!busy) onSubmit();
      }}
    >
      {content}
    </form>
  );
}

function markScrolling(body: HTMLElement | null) {
  if (!body) return;
  const mark = () => body.parentElement?.toggleAttribute('data-scrolls', body.scrollHeight > body.clientHeight);
  mark();
  let frame = 0;
  // In the next frame: the mark changes the paddings, and so the size that is observed.
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(mark);
  });
  observer.observe(body);
  return () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
  };
}
