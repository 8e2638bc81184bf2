/** What is known of the page the browser loaded: only the first visible load tells how fast loading was. */
interface InitialPageState {
  initialPathname: string;
  initiallyHidden: boolean;
  /** The visitor has moved on since. */
  pathnameChanged: boolean;
  /** Shown again from the browser's back-forward cache. */
  restored: boolean;
}

let state: InitialPageState | null = null;

export function recordInitialPageState(): void {
  const recorded: InitialPageState = {
    initialPathname: location.pathname,
    initiallyHidden: document.visibilityState !== 'visible',
    pathnameChanged: false,
    restored: false,
  };
  state = recorded;
  window.addEventListener('pageshow', (event) => {
    if (event.persisted) recorded.restored = true;
  });
}

export function readInitialPageState(): Readonly<InitialPageState> | null {
  return state;
}

export function markPathnameChanged(path: string, base: string): void {
  if (state && pathBelow(base, state.initialPathname) !== path) state.pathnameChanged = true;
}

/** The path as the router sees it; null outside the base. */
export function pathBelow(base: string, pathname: string): string | null {
  const root = base.replace(/\/$/, '');
  if (pathname === root) return '/';
  return pathname.startsWith(`${root}/`) ? pathname.slice(root.length) : null;
}
