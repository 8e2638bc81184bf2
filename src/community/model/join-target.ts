import type { CircleSearchResult } from '../contract/circles.ts';

type Place = Pick<CircleSearchResult, 'name' | 'province' | 'city' | 'district'>;

/**
 * The circle that stood in the way of a new one: of those found, the one of the same name and region. A school of that
 * name in another town is somebody else's.
 */
export function joinTarget(rows: CircleSearchResult[], wanted: Place): string | null {
  const circles = rows.filter(({ hasOrg, id }) => hasOrg && id);
  const same = circles.find((row) =>
    (['name', 'province', 'city', 'district'] as const).every((field) => row[field] === wanted[field]),
  );
  return (same ?? circles[0])?.id ?? null;
}
