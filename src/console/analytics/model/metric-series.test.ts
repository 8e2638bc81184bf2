/*
 * Checks that a series keeps its gaps and that a pointer's position is turned into the index of a
 * bucket.
 */
import { expect, test } from 'vitest';
import { buildMetricSeries, pointerBucketIndex } from './metric-series.ts';

test('a missing value breaks the line and has no point, a 0 has one', () => {
  const { points, peak, path } = buildMetricSeries([4, null, 0, undefined]);
  expect(points.map((point) => point?.value ?? null)).toEqual([4, null, 0, null]);
  expect(peak).toBe(4);
  expect(path.match(/M/g)).toHaveLength(2);
  expect(buildMetricSeries([null])).toMatchObject({ peak: 0, path: '', area: '' });
});

// The plot begins at 100 and is 100 wide: 149 gives 1.96 and so part 1, while 99 and 500 are held
// to the first and last part.
test.each([
  [100, 0],
  [149, 1],
  [99, 0],
  [500, 3],
])('a press at %i is in part %i', (x, index) => {
  expect(pointerBucketIndex(x, 100, 100, 4)).toBe(index);
});

test('without a plot no part is pressed', () => {
  expect([pointerBucketIndex(5, 0, 0, 4), pointerBucketIndex(5, 0, 10, 0)]).toEqual([-1, -1]);
});
