/*
 * Pins down what the manual's search finds, by article id, and that heading ids can serve as
 * addresses.
 */
import { expect, test } from 'vitest';
import { manual, searchManual } from './manual.ts';

const found = (text: string) => searchManual(text).map(({ item }) => item.id);

// `作息` also stands in a section's title, yet only the FAQ article is expected: section titles are
// not searched.
test('the search reads titles and summaries, in any case and with the blanks that were typed', () => {
  expect(found('  ')).toEqual([]);
  expect(found('excel')).toEqual(['roster-import']);
  expect(found('单双周')).toEqual(['timetable-settings']);
  expect(found('作息')).toEqual(['faq-answers']);
  expect(found('头像 ')).toEqual([]);
  expect(found('保存学期设置')).toEqual([]); // stands in an article only
});

// Ids are compared within one article; two articles may use the same one.
test('no two headings of an article share their address', () => {
  for (const { toc } of manual.flatMap(({ items }) => items)) {
    expect(new Set(toc.map(({ id }) => id)).size).toBe(toc.length);
  }
});
