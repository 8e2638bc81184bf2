import { PerformanceRouteTracker, TrafficRouteTracker } from '#core/telemetry/route-trackers.tsx';
import { VisualBehaviorRouteTracker } from './visual-behavior/VisualBehaviorRouteTracker.tsx';

/** Everything that follows which pages are opened and how they do. */
export function RouteTrackers() {
  return (
    <>
      <TrafficRouteTracker />
      <PerformanceRouteTracker />
      <VisualBehaviorRouteTracker />
    </>
  );
}
