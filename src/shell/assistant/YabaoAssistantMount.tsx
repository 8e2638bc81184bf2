import { lazy, Suspense, useRef, useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Yabao } from '#core/kit/Yabao.tsx';
import { useSession } from '#core/session/session.ts';

const loadAssistant = () => import('./YabaoAssistant.tsx');
const YabaoAssistantWidget = lazy(async () => ({ default: (await loadAssistant()).YabaoAssistantWidget }));

/** 芽宝 in the corner of the page. Everything behind its button comes when somebody reaches for it. */
export function YabaoAssistantMount() {
  const { session, preview } = useSession();
  return session && !preview ? <AssistantCorner /> : null;
}

function AssistantCorner() {
  const [open, setOpen] = useState<boolean>();
  const [busy, setBusy] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const close = () => {
    setOpen(false);
    button.current?.focus();
  };
  return (
    <div
      data-page-agent-blocked
      data-page-agent-not-interactive
      data-page-agent-ignore="true"
      className={classNames(
        // In a page's action bar on the phone it is a button among buttons.
        'group fixed right-[calc(var(--side-panel)+20px)] bottom-5 print:hidden [body:has([data-desktop-page-actions])_&]:max-md:right-4',
        busy ? 'z-90' : 'z-40',
      )}
    >
      {open === undefined ? null : (
        <Suspense>
          <YabaoAssistantWidget open={open} onClose={close} onBusyChange={setBusy} />
        </Suspense>
      )}
      <button
        ref={button}
        type="button"
        data-tooltip={open ? undefined : '芽宝助手'}
        aria-label={open ? '收起芽宝助手' : '打开芽宝助手'}
        aria-expanded={open ?? false}
        onPointerEnter={loadAssistant}
        onFocus={loadAssistant}
        onClick={() => setOpen(!open)}
        className="grid size-14 place-items-center rounded-full border border-line bg-raised shadow-pop [body:has([data-desktop-page-actions])_&]:max-md:size-11 [body:has([data-desktop-page-actions])_&]:max-md:shadow-none [body:has([data-desktop-page-actions])_&]:max-md:*:size-8"
      >
        <Yabao mood={busy ? 'look' : 'smile'} size={42} />
      </button>
    </div>
  );
}
