/*
 * Runs the settings against the localStorage of a tab opened afresh for each test. Values go in
 * through the setters or straight under the raw keys, and come out through the readers, so the key
 * names are pinned along with the rules of precedence.
 */
import { beforeEach, expect, test } from 'vitest';
import { openTab } from '#core/testing.ts';
import {
  getAttendanceDefaultMode,
  readExcludeLongLeaveFromDenominator,
  readExcludeSuspendedFromDenominator,
  setAttendanceDefaultMode,
  writeExcludeLongLeaveFromDenominator,
} from './attendance-settings.ts';

let stored: Storage;
beforeEach(() => {
  stored = openTab().window.localStorage;
});

test('the teacher’s own settings come before those of the browser, session by session', () => {
  // Written as ' Afternoon ' and found below as 'afternoon': the key is normalized on both sides.
  setAttendanceDefaultMode('a1', ' Afternoon ', 'PREVIOUS');
  setAttendanceDefaultMode('a1', 'evening', 'PREVIOUS');
  setAttendanceDefaultMode('', 'morning', 'PREVIOUS');
  expect(getAttendanceDefaultMode('a1', 'afternoon')).toBe('PREVIOUS');
  expect(getAttendanceDefaultMode('a1', 'afternoon', { afternoon: 'PRESENT' })).toBe('PRESENT');
  expect(getAttendanceDefaultMode('a1', 'evening', { afternoon: 'PRESENT' })).toBe('PREVIOUS');
  // On a plain object 'constructor' finds an inherited function, which must not pass for a mode.
  for (const [account, session] of [
    ['a1', ''],
    ['a1', 'constructor'],
    ['a2', 'evening'],
    [null, 'evening'],
  ] as const) {
    expect(getAttendanceDefaultMode(account, session)).toBe('PRESENT');
  }
  // Valid JSON of the wrong shape counts as nothing stored, so the PREVIOUS set for the evening is
  // gone.
  stored.setItem('kelvo.attendance-default-mode.a1', '["PREVIOUS"]');
  expect(getAttendanceDefaultMode('a1', 'evening')).toBe('PRESENT');
});

const SUSPENDED = 'kelvo.attendance-exclude-suspended-denominator.a1';
const EITHER = 'kelvo.attendance-exclude-leave-denominator.a1';

// The switch's own key beats the shared one, and with neither it is on. Only the exact text 'true'
// means on, so 'TRUE' reads as off.
test.each<[Record<string, string>, boolean]>([
  [{}, true],
  [{ [EITHER]: 'false' }, false],
  [{ [EITHER]: 'true', [SUSPENDED]: 'false' }, false],
  [{ [EITHER]: 'false', [SUSPENDED]: 'true' }, true],
  [{ [SUSPENDED]: 'TRUE' }, false],
])('with %o suspended students are left out: %s', (entries, expected) => {
  for (const [key, value] of Object.entries(entries)) stored.setItem(key, value);
  expect(readExcludeSuspendedFromDenominator('a1')).toBe(expected);
  expect(readExcludeSuspendedFromDenominator(null)).toBe(true);
});

test('each switch is kept on its own', () => {
  writeExcludeLongLeaveFromDenominator('a1', false);
  expect([readExcludeLongLeaveFromDenominator('a1'), readExcludeSuspendedFromDenominator('a1')]).toEqual([false, true]);
});
