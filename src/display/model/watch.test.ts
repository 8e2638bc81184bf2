/*
 * Fixes which state of a display is reported first, how long a picture stays fresh, and when a
 * power policy counts as changed or clashes with itself. Cases change a base object, so each shows
 * what its own fields do.
 */
import { expect, test } from 'vitest';
import { DEFAULT_POWER_POLICY } from '../contract/power-policy.ts';
import { doPoliciesClash, isFrameFresh, samePowerPolicy, watchStatusText } from './watch.ts';

const quiet = { liveView: false, isConnected: false, isOnline: true, isReading: false, error: '' };

// Rows with two causes show which one wins: a live picture over an error, an error over reading,
// and reading over being offline.
test.each([
  [{}, '设备在线'],
  [{ isOnline: false }, '设备离线'],
  [{ isReading: true, isOnline: false }, '正在读取设备状态'],
  [{ error: '断了', isReading: true }, '状态读取失败'],
  [{ liveView: true }, '正在连接画面'],
  [{ liveView: true, isOnline: false }, '等待设备连接'],
  [{ liveView: true, error: '断了' }, '画面连接异常'],
  [{ liveView: true, error: '断了', isConnected: true }, '实时巡视中'],
])('the live view with %o says %s', (state, text) => {
  expect(watchStatusText({ ...quiet, ...state })).toBe(text);
});

test('a picture shows the room for 20 seconds', () => {
  const frame = { createdAt: '2026-09-01T08:00:00.000Z' };
  expect(isFrameFresh(frame, Date.parse('2026-09-01T08:00:19Z'))).toBe(true);
  expect(isFrameFresh(frame, Date.parse('2026-09-01T08:00:20Z'))).toBe(false);
  // An empty time parses to NaN, and no comparison with NaN holds, so the picture isn't fresh.
  expect(isFrameFresh({ createdAt: '' }, Date.now())).toBe(false);
});

test('a policy is unsaved when anything differs, and clashes when lock and shutdown fall together', () => {
  const stored = { ...DEFAULT_POWER_POLICY, shutdownEnabled: true, lockEnabled: true, shutdownWeekdays: [5] };
  // The clone has new arrays, so this holds only while weekdays are compared by content.
  expect(samePowerPolicy(stored, structuredClone(stored))).toBe(true);
  expect(samePowerPolicy(stored, { ...stored, shutdownWeekdays: [1, 5] })).toBe(false);
  expect(samePowerPolicy(stored, { ...stored, startupEnabled: true })).toBe(false);

  const atOnce = { ...stored, shutdownTimeMinute: 1320, lockTimeMinute: 1320 };
  expect(doPoliciesClash(atOnce)).toBe(true);
  for (const change of [{ lockTimeMinute: 1321 }, { lockWeekdays: [1, 2] }, { lockEnabled: false }])
    expect(doPoliciesClash({ ...atOnce, ...change })).toBe(false);
});
