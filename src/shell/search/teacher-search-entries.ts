import { DomainRegistry } from '#core/registries/domains.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import { buildFeatureSearchEntries } from './feature-search.ts';

export const teacherSearchEntries = buildFeatureSearchEntries(
  RouteRegistry.all,
  new Map(DomainRegistry.all.map((domain) => [domain.id, domain.label])),
  'teacher',
);
