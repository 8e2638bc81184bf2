/*
 * Checks how an address is read into a section and a place, and how a new choice is written back
 * into the query.
 */
import { expect, test } from 'vitest';
import { placeIn, sectionAt, withChoice } from './sections.ts';

const query = (text: string) => new URLSearchParams(text);

// Only the route platform.growth heeds the section parameter: in the last row the route is
// unknown, and section=behavior still leads to the dashboard. A section that does not exist ends
// there too.
test.each([
  ['platform.data.behavior', '', 'behavior', '/admin/behavior'],
  ['platform.growth', 'section=behavior&tab=models', 'behavior', '/admin/behavior'],
  ['platform.growth', '', 'dashboard', '/admin/data-dashboard'],
  ['platform.growth', 'section=nowhere', 'dashboard', '/admin/data-dashboard'],
  [undefined, 'section=behavior', 'dashboard', '/admin/data-dashboard'],
])('%s with "%s" is the section %s', (routeId, search, section, path) => {
  expect(sectionAt(routeId, query(search))).toMatchObject({
    section,
    route: { path },
    isOld: routeId === 'platform.growth',
  });
});

// Unknown or absent names fall back to the first entry. A model counts only under the tab models,
// so industry and presets ignore it.
test.each([
  ['platform', 'tab=nowhere', 'platform/core'],
  ['platform', 'tab=industry&model=funnel', 'platform/industry'],
  ['behavior', 'model=funnel', 'behavior/models-funnel'],
  ['behavior', 'tab=models&model=nowhere', 'behavior/models-events'],
  ['behavior', 'tab=presets&model=funnel', 'behavior/presets'],
])('%s with "%s" shows %s', (section, search, panel) => {
  expect(placeIn(section, query(search)).panel).toBe(panel);
});

test('another tab forgets the model and keeps what panels have in the address', () => {
  // The days parameter stands for anything a panel keeps in the query.
  const now = query('tab=models&model=funnel&days=7');
  expect(withChoice(now, { tab: 'presets' })).toBe('?tab=presets&days=7');
  // Setting a name that is already present keeps its position, hence model still comes before
  // days.
  expect(withChoice(now, { model: 'path' })).toBe('?tab=models&model=path&days=7');
});
