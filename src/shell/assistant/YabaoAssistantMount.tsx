import { useEffect, useRef, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { once } from '#core/kit/once.ts';
import { Yabao } from '#core/kit/Yabao.tsx';
import { lazy } from '#core/lazy.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';

const Widget = lazy(async () => (await import('./YabaoAssistant.tsx')).YabaoAssistantWidget);
// Whoever presses tries again and then sees why it failed.
const preloadWidget = () => void Widget.preload().catch(() => {});

/** 芽宝 in the corner of the page. Everything behind its button comes when somebody reaches for it. */
export function YabaoAssistantMount() {
  const { session } = useSession();
  return session && !isDemoBuild ? <AssistantCorner /> : null;
}

function AssistantCorner() {
  /** Null until the first press; what was written to it outlives closing. */
  const [open, setOpen] = useState<boolean | null>(null);
  const [busy, setBusy] = useState(false);
  const [hasNews, setHasNews] = useState(false);
  const corner = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);

  // A dialog that the assistant has filled in would cover what it says about it, until the teacher turns to the dialog.
  useEffect(() => {
    if (busy) setHasNews(true);
    if (busy || !hasNews) return;
    const onPress = ({ target }: Event) => setHasNews(corner.current?.contains(target as Node) ?? false);
    window.addEventListener('pointerdown', onPress, true);
    return () => window.removeEventListener('pointerdown', onPress, true);
  }, [busy, hasNews]);

  function close(): void {
    setOpen(false);
    button.current?.focus();
  }

  return (
    <div
      ref={corner}
      data-beside-panel
      data-page-agent-blocked
      data-page-agent-not-interactive
      data-page-agent-ignore="true"
      // A dialog hides from screen readers all but live regions: whoever reads by ear must find the way to stop.
      aria-live={busy ? 'off' : undefined}
      className={classNames(
        // In a page's action bar on the phone it is a button among buttons.
        'fixed right-[calc(var(--side-panel)+20px)] bottom-5 print:hidden [body:has([data-desktop-page-actions])_&]:max-md:right-4',
        busy || (open && hasNews) ? 'z-90' : 'z-40',
      )}
    >
      {open !== null ? <Widget open={open} onClose={close} onBusyChange={setBusy} /> : null}
      <button
        ref={button}
        type="button"
        data-tooltip={open ? undefined : '芽宝助手'}
        aria-label={open ? '收起芽宝助手' : '打开芽宝助手'}
        aria-expanded={open === true}
        onPointerEnter={preloadWidget}
        onFocus={preloadWidget}
        onClick={once(() => setOpen(!open))}
        className="grid size-14 place-items-center rounded-full border border-line bg-raised shadow-pop [body:has([data-desktop-page-actions])_&]:max-md:size-11 [body:has([data-desktop-page-actions])_&]:max-md:shadow-none [body:has([data-desktop-page-actions])_&]:max-md:*:size-8"
      >
        <Yabao mood={busy ? 'look' : 'smile'} size={42} />
      </button>
    </div>
  );
}
