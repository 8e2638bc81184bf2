/*
 * Sends an old address on to its successor: the query-aware table comes first, then the route's
 * own `redirectTo`, then the home page.
 */
import { Navigate, useLocation } from 'react-router';
import { findRouteByPath } from '#core/registries/routes.ts';
import { legacyRedirectTarget } from './legacy-redirects.ts';

export default function LegacySchoolRouteRedirect() {
  const { pathname, search } = useLocation();
  const target = legacyRedirectTarget(pathname, search) ?? findRouteByPath(pathname)?.redirectTo ?? '/';
  // `replace` keeps the old address out of the history, where going back would only redirect
  // again.
  return <Navigate to={target} replace />;
}
