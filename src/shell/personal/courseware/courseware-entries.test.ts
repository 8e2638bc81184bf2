/*
 * Pins down the pure helpers behind the list: expiry labels, links in texts, kinds of files and
 * the limit on favourites. The cases sit at the edges, where a small change would go unnoticed in
 * the page.
 */
import { expect, test } from 'vitest';
import { changeFavourite, expiryLabel, fileKindOf, textParts } from './courseware-entries.ts';

const HOUR_MS = 3_600_000;

test.each([
  [30, '2 天后过期'],
  [20, '明日过期'],
  [-5, '明日过期'],
  [Number.NaN, '7 天有效'],
])('a file that goes in %s hours is labelled %s', (hours, label) => {
  // A fixed time makes the labels independent of the clock: 30 hours are more than one day and
  // read as 2, while 20 hours and a time already past both read as tomorrow.
  const now = Date.parse('2026-09-01T08:00:00Z');
  // `NaN` stands for a time that can't be parsed, here `soon`, which must give the general label.
  const time = Number.isNaN(hours) ? 'soon' : new Date(now + hours * HOUR_MS).toISOString();
  expect(expiryLabel(time, now)).toBe(label);
});

test.each([
  ['看HTTPS://a.test/x?y=1。', [['看'], ['HTTPS://a.test/x?y=1', true], ['。']]],
  ['（http://a.test/（一））\n下一行', [['（'], ['http://a.test/（一', true], ['））\n下一行']]],
  ['http://a.test<b', [['http://a.test', true], ['<b']]],
  ['http://）', [['http://）']]],
])('the links in %j', (text, parts) =>
  expect(textParts(text)).toEqual(parts.map(([part, isLink = false]) => ({ text: part, isLink }))),
);

// `png` without a dot is no extension, and `constructor` must not be found as an inherited
// property of a lookup object.
test('the extension says what a file is', () => {
  expect(['a.b.PNG', '微课.mp4', '一.PPTX', '一.pdf', 'png', 'a.constructor'].map(fileKindOf)).toEqual([
    'image',
    'media',
    'presentation',
    'pdf',
    'other',
    'other',
  ]);
});

// Below the limit `gone` stays stored. With 200 stored, adding drops the unlisted ones and leaves
// `new` and `f7`; removing needs no room, so 199 remain though none is listed.
test('favourites whose files are gone make room for the next, and only then', () => {
  const stored = Array.from({ length: 200 }, (_, index) => `f${index}`);
  expect(changeFavourite(['a', 'gone'], 'b', true, new Set(['a', 'b']))).toEqual(['b', 'a', 'gone']);
  expect(changeFavourite(stored, 'new', true, new Set(['f7', 'new']))).toEqual(['new', 'f7']);
  expect(changeFavourite(stored, 'f0', false, new Set())).toHaveLength(199);
});
