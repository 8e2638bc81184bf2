/*
 * Checks which resources a subject gets, how stored favourites are read and toggled, and the order
 * in which the map puzzle accepts its regions.
 */
import { expect, test } from 'vitest';
import { newPuzzle, pressCard, type Region, regions } from './map-puzzle.ts';
import { readFavourites, resourcesOf, withFavouriteToggled } from './subject-resources.ts';

// The ids are expected in the catalogue's order, so moving an entry there can break this test.
test.each([
  ['数学', ['resource-pack', 'quick-check', 'after-class', 'mental-math']],
  ['地理', ['resource-pack', 'quick-check', 'after-class', 'map-puzzle']],
] as const)('%s has its resources', (subject, ids) => {
  expect(resourcesOf(subject).map(({ id }) => id)).toEqual(ids);
});

test.each([
  [
    ['reading', 'gone', 'quick-check'],
    ['reading', 'quick-check'],
  ],
  [{ reading: true }, []],
  [undefined, []],
])('favourites stored as %j are read as %j', (stored, read) => expect(readFavourites(stored)).toEqual(read));

test('a new favourite comes last', () => {
  expect(withFavouriteToggled(['reading', 'timeline'], 'quick-check')).toEqual(['reading', 'timeline', 'quick-check']);
  expect(withFavouriteToggled(['reading', 'timeline'], 'reading')).toEqual(['timeline']);
});

test('the puzzle takes its regions in their order alone', () => {
  // The cast only tells the compiler that the first two regions exist.
  const [northWest, northEast] = regions as readonly Region[] as [Region, Region];
  const begun = newPuzzle();
  expect(new Set(begun.cards)).toEqual(new Set(regions));
  // The second region is pressed while the first is due, so it is marked and not placed.
  const marked = pressCard(begun, northEast);
  expect(marked).toMatchObject({ placed: 0, marked: northEast });
  expect(pressCard(marked, northEast).marked).toBeNull();
  const placed = pressCard(marked, northWest);
  expect(placed).toMatchObject({ placed: 1, marked: null });
  // toBe demands the same object: pressing a placed card changes nothing.
  expect(pressCard(placed, northWest)).toBe(placed);
  // Pressed in their own order, all eight regions are placed without a miss.
  expect(regions.reduce(pressCard, begun).placed).toBe(8);
});
