import type { ReactNode } from 'react';
import {
  unstable_HistoryRouter as HistoryRouter,
  type Location,
  type To,
  UNSAFE_createBrowserHistory,
} from 'react-router';
import { mayLeavePage } from './unsaved-work.ts';

const BASE = '/workbench/';

/** What opens over a page, as the settings do, leaves it standing. */
const pageOf = ({ pathname, state }: Pick<Location, 'pathname' | 'state'>): string =>
  (state?.backgroundLocation?.pathname ?? pathname).replace(/\/+$/, '');

/** The browser's history, where no step leads away from unsaved work unasked. */
function guardedHistory() {
  const history = UNSAFE_createBrowserHistory({ v5Compat: true });
  let shown = history.location;
  let isReturning = false;

  const pathOf = (to: To) => (typeof to === 'string' ? new URL(history.createHref(to), location.href) : to).pathname;
  const mayGo = (to: To, state: unknown) => {
    const pathname = pathOf(to) ?? shown.pathname;
    return pageOf({ pathname, state }) === pageOf(shown) || mayLeavePage();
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
