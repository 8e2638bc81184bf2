import { DomainRegistry } from '#core/registries/domains.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import { buildFeatureSearchEntries } from './feature-search.ts';

/** The navigation leaves these out because other pages lead to them, yet teachers know them by name. */
const KNOWN_BY_NAME = ['class.recycle-bin', 'growth.behavior', 'tools.poster-editor'];

const domainLabels = new Map(DomainRegistry.all.map((domain) => [domain.id, domain.label]));
const knownByName = RouteRegistry.all
  .filter(({ id }) => KNOWN_BY_NAME.includes(id))
  .map((route) => ({ ...route, navigation: true }));

export const teacherSearchEntries = [
  ...buildFeatureSearchEntries(RouteRegistry.all, domainLabels, 'teacher'),
  ...buildFeatureSearchEntries(knownByName, domainLabels, 'teacher').map((entry) => ({ ...entry, isLast: true })),
];
