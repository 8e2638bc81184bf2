/*
 * Checks the settings and space type tables against the registries they point into, since their
 * links are plain strings that the compiler can't check.
 */
import { expect, test } from 'vitest';
import { CapabilityRegistry } from './capabilities.ts';
import { findRouteByPath } from './routes.ts';
import { listSettingsGroups, listSettingsInGroup, SettingsRegistry } from './settings-items.ts';
import { SpaceTypeRegistry } from './space-types.ts';

test('every row stands in a tab, and every page it leads to exists', () => {
  const listed = listSettingsGroups().flatMap((group) => listSettingsInGroup(group.id));
  // A row whose `group` names no tab is missing from `listed`, so the sizes differ. The set keeps
  // a row met twice from making up for a lost one.
  expect(new Set(listed).size).toBe(SettingsRegistry.all.length);
  for (const item of listed) if (item.href) expect(findRouteByPath(item.href)?.status, item.id).toBe('LIVE');
});

test('the tab decides, not the first word of the id', () => {
  expect(listSettingsInGroup('data').map((item) => item.id)).toEqual(['data.space', 'data.flow']);
  expect(listSettingsInGroup('lists')[0]?.id).toBe('data.subjects');
  expect(listSettingsInGroup('nothing')).toEqual([]);
});

test('space types name existing capabilities', () => {
  for (const type of SpaceTypeRegistry.all)
    for (const id of type.capabilities) expect(CapabilityRegistry.has(id)).toBe(true);
});
