/*
 * Checks how the shelf of ready-made tables builds addresses, shortens names, words sizes and
 * reads its manifest, mostly at the edges.
 */
import { expect, test } from 'vitest';
import { formatShelfSize, readShelves, shelfAssetUrl, withoutExtension } from './tables-shelf.ts';

test('an address keeps its folders and encodes their names', () => {
  // The folder's closing slash must not be doubled, and the slash inside the path must stay
  // unencoded.
  expect(shelfAssetUrl('/tables/', '初一/值日 表.xlsx')).toBe(
    '/tables/%E5%88%9D%E4%B8%80/%E5%80%BC%E6%97%A5%20%E8%A1%A8.xlsx',
  );
});

test.each([
  ['值日表.v2.xlsx', '值日表.v2'],
  ['.xlsx', '.xlsx'],
  ['值日表', '值日表'],
])('%s is shown as %s', (name, shown) => expect(withoutExtension(name)).toBe(shown));

// 1,048,575 bytes are one short of a megabyte, so they stay in KB and round up to 1024.
test.each([
  [0, ''],
  [undefined, ''],
  [Number.POSITIVE_INFINITY, ''],
  [100, '1 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1.0 MB'],
])('%s bytes read "%s"', (size, shown) => expect(formatShelfSize(size)).toBe(shown));

test('a shelf shows what can be read of it, and nothing without a list', () => {
  const file = { file: 'a.xlsx', name: 'a.xlsx', kind: 'document', extension: 'xlsx' };
  // The second file lacks its path and is dropped alone, while fileCount stays at the stated 9.
  const shelves = [{ name: '班务', fileCount: 9, files: [file, { name: 'b' }] }];
  expect(readShelves({ shelves })).toMatchObject([{ fileCount: 9, files: [{ file: 'a.xlsx' }] }]);
  for (const answer of [null, {}, { shelves: 'none' }]) expect(readShelves(answer)).toEqual([]);
});
