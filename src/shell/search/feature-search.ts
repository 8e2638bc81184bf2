/*
 * Turns route descriptors into searchable entries and ranks them against what is typed. Entries
 * are built in navigation order, and ranking keeps that order for an empty query and between equal
 * scores. Both sides of a comparison go through the same normalization.
 */
import type { RouteDescriptor, RouteShell, RouteStatus } from '#core/registries/routes.ts';

export type FeatureSearchEntry = {
  id: string;
  label: string;
  path: string;
  domainLabel: string;
  status: RouteStatus;
  order: number;
  /** Found by its name alone, after all others. */
  isLast?: boolean;
};

/** What can be found from within a shell: a console finds its own pages, a teacher all that navigation shows. */
export function buildFeatureSearchEntries(
  routes: readonly RouteDescriptor[],
  domainLabels: ReadonlyMap<string, string>,
  shell: RouteShell,
): FeatureSearchEntry[] {
  const ofConsole = shell === 'school-admin' || shell === 'platform-admin';
  // filter returns a new array, so the sort below leaves the caller's routes in their order.
  return routes
    .filter((route) => route.status !== 'RETIRED' && !route.path.includes('/:'))
    .filter((route) =>
      ofConsole ? route.shell === shell : route.navigation === true || route.domainId === 'workbench',
    )
    .sort((a, b) => a.order - b.order)
    .map(({ id, label, path, domainId, status, order }) => ({
      id,
      label,
      path,
      domainLabel: domainLabels.get(domainId) ?? '',
      status,
      order,
    }));
}

export function normalizeSearchText(text: string): string {
  return text.trim().toLocaleLowerCase().replace(/\s+/g, ' ');
}

/**
 * Expects a normalized query that is not empty: an empty one would match every label.
 */
function score(entry: FeatureSearchEntry, query: string): number {
  const label = normalizeSearchText(entry.label);
  if (entry.isLast) return label.includes(query) ? 1 : 0;
  const domain = normalizeSearchText(entry.domainLabel);
  // An exact name wins over everything else, since a label that merely starts with the query
  // reaches at most 700 + 180 + 40 = 920.
  const byLabel = label === query ? 1000 : label.startsWith(query) ? 700 : label.includes(query) ? 500 : 0;
  const byDomain = domain.startsWith(query) ? 180 : domain.includes(query) ? 100 : 0;
  const byPath = normalizeSearchText(entry.path).includes(query) ? 40 : 0;
  return byLabel + byDomain + byPath;
}

export function rankFeatureSearch(
  entries: readonly FeatureSearchEntry[],
  query: string,
  limit = 8,
): FeatureSearchEntry[] {
  const wanted = normalizeSearchText(query);
  if (!wanted) return entries.slice(0, limit);
  // Sorting is stable, so equal points keep the order of the entries. The limit comes after it, or
  // better matches further down would be lost.
  return entries
    .map((entry) => ({ entry, points: score(entry, wanted) }))
    .filter(({ points }) => points > 0)
    .sort((a, b) => b.points - a.points)
    .slice(0, limit)
    .map(({ entry }) => entry);
}

/**
 * Statuses other than these two get no chip.
 */
export function searchStatusChip(status: RouteStatus): string | undefined {
  if (status === 'PLACEHOLDER') return '待接入';
  return status === 'BETA' ? '测试' : undefined;
}
