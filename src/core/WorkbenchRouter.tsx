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

/** What opens over a page, as the settings do, leaves it standing. */
const shownAt = ({ state, ...place }: Place): Omit<Place, 'state'> => state?.backgroundLocation ?? place;

/** The browser's address begins with the base, the router's places don't. */
const withoutBase = (pathname: string) => pathname.replace(/^\/workbench(?=\/|$)/, '') || '/';
const pageOf = (place: Place) => withoutBase(shownAt(place).pathname).replace(/\/+$/, '');
const classOf = (place: Place) => new URLSearchParams(shownAt(place).search).get('classId');

/** The same page with another class is another page. One that names none goes on with the class that it has. */
const isSamePage = (a: Place, b: Place) =>
  pageOf(a) === pageOf(b) && (classOf(a) ?? classOf(b)) === (classOf(b) ?? classOf(a));

/** The browser's history, where no step leads away from unsaved work unasked. */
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
        // By now the address is that of the step: who stays has to be led back.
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

/** What a page writes into its address while the settings lie over it is kept until they close, and theirs stays. */
const pageHistory = Object.assign(Object.create(history) as typeof history, {
  replace: (to: To, state?: unknown) => {
    const { state: opened, ...address } = history.location;
    if (!opened?.backgroundLocation) return history.replace(to, state);
    const { pathname = '/', search = '', hash = '' } = typeof to === 'string' ? parsePath(to) : to;
    const page = { ...opened.backgroundLocation, pathname: withoutBase(pathname), search, hash, state };
    return history.replace(address, { ...opened, backgroundLocation: page });
  },
});

/** Around the pages, not around what opens over them: for these the address is still that of the page. */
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
