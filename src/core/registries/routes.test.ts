/*
 * Checks the route table against the catalogues it names, then the functions that read it. The
 * first test walks all rows, so a new page is covered without being added here. The lists further
 * down are written out by hand and change whenever a page joins, leaves or moves within a menu.
 */
import { expect, test } from 'vitest';
import { CapabilityRegistry } from './capabilities.ts';
import { DomainRegistry } from './domains.ts';
import { dataModeForPath, findRouteByPath, listNavigationRoutes, RouteRegistry, routeStatusLabel } from './routes.ts';

test('the table holds every page once, and what its rows name exists', () => {
  // createRegistry refuses only a repeated id, so two rows with the same path would get past it;
  // this catches them.
  expect(new Set(RouteRegistry.all.map((route) => route.path)).size).toBe(RouteRegistry.all.length);
  for (const route of RouteRegistry.all) {
    expect(DomainRegistry.has(route.domainId), route.id).toBe(true);
    if (route.requiredCapability) {
      const actions = CapabilityRegistry.get(route.requiredCapability)?.actions;
      // Capability and action are plain strings in a route, so a misspelt one compiles and shows
      // up here.
      expect(actions, route.id).toContain(route.requiredAction);
    }
    if (route.status === 'RETIRED') {
      const successor = findRouteByPath(route.redirectTo ?? '');
      // One step must reach an open page: a retired path that leads to another retired path fails.
      expect(successor?.status, route.id).toBe('LIVE');
    }
  }
});

test.each([
  ['/', 'workbench.home'],
  ['', 'workbench.home'],
  ['/class/roster/', 'class.roster'],
  ['/class/roster/42', 'class.student'],
  ['/class/roster/7/notes', 'class.student'],
  ['/Class/roster', undefined],
  ['/sso/', 'school.sso-entry'],
  ['/sso/no1', 'school.sso-login'],
  ['/data', 'data.hub'],
  ['/data/other', undefined],
  ['/school/circle/9', 'legacy.school.circle'],
  ['/community/circle/9', 'community.circle'],
])('%s is the page %s', (path, id) => {
  // Optional chaining lets paths without a page be compared with undefined.
  expect(findRouteByPath(path)?.id).toBe(id);
});

test.each([
  ['/', 'LIVE'],
  ['/admin/performance', 'LIVE'],
  ['/labs/behavior-ledger', 'PREVIEW'],
  ['/school/approvals', 'PLACEHOLDER'],
  ['/platform/usage', 'PLACEHOLDER'],
  ['/no/such/page', 'PLACEHOLDER'],
])('writing at %s is judged as %s', (path, mode) => {
  expect(dataModeForPath(path)).toBe(mode);
});

test('each domain lists its open pages by order, then by the table', () => {
  // Domains come in table order, and an empty menu would still appear as an empty list.
  const listed = DomainRegistry.all.map((domain) => listNavigationRoutes(domain.id).map((route) => route.id));
  expect(listed).toEqual([
    ['workbench.home'],
    ['class.roster', 'class.attendance', 'tasks.assignments', 'class.collaboration', 'tools.timetable'],
    [
      'growth.evaluate',
      'class.observation-log',
      'growth.behavior-stats',
      'growth.term-comments',
      'growth.reports',
      'data.grades',
    ],
    [
      'tools.resources',
      'tools.random-picker',
      'tools.timer',
      'tools.seating',
      'tools.countdown',
      'tools.calendar',
      'tools.duty',
      'tools.courseware',
      'class.cadres',
      'class.everyone',
      'class.dormitory',
      'tools.display',
      'class.run-exercise',
    ],
    [
      'affairs.todo-calendar',
      'affairs.parent-contact',
      'class.followups',
      'tools.personal-timetable',
      'projects.hub',
      'school.overview',
    ],
  ]);
});

test('a status has a label, anything else has none', () => {
  expect(routeStatusLabel('BETA')).toBe('测试开放');
  // An inherited property name must not pass for a status.
  expect(routeStatusLabel('toString')).toBeUndefined();
});
