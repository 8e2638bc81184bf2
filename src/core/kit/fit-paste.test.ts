/*
 * Runs fitPaste over a table of field values, selections and pasted texts with a limit of 5. An
 * expected null means the field may take the paste unchanged.
 */
import { expect, test } from 'vitest';
import { fitPaste } from './fit-paste.ts';

// The emoji has length 2, so only its first half would fit the one free place.
test.each([
  ['fits', '甲乙', 2, 2, '丙丁', null],
  ['replaces a selection and fits', '甲乙丙丁戊', 0, 2, '子丑', null],
  ['at the end', '甲乙丙', 3, 3, '子丑寅', { text: '甲乙丙子丑', caret: 5 }],
  ['in the middle: what follows stays', '甲乙丙', 1, 1, '子丑寅', { text: '甲子丑乙丙', caret: 3 }],
  ['into a full field', '甲乙丙丁戊', 2, 2, '子', { text: '甲乙丙丁戊', caret: 2 }],
  ['cut within an emoji', '甲乙丙丁', 4, 4, '😀', { text: '甲乙丙丁', caret: 4 }],
])('a paste of at most 5 characters: %s', (_, value, start, end, pasted, fitted) => {
  expect(fitPaste(value, start, end, pasted, 5)).toEqual(fitted);
});
