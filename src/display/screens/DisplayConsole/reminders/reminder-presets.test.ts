/*
 * Checks that stored presets are cleaned when read, and that saving puts a text first within the
 * limit of 20.
 */
import { expect, test } from 'vitest';
import { loadCustomReminderPresets, withPreset } from './reminder-presets.ts';

test.each([
  [undefined, []],
  [{ 0: 'x' }, []],
  [
    [' 交作业 ', 5, '', '交作业', '收书'],
    ['交作业', '收书'],
  ],
])('%j is read as %j', (stored, presets) => expect(loadCustomReminderPresets(stored)).toEqual(presets));

test('a text saved again comes to the front, and the 21st pushes out the oldest', () => {
  expect(withPreset(['a', 'b'], 'b')).toEqual(['b', 'a']);
  // Already full, so adding "new" pushes out the last text, "19".
  const full = Array.from({ length: 20 }, (_, index) => String(index));
  expect(withPreset(full, 'new')).toEqual(['new', ...full.slice(0, 19)]);
});
