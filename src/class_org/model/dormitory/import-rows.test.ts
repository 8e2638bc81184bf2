/*
 * Checks the import of a dormitory list from column headers to the rows that get committed. The
 * helper `match` sends short text lines through header mapping, row building, matching and
 * `rowsToCommit`, always against the same four students. It boils each outcome down to one string,
 * so that the tables can compare whole results. The tests at the end leave out matching and look
 * at header mapping and room names alone.
 */
import { expect, test } from 'vitest';
import {
  buildDormitoryImportRows,
  mapDormitoryHeaders,
  matchDormitoryImportRows,
  rowsToCommit,
} from './import-rows.ts';

/**
 * `li` and `li-2` share a name, so a name alone can't decide between them. `chen` and `li` already
 * have rooms, which the UNCHANGED and capacity cases rely on.
 */
const students = [
  { id: 'chen', studentNo: '20250301', fullName: '陈思远', dormitory: '301' },
  { id: 'wang', studentNo: '20250302', fullName: '王伟', dormitory: null },
  { id: 'li', studentNo: '20250303', fullName: '李静', dormitory: '302' },
  { id: 'li-2', studentNo: '20250304', fullName: '李静', dormitory: null },
];

/** Rows as "number name room class"; `-` is an empty cell. What comes of each as "action student code…". */
function match(lines: string[], choices: Record<number, string> = {}) {
  // Only an ordinary blank separates cells, so a full-width blank stays inside a name. Cells left
  // off at the end count as empty.
  const records = lines.map((line) => {
    const [学号 = '', 姓名 = '', 宿舍号 = '', 班级 = ''] = line.split(' ').map((cell) => (cell === '-' ? '' : cell));
    return { 学号, 姓名, 宿舍号, 班级 };
  });
  const headers = ['学号', '姓名', '宿舍号', '班级'];
  const source = { headers, records, originalRowNumbers: [], sourceRowRefs: [] };
  const rows = buildDormitoryImportRows(source, mapDormitoryHeaders(headers), []);
  // Choices are keyed by row reference. The first record is `row-2`, so index 0 in a test becomes
  // 2 here. Room 302 takes two, any other room four.
  const matched = matchDormitoryImportRows(rows, students, {
    className: '初二3班',
    choices: new Map(Object.entries(choices).map(([index, id]) => [`row-${Number(index) + 2}`, id])),
    roomCapacities: { 302: 2 },
    defaultCapacity: 4,
  });
  // A dash stands for no matched student. Issue codes follow in the order in which they were
  // reported.
  const results = matched.map(({ action, matchedStudent, issues }) =>
    [action, matchedStudent?.id ?? '-', ...issues.map(({ code }) => code)].join(' '),
  );
  return { results, committed: rowsToCommit(matched) };
}

// Action and issues are separate: an UPDATE may carry an issue, as with the unknown number, and an
// INVALID row may still name its student. 2.0250302E+7 is 20250302. The full-width room equals
// 301, where `chen` already lives, hence UNCHANGED.
test.each([
  ['the number decides', '20250302 王伟 302', 'UPDATE wang'],
  ['as a spreadsheet writes it', '2.0250302E+7 王伟 302', 'UPDATE wang'],
  ['with zeros in front, in another room', '0020250301 陈思远 ３０１', 'UNCHANGED chen'],
  ['a name with a blank in it', '20250302 王　伟 302', 'UPDATE wang'],
  ['a number of somebody else', '20250301 王伟 302', 'INVALID - STUDENT_NUMBER_NAME_MISMATCH'],
  ['a number without a name', '20250301 - 302', 'INVALID chen FULL_NAME_REQUIRED'],
  ['an unknown number', '999 王伟 302', 'UPDATE wang STUDENT_NUMBER_NOT_FOUND'],
  ['no number', '- 王伟 302', 'UPDATE wang'],
  ['a name that two have', '- 李静 302', 'INVALID - STUDENT_NAME_AMBIGUOUS'],
  ['a name that nobody has', '- 赵一 302', 'INVALID - STUDENT_NOT_FOUND'],
  ['no room', '- 王伟 -', 'INVALID wang DORMITORY_REQUIRED'],
  ['a namesake next door', '- 王伟 302 初二4班', 'INVALID - STUDENT_OF_OTHER_CLASS'],
  ['the class in other words', '- 王伟 302 八年级(三)班', 'UPDATE wang'],
  ['the number of the school beside a former class', '20250302 王伟 302 初一1班', 'UPDATE wang'],
])('%s', (_, line, result) => {
  expect(match([line]).results).toEqual([result]);
});

test('what the teacher chose for a row holds, also nobody', () => {
  const lines = ['20250301 王伟 303', '- 李静 301', '20250302 王伟 303', '- 王伟 303'];
  // Row by row: the choice outweighs a number and name that disagree, and settles an ambiguous
  // name. An empty choice means nobody, even where number and name fit. An id that no student has
  // is ignored, and the ordinary match applies.
  expect(match(lines, { 0: 'chen', 1: 'li-2', 2: '', 3: 'gone' }).results).toEqual([
    'UPDATE chen',
    'UPDATE li-2',
    'INVALID - STUDENT_NOT_FOUND',
    'UPDATE wang',
  ]);
});

test('a student listed twice is imported once, or not at all into two rooms', () => {
  const twice = ['- 王伟 302', '- 王伟 302', '- 陈思远 302', '20250301 陈思远 303'];
  const { results, committed } = match(twice);
  // For the same room the first row counts and the second is a duplicate. With two different rooms
  // neither row wins, so both are invalid. `li` and `wang` fill the two places of 302 without a
  // warning, so the refused move of `chen` there is not counted.
  expect(results).toEqual([
    'UPDATE wang',
    'INVALID wang DUPLICATE_ROW',
    'INVALID chen STUDENT_TARGET_CONFLICT',
    'INVALID chen STUDENT_TARGET_CONFLICT',
  ]);
  expect(committed).toEqual([
    { sourceRowRef: 'row-2', originalRowNumber: 2, studentId: 'wang', fullName: '王伟', dormitory: '302' },
  ]);
});

