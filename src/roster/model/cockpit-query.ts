import { type CockpitQuery, cockpitQuery } from '../contract/roster-overview.ts';

export const DEFAULT_COCKPIT_QUERY: CockpitQuery = cockpitQuery.parse({});

export function readCockpitQuery(address: URLSearchParams): CockpitQuery {
  return cockpitQuery.parse(Object.fromEntries(address));
}

/** The address with the changed values. It carries only what differs from the default, and keeps what is not ours. */
export function writeCockpitQuery(address: URLSearchParams, change: Partial<CockpitQuery>): URLSearchParams {
  const next = new URLSearchParams(address);
  next.delete('guardian'); // a filter that no longer exists
  for (const [name, value] of Object.entries(change)) {
    if (value === '' || value === DEFAULT_COCKPIT_QUERY[name as keyof CockpitQuery]) next.delete(name);
    else next.set(name, String(value));
  }
  return next;
}
