import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import type { HoverOpen } from '../use-hover-open.ts';
import { focusFirstItem, moveInMenu } from './menu-keys.ts';

/** A menu beside the account menu. Who opens it with a key goes on inside, and comes back with the left arrow. */
export function SideMenu({
  label,
  hover,
  place,
  className,
  children,
}: {
  label: string;
  hover: HoverOpen;
  place: string;
  className: string;
  children: ReactNode;
}) {
  const menu = useRef<HTMLDivElement>(null);
  const opener = useRef<HTMLElement>(null);

  // Beside what opens it, but wholly on the screen: who holds many roles has a long list.
  useLayoutEffect(() => {
    if (!menu.current) return;
    const beyond = menu.current.getBoundingClientRect().bottom - (window.innerHeight - 8);
    if (beyond > 0) menu.current.style.translate = `0 ${-beyond}px`;
  }, []);

  useEffect(() => {
    const focused = document.activeElement;
    if (!(focused instanceof HTMLElement) || !focused.matches('[aria-expanded=true]:focus-visible')) return;
    opener.current = focused;
    focusFirstItem(menu.current);
  }, []);

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    if (event.key === 'ArrowLeft' && opener.current) {
      opener.current.focus();
      hover.setOpen(false);
    } else moveInMenu(event);
  }

  return (
    <div {...hover.hoverEvents} className={place}>
      <div
        ref={menu}
        role="menu"
        aria-label={label}
        tabIndex={-1}
        onKeyDown={onKeyDown}
        className={classNames('rounded-pop border border-line bg-raised p-1 shadow-pop', className)}
      >
        {children}
      </div>
    </div>
  );
}
