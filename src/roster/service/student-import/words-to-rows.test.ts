/*
 * Checks how recognised words become a table, from the tab-separated text through `readWords` to
 * `wordsToRows`. The small pages are laid out for a character 20 wide, from which the tolerances
 * follow: 12 within a line, 10 within a column, 16 within a cell. The last two tests feed very
 * large input.
 */
import { expect, test } from 'vitest';
import { readWords, wordsToRows } from './words-to-rows.ts';

/** `left,top,width,confidence,text` of words 20 high, as the programs write them. */
const table = (...words: string[]) =>
  readWords(
    words
      .map((word) => {
        const [left, top, width, confidence, text] = word.split(',');
        return [5, 1, 1, 1, 1, 1, left, top, width, 20, confidence, text].join('\t');
      })
      .join('\n'),
  );

test('words go back to the rows and columns of their table', () => {
  // 孙 ends at 120 and 逸 starts at 140: too far apart for one cell of a line, but 姓名 above spans
  // the gap and keeps them in one column.
  const words = table(
    '100,0,160,96,初二三班学生名单',
    ...['0,40,40,96,学号', '100,40,40,96,姓名', '200,40,40,96,性别', '280,40,60,96,宿舍号'],
    ...[
      '0,82,60,95,202601',
      '100,80,20,96,孙',
      '140,81,20,40,逸',
      '200,80,20,96,男',
      '280,80,60,96,3号楼',
      '345,80,30,96,401',
    ],
    ...['0,120,60,95,202602', '90,120,2,30,|', '100,120,60,96,陈思远', '280,121,60,96,3号楼', '345,121,30,96,402'],
  );
  const rows = wordsToRows(words).map((row) => row.map(({ text, isDoubtful }) => (isDoubtful ? `${text}?` : text)));
  expect(rows.slice(1)).toEqual([
    ['学号', '姓名', '性别', '宿舍号'],
    ['202601', '孙逸?', '男', '3号楼 401'],
    ['202602', '陈思远', '', '3号楼 402'],
  ]);
  // The title is one part against five in the fullest line, so it shapes no column. Its middle,
  // 180, falls into the third one, hence the join.
  expect(rows[0]?.join('')).toBe('初二三班学生名单');
});

test('the dot of a name holds its halves together; any other is dirt', () => {
  const words = table(
    ...['0,40,40,96,学号', '100,40,40,96,姓名', '400,40,40,96,性别'],
    ...[
      '0,80,60,96,202601',
      '100,80,120,96,阿卜杜热合曼',
      '227,88,6,40,.',
      '240,80,120,96,阿卜杜热西提',
      '400,80,20,96,男',
    ],
    ...['0,120,60,96,202602', '100,120,85,96,古丽努尔·', '195,120,60,96,买买提', '280,128,6,40,.', '400,120,20,96,女'],
    ...['0,160,60,96,202603', '100,160,60,96,欧阳雪.', '400,160,20,96,女'],
  );
  expect(wordsToRows(words).map((row) => row.map(({ text }) => text))).toEqual([
    ['学号', '姓名', '性别'],
    ['202601', '阿卜杜热合曼·阿卜杜热西提', '男'],
    ['202602', '古丽努尔·买买提', '女'],
    ['202603', '欧阳雪', '女'],
  ]);
});

test('words strewn over the page are no table, and take no memory', () => {
  // Lines are 30 apart and columns too, so 20,000 words would need 400 million cells.
  const strewn = Array.from({ length: 20_000 }, (_, place) => `${place * 50},${place * 30},20,96,孙`);
  expect(() => wordsToRows(table(...strewn))).toThrow('内容过多');
});

test('a line without end, of words or of dots, holds nobody up', () => {
  const line = Array.from({ length: 60_000 }, (_, place) => `${place * 15},0,10,96,ab`);
  expect(wordsToRows(table(...line))).toMatchObject([[{ text: expect.stringMatching(/^ab ab/) }]]);
  expect(table(`0,0,10,96,x${'.'.repeat(500_000)}x`)).toHaveLength(1);
});
