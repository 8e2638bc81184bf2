/*
 * Pins down the pure functions of the model: texts for numbers and times, the paths of a curve,
 * the decision whether an alert is told, and the state of the delivery list. Each test hands in
 * plain values and compares the whole result, so no server or page is needed.
 */
import { expect, test } from 'vitest';
import { eventOf } from './alert-watch.ts';
import { buildCurve, buildCurvePaths } from './curve.ts';
import { afterEvent, noRecords } from './delivery-records.ts';
import { beijingToday, formatBeijingTime, formatFenAsYuan, formatHourRange, formatMetricNumber } from './formats.ts';

test('formats', () => {
  expect([123_456, 5, 0, -1230, 100_000_000].map(formatFenAsYuan)).toEqual([
    '1,234.56',
    '0.05',
    '0.00',
    '-12.30',
    '1,000,000.00',
  ]);
  expect([null, 0, 1234.56].map(formatMetricNumber)).toEqual(['—', '0', '1,234.6']);
  // Beijing is 8 hours ahead of UTC: 16:20 on the 12th is already 00:20 on the 13th. A missing
  // time and an unreadable one both become a dash.
  expect([null, 'soon', '2026-05-12T16:20:08Z'].map(formatBeijingTime)).toEqual(['—', '—', '2026/5/13 00:20:08']);
  expect(beijingToday(Date.parse('2026-05-12T16:20:08Z'))).toBe('2026-05-13');
  expect(formatHourRange(23)).toBe('23:00–24:00');
});

test('a curve', () => {
  // Two values take the middles of two halves, x 25 and 75, and 0 lies at y 92. Both control
  // points stand at x 50, halfway between.
  const line = 'M 25 92 C 50 92, 50 92, 75 92';
  expect(buildCurve([0, 0])).toEqual({
    points: [
      { x: 25, y: 92 },
      { x: 75, y: 92 },
    ],
    path: line,
    area: `${line} L 75 100 L 25 100 Z`,
  });
  // A single value is its own maximum: y is 92 - 84 = 8, and nothing follows the move.
  expect(buildCurve([7]).path).toBe('M 50 8');
  // Only the maximum sets the scale, so -10 beside 10 gives 92 + 84 = 176, below the box.
  expect(buildCurve([-10, 10]).points[0]?.y).toBe(176);

  // The middle point has no value: its neighbours become two runs instead of being joined across
  // the gap.
  const points = [10, 50, 90].map((x) => ({ x, y: 20 }));
  expect(buildCurvePaths(points, [true, false, true])).toEqual({
    path: 'M 10 20 M 90 20',
    area: 'M 10 20 L 10 100 L 10 100 Z M 90 20 L 90 100 L 90 100 Z',
  });
  expect(buildCurvePaths(points, [false, false, false])).toEqual({ path: '', area: '' });
});

test('an alert looks at the share of failures where answers are counted', () => {
  const rule = { threshold: 10, errorRate: 5, alertedAt: null };
  const now = new Date();
  // The share is met exactly: 10 × 100 equals 200 × 5. One more answer makes it 1000 against 1005,
  // and nothing is told.
  expect(eventOf({ errors: 10, requests: 200, hasData: true }, rule, now)).toBe('anomaly');
  expect(eventOf({ errors: 10, requests: 201, hasData: true }, rule, now)).toBeNull();
  // Every answer failed, yet 9 errors stay under the threshold of 10; both conditions must hold.
  expect(eventOf({ errors: 9, requests: 9, hasData: true }, rule, now)).toBeNull();
  expect(eventOf({ errors: 0, hasData: true }, rule, now)).toBeNull();
});

test('delivery records keep what was read when a read fails, and nothing once the right is gone', () => {
  const answer = { items: [{ id: 1 }], total: 1 } as never;
  const read = afterEvent(noRecords, { kind: 'read', answer, at: 5 });
  // `toBe` asks for the very same object: selecting an unknown id changes nothing.
  expect(afterEvent(read, { kind: 'selected', id: 2 })).toBe(read);
  const selected = afterEvent(read, { kind: 'selected', id: 1 });
  const failed = afterEvent(afterEvent(selected, { kind: 'loading' }), { kind: 'failed' });
  expect(failed).toEqual({ ...selected, hasFailed: true });
  expect(afterEvent(failed, { kind: 'read', answer, at: 6 })).toEqual({ ...selected, readAt: 6 });
  expect(afterEvent(failed, { kind: 'forbidden' })).toEqual({ ...noRecords, isForbidden: true });
});
