import type { UserLocationsState } from './use-user-locations.ts';

/** Where the teachers are: the other view of the growth page. */
export function LocationsView(_: { state: UserLocationsState; onRetry: () => void }) {
  return null;
}
