/*
 * Fails when a route's component has no loader or a loader no route, `dashboard` excepted.
 */
import { expect, test } from 'vitest';
import { RouteRegistry } from '#core/registries/routes.ts';
import { pages } from './pages.ts';

test('every route has a page, and every page a route', () => {
  const components = new Set(RouteRegistry.all.map(({ component }) => component));
  expect(components).toEqual(new Set(['dashboard', ...Object.keys(pages)]));
});
