/*
 * Checks the Chinese numerals and the text that is built from them for the articles of a
 * convention.
 */
import { expect, test } from 'vitest';
import { buildConventionSummary, chineseOrdinal } from './convention.ts';

test.each([
  [0, '零'],
  [9, '九'],
  [10, '十'],
  [11, '十一'],
  [20, '二十'],
  [21, '二十一'],
  [99, '九十九'],
  [100, '100'],
])('%d reads %s', (number, text) => expect(chineseOrdinal(number)).toBe(text));

test('articles stand apart, their subitems below them and without gaps', () => {
  const articles = [
    { content: ' 按时到校 ', subitems: ['不早退', ' ', '不迟到'] },
    { content: '保持安静', subitems: [] },
  ];
  // The blank subitem is dropped before numbering, so 不迟到 is （二）.
  expect(buildConventionSummary(articles)).toBe('第一条 按时到校\n（一）不早退\n（二）不迟到\n\n第二条 保持安静');
});
