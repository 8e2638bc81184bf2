/*
 * Shows a card with a QR code under a button while the button is rested on or pressed. The open
 * state and its delays come from `useHoverOpen`; the wrapper adds closing by Escape and on loss of
 * focus. The card lies inside the wrapper and keeps its distance by padding, not margin, so the
 * pointer crosses no gap on its way from button to card.
 */
import { QrCode } from 'lucide-react';
import { buttonLook } from '#core/kit/Button.tsx';
import { useHoverOpen } from '../use-hover-open.ts';

/** The way to the assistant on the phone: resting on it shows the mini program's code. */
export function AssistantCard() {
  const { open, setOpen, press, hoverEvents } = useHoverOpen({ openDelayMs: 120, closeDelayMs: 160 });
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches over the button inside
    <div
      {...hoverEvents}
      onKeyDown={(event) => {
        // The key event bubbles up from the button, as nothing in the card takes the focus.
        if (event.key === 'Escape') setOpen(false);
      }}
      onBlur={() => setOpen(false)}
      className="relative shrink-0"
    >
      <button
        type="button"
        aria-label="课岚助手，悬停查看小程序码"
        aria-expanded={open}
        onClick={press}
        className={buttonLook('ghost')}
      >
        <QrCode aria-hidden="true" className="max-md:size-5" />
        <span className="max-xl:hidden">课岚助手</span>
      </button>
      {open ? (
        <div className="absolute top-full right-0 z-60 pt-2.5">
          <div className="w-max rounded-pop border border-line bg-raised p-3 text-center shadow-pop">
            <img src="/workbench/mini-program-code.jpg" alt="课岚助手微信小程序码" width={176} height={176} />
            <p className="mt-2 font-semibold text-ink text-small">课岚助手</p>
            <p className="text-ink-3 text-note">微信扫码，随时管理班级</p>
          </div>
        </div>
      ) : null}
    </div>
  );
}
