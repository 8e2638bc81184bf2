/*
 * Checks how a table is understood before its rows are read: which column serves which field,
 * which row is the header, which later rows repeat it, and what hint describes the table. The
 * cases lean towards ambiguity, where an empty mapping or row 0 is expected rather than a guess.
 */
import { expect, test } from 'vitest';
import { isRepeatedHeaderRow, suggestFieldMapping } from './field-matching.ts';
import { detectHeaderRow } from './header-row.ts';
import { describeTableKind } from './table-kind.ts';

// 姓名 and 名字 both match in full and tie at 100, so neither is taken, while 姓名 (2) only contains the
// word, scores 80 and loses. A column serves one field: 住宿 goes to residencyType and is used up
// before dormitory.
test.each([
  [['学号', '学生学号', '姓名'], { studentNo: '学号', fullName: '姓名' }],
  [['学生学号（必填）', '学生姓名（必填）'], { studentNo: '学生学号（必填）', fullName: '学生姓名（必填）' }],
  [['Student_No', 'Name', 'Grid'], { studentNo: 'Student_No', fullName: 'Name', gender: '' }],
  [['考号', '姓名', '名字'], { studentNo: '考号', fullName: '' }],
  [['姓名', '姓名 (2)'], { fullName: '姓名' }],
  [['班级名称'], { fullName: '班级名称' }],
  [['寄宿/走读', '宿舍'], { residencyType: '寄宿/走读', dormitory: '宿舍' }],
  [['住宿'], { residencyType: '住宿', dormitory: '' }],
])('the columns %j are matched', (headers, expected) => {
  expect(suggestFieldMapping(headers)).toMatchObject(expected);
});

test('one column without a name is known by its values, two are not', () => {
  const records = ['男', '女', ''].map((value) => ({ 姓名: '孙逸', 第2列: value, 第3列: '住校', 第4列: '走读' }));
  // 第3列 and 第4列 both hold only residency words, so neither is chosen.
  expect(suggestFieldMapping(['姓名', '第2列', '第3列', '第4列'], records)).toMatchObject({
    gender: '第2列',
    residencyType: '',
  });
  // Without the first record only 女 and a blank remain, and one value is fewer than the two
  // needed.
  expect(suggestFieldMapping(['姓名', '第2列'], records.slice(1))).toMatchObject({ gender: '' });
});

// In the last case 学号 stands in the eleventh row, outside the ten that are looked at, so the index
// falls back to 0.
test.each([
  ['below a title', [['初二3班 2026学年'], ['学号', '姓名', '性别'], ['1', '孙逸', '男']], 1],
  [
    'below a line that counts the columns',
    [
      ['1', '2'],
      ['Student ID', 'Full name'],
      ['7', 'Ann'],
    ],
    1,
  ],
  [
    'none: the first row stays the header',
    [
      ['1', '孙逸'],
      ['2', '陈思远'],
    ],
    0,
  ],
  [
    'not the student who is called David',
    [
      ['1', 'Ann'],
      ['2', 'Bob'],
      ['3', 'Cy'],
      ['4', 'David'],
    ],
    0,
  ],
  ['not past the tenth row', [...Array(10).fill(['1', '孙逸']), ['学号', '姓名']], 0],
])('the header row is found %s', (_, rows, index) => {
  expect(detectHeaderRow(rows)).toBe(index);
});

test('a header that is repeated among the students is known', () => {
  // 考号 and 名字 count although this table's headers are 学号 and 姓名, as any known synonyms will do if
  // both cells have one.
  const isRepeated = (number: string, name: string) =>
    isRepeatedHeaderRow({ 学号: number, 姓名: name }, '学号', '姓名');
  expect([isRepeated('学号*', '姓名*'), isRepeated('考号', '名字'), isRepeated('1', '姓名')]).toEqual([
    true,
    true,
    false,
  ]);
  // Unmapped columns have an empty header, which must not match an empty cell.
  expect(isRepeatedHeaderRow({ '': '' }, '', '')).toBe(false);
});

test.each([
  [['姓名', '宿舍号'], 'student', '检测到宿舍安排数据，当前仅导入学生名册所需字段。请核对自动匹配结果。'],
  [['学号', '姓名'], 'dormitory', '此表更像学生名册数据。当前仍按宿舍安排导入，请确认入口与字段；不会自动切换。'],
  [['姓名', '数学成绩'], 'student', '检测到成绩数据，当前仅导入学生名册所需字段。请核对自动匹配结果。'],
  [['第1列'], 'student', '表头信息不足，请核对下方字段；无法确定的字段需手动选择。'],
] as const)('the table %j is described', (headers, expected, hint) => {
  expect(describeTableKind(headers, expected)).toBe(hint);
});
