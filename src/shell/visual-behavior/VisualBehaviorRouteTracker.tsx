/*
 * Passes each observed path to the collector and draws nothing; the collector, with its listeners,
 * is created on first use.
 */
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { useObservedPath } from '#core/telemetry/route-trackers.tsx';
import { getVisualBehaviorCollector } from './collector.ts';

const observe = (path: string, route: RouteDescriptor | undefined) => getVisualBehaviorCollector().observe(path, route);

export function VisualBehaviorRouteTracker() {
  useObservedPath(observe);
  return null;
}
