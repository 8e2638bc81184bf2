/*
 * Pins the geometry of two charts: the curve and area of the growth trend, and the polygon of five
 * scores. The expected paths are literal strings, so a change of size, margin or smoothing shows
 * up here.
 */
import { expect, test } from 'vitest';
import { boundScore, radarDataPoints } from './radar-chart.ts';
import { type GrowthTrendPoint, trendChartPaths, trendChartPoints } from './trend-chart.ts';

/**
 * Only the first month has a MORAL value; the others lack the key, to show that a missing
 * dimension is drawn as 0.
 */
const months = (...values: number[]): GrowthTrendPoint[] =>
  values.map((growthValueDelta, place) => ({
    monthKey: `2026-0${place + 1}`,
    monthLabel: `${place + 1}月`,
    growthValueDelta,
    beanDelta: 0,
    dimensions: place === 0 ? { MORAL: 5 } : {},
  }));
/**
 * y grows downwards: 16 is the top of the curve and 134 the bottom.
 */
const heights = (points: GrowthTrendPoint[]) => trendChartPoints(points, 'TOTAL').map(({ y }) => Number(y.toFixed(2)));

// The scale starts at 0, not at the smallest month: with 48 at the top, 18 lies at 134 - 118 × 18
// / 48 = 89.75.
test('the curve of six months', () => {
  const { line, area } = trendChartPaths(months(18, 23, 31, 27, 39, 48), 'TOTAL');
  expect(line).toBe(
    'M 16.00 89.75 C 35.52 87.29, 74.56 83.85, 113.60 77.46 C 152.64 71.07, 172.16 59.76, 211.20 57.79 ' +
      'C 250.24 55.82, 269.76 71.56, 308.80 67.63 C 347.84 63.69, 367.36 48.45, 406.40 38.13 ' +
      'C 445.44 27.80, 484.48 20.43, 504.00 16.00',
  );
  expect(area).toBe(`${line} L 504.00 150.00 L 16.00 150.00 Z`);
});

// With a loss the scale starts there instead, so -10 lies at 134. Two zeros leave no range to
// divide by and must lie flat at the bottom.
test('few months, none, and losses', () => {
  expect(trendChartPaths(months(7), 'TOTAL')).toMatchObject({ line: 'M 260.00 16.00', dots: [{ x: 260, y: 16 }] });
  expect(trendChartPaths([], 'TOTAL')).toEqual({ line: '', area: '', dots: [] });
  expect(heights(months(0, 0))).toEqual([134, 134]);
  expect(heights(months(-10, 20))).toEqual([134, 16]);
  expect(trendChartPoints(months(1, 1), 'MORAL').map(({ y }) => y)).toEqual([16, 134]);
});

// 0 is the centre at 80,80 and 100 lies 66 away. The first score points straight up, so 82 gives y
// = 80 - 54.12 = 25.88.
test.each([
  [[0, 0, 0, 0, 0], '80.00,80.00 80.00,80.00 80.00,80.00 80.00,80.00 80.00,80.00'],
  [[100, 100, 100, 100, 100], '80.00,14.00 142.77,59.60 118.79,133.40 41.21,133.40 17.23,59.60'],
  [[82, 76, 68, 61, 88], '80.00,25.88 127.70,64.50 106.38,116.31 56.34,112.57 24.76,62.05'],
])('the five scores %j as a polygon', (scores, polygon) => {
  expect(radarDataPoints(scores.map((normalizedScore) => ({ normalizedScore })))).toBe(polygon);
});

// NaN needs its own care, as Math.min and Math.max would pass it on.
test('a score stays between 0 and 100', () => {
  expect([-3, 140, Number.NaN, 82.5].map(boundScore)).toEqual([0, 100, 0, 82.5]);
});