test('a room that gets too full is pointed out; whoever moves out makes a place', () => {
  // `li` lives in 302, so two more make three for two beds. Both rows are flagged but remain
  // updates.
  expect(match(['- 王伟 302', '- 陈思远 302']).results).toEqual([
    'UPDATE wang ROOM_OVER_CAPACITY',
    'UPDATE chen ROOM_OVER_CAPACITY',
  ]);
  // With `li` moving to 303 in the same import, two are left in 302 and the warning goes.
  expect(match(['- 王伟 302', '- 陈思远 302', '20250303 李静 303']).results).toEqual([
    'UPDATE wang',
    'UPDATE chen',
    'UPDATE li',
  ]);
});

test('in the list of a building nobody is taken for a namesake of another class', () => {
  // Numbers run from 20251000 to 20251596, so none belongs to the four students.
  const building = Array.from({ length: 597 }, (_, index) => `2025${1000 + index} 学生${index} 5${index % 60}`);
  const ours = ['20250301 陈思远 411', '20250303 李静 302'];
  const { results, committed } = match([...building, ...ours, '20250599 王伟 502']);
  // The last row has a known name with an unknown number. In the first table such a row was
  // matched by name; among 600 rows it must not be.
  expect(results.slice(-3)).toEqual(['UPDATE chen', 'UNCHANGED li', 'INVALID - STUDENT_NOT_FOUND']);
  // An array in `toMatchObject` must also agree in length, so this proves that the unchanged `li`
  // is not committed.
  expect(committed).toMatchObject([{ studentId: 'chen', dormitory: '411' }]);
});

// A foreign class label is accepted when enough of its rows are known students: two of three will
// do. One alone, two of five, or two labels with equal claims will not.
test.each([
  ['the class as the dormitory calls it', ['陈思远 2503', '王伟 2503', '赵一 2503', '李雨 2504'], 'chen wang - -'],
  [
    'the class before it was renamed, and a namesake next door',
    ['陈思远 初一3班', '王伟 初一4班', '李静 初一3班'],
    'chen - -',
  ],
  ['one student alone says nothing', ['陈思远 2503', '赵一 2504'], '- -'],
  ['two namesakes in another class', ['陈思远 2504', '王伟 2504', '赵一 2504', '赵二 2504', '赵三 2504'], '- - - - -'],
  ['two classes alike', ['陈思远 2503', '王伟 2503', '陈思远 2504', '王伟 2504'], '- - - -'],
])('%s', (_, rows, found) => {
  // Only the first blank is replaced, which puts a room between name and class: "X 2503" becomes
  // "- X 303 2503".
  const { results } = match(rows.map((row) => `- ${row.replace(' ', ' 303 ')}`));
  // Compares just the student found, leaving action and issues aside.
  expect(results.map((result) => result.split(' ')[1]).join(' ')).toBe(found);
});

test('two columns without a header are a name and a room', () => {
  const none = { studentNo: '', building: '' };
  // Columns that are not found come back as empty strings, not as undefined.
  expect(mapDormitoryHeaders(['姓名', '宿舍号'])).toEqual({ ...none, fullName: '姓名', dormitory: '宿舍号' });
  expect(mapDormitoryHeaders(['编号', '寝室号', '学生姓名'])).toEqual({
    ...none,
    studentNo: '编号',
    fullName: '学生姓名',
    dormitory: '寝室号',
  });
});

// 宿舍楼 is the building when a room column stands beside it, but 宿舍楼号 on its own is read as the
// room.
test.each([
  [['姓名', '楼栋', '房间号'], '楼栋', '房间号'],
  [['宿舍楼', '宿舍号', '姓名'], '宿舍楼', '宿舍号'],
  [['姓名', '宿舍楼号'], '', '宿舍楼号'],
])('of %j the building is %j and the room %j', (headers, building, dormitory) => {
  expect(mapDormitoryHeaders(headers)).toMatchObject({ building, dormitory });
});

// The building normally goes in front of the room. A known bare 301 is kept only while one
// building claims it; with two, both get their prefix. A spelling already known with its building
// is used as such. A bare 3 becomes 3号楼, and a room that names its building gets no second prefix.
test.each([
  ['two buildings stay apart', ['1号楼 301', '2号楼 301'], ['301'], ['1号楼 301', '2号楼 301']],
  ['a room that is known without its building', ['1号楼 301', '1号楼 302'], ['301'], ['301', '1号楼 302']],
  ['one that is known with it', ['1号楼 301'], ['301', '1号楼 301'], ['1号楼 301']],
  ['a bare number, and a room that names its building', ['3 301', '3号楼 3号楼301'], [], ['3号楼 301', '3号楼301']],
])('%s', (_, places, knownRooms, rooms) => {
  // Every row has the same name, because only the resulting room text matters here.
  const records = places.map((place) => {
    const [楼栋 = '', 宿舍号 = ''] = place.split(' ');
    return { 姓名: '王伟', 楼栋, 宿舍号 };
  });
  const headers = ['姓名', '楼栋', '宿舍号'];
  const source = { headers, records, originalRowNumbers: [], sourceRowRefs: [] };
  const rows = buildDormitoryImportRows(source, mapDormitoryHeaders(headers), knownRooms);
  expect(rows.map(({ dormitory }) => dormitory)).toEqual(rooms);
});
