import { expect, test } from 'vitest';
import { toImportRows } from './import-rows.ts';
import { parsePastedTable } from './pasted-table.ts';
import { mapSheet } from './student-table.ts';

async function rowsOf(text: string) {
  const [sheet] = (await parsePastedTable(text)).sheets;
  if (!sheet) throw new Error('Nothing was read.');
  const table = mapSheet(sheet);
  const rows = await toImportRows({ ...table, rowRefs: [] }, table.mapping, 'UPDATE');
  return rows.map(({ originalRowNumber, studentNo, fullName }) => [originalRowNumber, studentNo, fullName]);
}

test.each([
  ['blank below the first', '学号\t姓名\t家长\n1\t孙逸\t孙建国\n\t\t李梅\n2\t陈思远\t陈大明'],
  ['named again', '学号\t姓名\t家长\n1\t孙逸\t孙建国\n1\t孙逸\t李梅\n2\t陈思远\t陈大明'],
])('a child with a line for each parent is one child: %s', async (_, text) => {
  expect(await rowsOf(text)).toEqual([
    [2, '1', '孙逸'],
    [4, '2', '陈思远'],
  ]);
});

test('two children of one name stay two, also before they have numbers', async () => {
  expect(await rowsOf('学号\t姓名\n1\t孙逸\n2\t孙逸\n\t陈思远\n\t陈思远')).toHaveLength(4);
});
