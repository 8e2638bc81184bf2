import { useEffect } from 'react';
import { matchRoutes, useLocation } from 'react-router';
import { type RouteDescriptor, RouteRegistry } from '#core/registries/routes.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { getTrafficCollector } from './page-views.ts';
import { getPerformanceSampler } from './performance.ts';

const rows = RouteRegistry.all.map(({ id, path }) => ({ id, path }));

let latest: { pathname: string; route: RouteDescriptor | undefined } | undefined;

/** The route as the router ranks it, not as the write guard looks it up. Every tracker asks for the same path. */
function matchedRoute(pathname: string): RouteDescriptor | undefined {
  if (latest?.pathname !== pathname) {
    const id = matchRoutes(rows, pathname)?.at(-1)?.route.id;
    latest = { pathname, route: id ? RouteRegistry.get(id) : undefined };
  }
  return latest.route;
}

/** Tells `observe`, the same function each time, of every path that the page comes to. */
export function useObservedPath(observe: (path: string, route: RouteDescriptor | undefined) => void): void {
  const { pathname } = useLocation();
  useEffect(() => {
    if (isDemoBuild) return;
    try {
      observe(pathname, matchedRoute(pathname));
    } catch {
      // Measuring must not disturb the page.
    }
  }, [pathname, observe]);
}

const countView = (path: string, route: RouteDescriptor | undefined) => getTrafficCollector().observe(path, route);
const measure = (path: string, route: RouteDescriptor | undefined) =>
  getPerformanceSampler('/workbench').observe(path, route);

export function TrafficRouteTracker() {
  useObservedPath(countView);
  return null;
}

export function PerformanceRouteTracker() {
  useObservedPath(measure);
  return null;
}
