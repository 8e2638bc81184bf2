/*
 * Pins what the other catalogues rely on: table order, lookup by id, frozen rows and refusal of
 * duplicate ids.
 */
import { expect, test } from 'vitest';
import { createRegistry } from './registry.ts';

test('a registry keeps the order of its table and cannot be changed', () => {
  const registry = createRegistry('Colours', [
    { id: 'red', label: '红' },
    { id: 'blue', label: '蓝' },
  ]);
  expect(registry.all.map((row) => row.id)).toEqual(['red', 'blue']);
  expect(registry.get('blue')).toBe(registry.all[1]);
  // Every plain object inherits this name; the lookup must find only ids from the table.
  expect(registry.get('constructor')).toBeUndefined();
  expect(() => Object.assign(registry.all[0] ?? {}, { label: '绿' })).toThrow();
  expect(() => (registry.all as unknown[]).push({})).toThrow();
});

test('a repeated id stops the start and names the culprit', () => {
  const rows = [{ id: 'a' }, { id: 'b' }, { id: 'a' }];
  expect(() => createRegistry('RouteRegistry', rows)).toThrow('RouteRegistry contains duplicate id "a"');
});
