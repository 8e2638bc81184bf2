import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import type { NavDomain } from '#core/registries/domains.ts';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { useHoverOpen } from '../use-hover-open.ts';
import { preloadOnPointing } from './NavEntryLink.tsx';
import { NavEntryList } from './NavEntryList.tsx';
import { NavIcon } from './NavIcon.tsx';

/** A domain of the collapsed sidebar: an icon whose pages open beside it. */
export function DomainFlyout({
  domain,
  routes,
  isCurrent,
  onNavigate,
}: {
  domain: NavDomain;
  routes: readonly RouteDescriptor[];
  isCurrent: boolean;
  onNavigate?: () => void;
}) {
  const { open, setOpen, press, hoverEvents } = useHoverOpen({ openDelayMs: 120, closeDelayMs: 160 });
  const button = useRef<HTMLButtonElement>(null);
  const card = useRef<HTMLDivElement>(null);

  // Fixed, because the icon column scrolls; as high as the button, but wholly on the screen.
  useLayoutEffect(() => {
    if (!open || !button.current || !card.current) return;
    const { top, right } = button.current.getBoundingClientRect();
    const lowest = window.innerHeight - card.current.offsetHeight - 8;
    card.current.style.top = `${Math.max(8, Math.min(top, lowest))}px`;
    card.current.style.left = `${right}px`;
  }, [open]);

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'ArrowRight' && event.target === button.current) {
      event.preventDefault();
      setOpen(true);
    }
    if (event.key === 'Escape' && open) {
      event.stopPropagation();
      setOpen(false);
      button.current?.focus();
    }
  }

  function navigate(): void {
    setOpen(false);
    button.current?.focus(); // the link goes, and with it the teacher's place
    onNavigate?.();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches over the button and the links inside
    <div
      {...hoverEvents}
      onKeyDown={onKeyDown}
      onBlur={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget)) setOpen(false);
      }}
    >
      <button
        ref={button}
        type="button"
        aria-label={`${domain.label}菜单`}
        title={domain.label}
        aria-expanded={open}
        onClick={press}
        {...preloadOnPointing(routes[0]?.component ?? '')}
        className={classNames(
          'relative grid h-11 w-13 place-items-center rounded-control transition-colors',
          isCurrent ? 'bg-primary-soft' : 'hover:bg-sunken',
        )}
      >
        <NavIcon name={domain.icon} size={20} />
        {isCurrent ? <Leaf className="absolute top-1 right-1 size-2.5" /> : null}
      </button>
      {open ? (
        // The padding bridges the gap to the button: the pointer never leaves on its way.
        <div ref={card} className="fixed pl-2.5">
          <div className="max-h-[calc(100vh-16px)] min-w-48 overflow-y-auto rounded-pop border border-line bg-raised p-1 shadow-pop">
            <p className="px-2.5 pt-2 pb-1 font-semibold text-ink text-small">{domain.label}</p>
            <NavEntryList routes={routes} place="flyout" onNavigate={navigate} />
          </div>
        </div>
      ) : null}
    </div>
  );
}
