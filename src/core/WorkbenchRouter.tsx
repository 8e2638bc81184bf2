import { type ReactNode, useContext, useMemo } from 'react';
import {
  unstable_HistoryRouter as HistoryRouter,
  type Location,
  parsePath,
  type To,
  UNSAFE_createBrowserHistory,
  UNSAFE_LocationContext,
  UNSAFE_NavigationContext,
} from 'react-router';
import { mayLeavePage } from './page/unsaved-work.ts';

const BASE = '/workbench/';

type Place = Pick<Location, 'pathname' | 'search' | 'state'>;

/** The page that is shown. While the settings are open, it is the page behind them. */
const shownAt = ({ state, ...place }: Place): Omit<Place, 'state'> => state?.backgroundLocation ?? place;

/** The browser's address begins with the base, the router's places don't. */
const withoutBase = (pathname: string) => pathname.replace(/^\/workbench(?=\/|$)/, '') || '/';
const pageOf = (place: Place) => withoutBase(shownAt(place).pathname).replace(/\/+$/, '');
const classOf = (place: Place) => new URLSearchParams(shownAt(place).search).get('classId');

/** An address with another class counts as another page; one without a class keeps the class that is shown. */
const isSamePage = (a: Place, b: Place) =>
  pageOf(a) === pageOf(b) && (classOf(a) ?? classOf(b)) === (classOf(b) ?? classOf(a));

/** The browser's history, which asks before any step that would lose unsaved work. */
function guardedHistory() {
  const history = UNSAFE_createBrowserHistory({ v5Compat: true });
  let shown = history.location;
  let isReturning = false;

  const mayGo = (to: To, state: unknown) => {
    const target = typeof to === 'string' ? new URL(history.createHref(to), location.href) : to;
    const { pathname = shown.pathname, search = '' } = target;
    return isSamePage({ pathname, search, state }, shown) || mayLeavePage();
  };

  return Object.assign(Object.create(history) as typeof history, {
    push: (to: To, state?: unknown) => mayGo(to, state) && history.push(to, state),
    replace: (to: To, state?: unknown) => mayGo(to, state) && history.replace(to, state),
    listen: (tell: Parameters<typeof history.listen>[0]) =>
      history.listen((step) => {
        if (isReturning) {
          isReturning = false;
          return;
        }
        // The browser has already changed its address: if the teacher stays, it has to be taken back.
        if (step.action === 'POP' && step.delta && !mayGo(step.location, step.location.state)) {
          isReturning = true;
          history.go(-step.delta);
          return;
        }
        const page = shown.state?.backgroundLocation;
        const isBack = step.delta === -1 && page && pageOf(page) === pageOf(step.location);
        if (isBack && page.search !== step.location.search) {
          history.replace({ ...step.location, search: page.search, hash: page.hash }, page.state);
          return;
        }
        shown = step.location;
        tell(step);
      }),
  });
}

const history = guardedHistory();

/** For pages behind the open settings: what they write into their address is kept until the settings close. */
const pageHistory = Object.assign(Object.create(history) as typeof history, {
  replace: (to: To, state?: unknown) => {
    const { state: opened, ...address } = history.location;
    if (!opened?.backgroundLocation) return history.replace(to, state);
    const { pathname = '/', search = '', hash = '' } = typeof to === 'string' ? parsePath(to) : to;
    const page = { ...opened.backgroundLocation, pathname: withoutBase(pathname), search, hash, state };
    return history.replace(address, { ...opened, backgroundLocation: page });
  },
});

/** Gives pages their own address, also while the settings are open over them and the browser shows that of the settings. */
export function PageRouting({ children }: { children: ReactNode }) {
  const router = useContext(UNSAFE_NavigationContext);
  const routing = useMemo(() => ({ ...router, navigator: pageHistory }), [router]);
  const { location, navigationType } = useContext(UNSAFE_LocationContext);
  const page: Location = location.state?.backgroundLocation ?? location;
  const place = useMemo(() => ({ location: page, navigationType }), [page, navigationType]);
  return (
    <UNSAFE_NavigationContext value={routing}>
      <UNSAFE_LocationContext value={place}>{children}</UNSAFE_LocationContext>
    </UNSAFE_NavigationContext>
  );
}

export function WorkbenchRouter({ children }: { children: ReactNode }) {
  return (
    <HistoryRouter basename={BASE} history={history}>
      {children}
    </HistoryRouter>
  );
}
