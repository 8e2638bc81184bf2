import type { ReactNode } from 'react';
import {
  unstable_HistoryRouter as HistoryRouter,
  type Location,
  type To,
  UNSAFE_createBrowserHistory,
} from 'react-router';
import { mayLeavePage } from './unsaved-work.ts';

const BASE = '/workbench/';

type Place = Pick<Location, 'pathname' | 'search' | 'state'>;

/** What opens over a page, as the settings do, leaves it standing. */
const shownAt = ({ state, ...place }: Place): Omit<Place, 'state'> => state?.backgroundLocation ?? place;

const pageOf = (place: Place) => shownAt(place).pathname.replace(/\/+$/, '');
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
        shown = step.location;
        tell(step);
      }),
  });
}

const history = guardedHistory();

export function WorkbenchRouter({ children }: { children: ReactNode }) {
  return (
    <HistoryRouter basename={BASE} history={history}>
      {children}
    </HistoryRouter>
  );
}
