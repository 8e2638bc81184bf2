/*
 * Builds the 'school-admin' search entries once, on import, from the registered routes and a map
 * of domain ids to labels.
 */
import { DomainRegistry } from '#core/registries/domains.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import { buildFeatureSearchEntries } from '#shell/search/feature-search.ts';

export const schoolAdminSearchEntries = buildFeatureSearchEntries(
  RouteRegistry.all,
  new Map(DomainRegistry.all.map((domain) => [domain.id, domain.label])),
  'school-admin',
);
