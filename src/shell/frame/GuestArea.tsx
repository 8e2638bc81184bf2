import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { requestGuestLogin } from '#core/guest/guest-preview.ts';
import { findRouteByPath } from '#core/registries/routes.ts';
import { ASKING_PAGES, guestTarget } from './guest-target.ts';

/** On these a guest works as a teacher does: what comes of it stays in the browser, and they refuse the rest themselves. */
const OPEN_TO_GUESTS = [
  ...ASKING_PAGES,
  'attendance',
  'class-cadre-management',
  'classroom-random-picker',
  'classroom-timer',
  'countdown-hub',
  'dormitory-management',
  'resource-hub',
  'run-exercise-management',
  'seating-hub',
];

/**
 * Lets a guest look at a page and move the focus about. Whatever acts on the page is stopped before the page hears
 * of it, also in what floats above it, and offers the login instead.
 */
export function GuestArea({ children }: { children: ReactNode }) {
  const location = useLocation();
  const navigate = useNavigate();
  const target = guestTarget(location);

  useEffect(() => {
    if (target === undefined) return;
    navigate(target, { replace: true });
    requestGuestLogin();
  }, [target, navigate]);

  if (OPEN_TO_GUESTS.includes(findRouteByPath(location.pathname)?.component ?? '')) {
    return target === undefined ? children : null;
  }
  return (
    <div
      className="contents"
      onClickCapture={offerLogin}
      onPointerDownCapture={(event) => {
        if (
          isInside(
            event,
            'button, a, input, select, textarea, [role=button], [role=tab], [role=combobox], [draggable=true]',
          )
        ) {
          offerLogin(event);
        }
      }}
      onKeyDownCapture={(event) => {
        if (actsOnPage(event)) offerLogin(event);
      }}
      onBeforeInputCapture={offerLogin}
      onInputCapture={offerLogin}
      onSubmitCapture={offerLogin}
    >
      {target === undefined ? children : null}
    </div>
  );
}

function offerLogin(event: SyntheticEvent): void {
  event.preventDefault();
  event.stopPropagation();
  requestGuestLogin();
}

function isInside(event: SyntheticEvent, selector: string): boolean {
  return event.target instanceof Element && event.target.closest(selector) !== null;
}

function actsOnPage(event: KeyboardEvent): boolean {
  if (event.key === 'Enter' || event.key === ' ') return true;
  if (event.key === 'Tab' || event.key === 'Escape') return false;
  return isInside(event, 'button, input, select, textarea, [role=combobox], [role=tab], [contenteditable=true]');
}
