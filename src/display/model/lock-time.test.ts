/*
 * Checks that a display locks once at the hour set, or shortly after if it missed that minute.
 */
import { expect, test } from 'vitest';
import { DEFAULT_POWER_POLICY } from '../contract/power-policy.ts';
import { isLockDue } from './lock-time.ts';

const LOCK = 22 * 60;
const policy = { ...DEFAULT_POWER_POLICY, lockEnabled: true, lockTimeMinute: LOCK, lockWeekdays: [1, 2] };

// Four minutes late, a last visit 6 minutes ago lies before the lock time and locks, one 4 ago
// does not, and 60 is beyond the 10 allowed. In the minute itself even 900 will do.
test.each([
  ['in its minute', { minute: LOCK, minutesAgo: 1 }, true],
  ['in its minute, switched on just then', { minute: LOCK, minutesAgo: 900 }, true],
  ['in its minute for the second time', { minute: LOCK, minutesAgo: 0 }, false],
  ['after a gap over its minute', { minute: LOCK + 4, minutesAgo: 6 }, true],
  ['after it, having been there in its minute', { minute: LOCK + 4, minutesAgo: 4 }, false],
  ['switched on after it', { minute: LOCK + 4, minutesAgo: 60 }, false],
  ['before it', { minute: LOCK - 1, minutesAgo: 1 }, false],
  ['on another day', { minute: LOCK, minutesAgo: 1, weekday: 3 }, false],
])('a display that asks %s', (_name, visit, isDue) => {
  expect(isLockDue(policy, { weekday: 1, ...visit })).toBe(isDue);
  expect(isLockDue({ ...policy, lockEnabled: false }, { weekday: 1, ...visit })).toBe(false);
});
