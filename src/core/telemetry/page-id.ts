import type { RouteDescriptor } from '#core/registries/routes.ts';

/** The name of a page in anonymous figures. Consoles, and pages that are not built yet, have none. */
export function telemetryPageId(route: RouteDescriptor | undefined): string | null {
  if (!route || route.redirectTo) return null;
  const isOpen = route.status === 'LIVE' || route.status === 'BETA';
  const isCounted = !route.shell || route.shell === 'teacher' || route.shell === 'public';
  const isPlain = route.id.length <= 100 && /^[a-z][a-z0-9]*([.-][a-z0-9]+)*$/.test(route.id);
  return isOpen && isCounted && isPlain ? route.id : null;
}
