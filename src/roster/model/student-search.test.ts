/*
 * Checks searching, sorting and sectioning together, since they build on one another: the sections
 * rely on sorted rows, and both the search and the section letters rely on the pinyin initials.
 */
import { expect, test } from 'vitest';
import { buildAlphabetSections } from './student-alphabet.ts';
import { nextSortOrder, sortStudents } from './student-order.ts';
import { matchesStudentQuery, matchStudentsByBatch, pinyinInitials, studentAlphabetKey } from './student-search.ts';

// Full-width digits and 𠮷 lie outside the range of characters that get an initial, so they add
// nothing.
test.each([
  ['李希文', 'lxw'], // 希, 戚, 娥, 他 and 丫 sort close to the border of their letter
  ['戚娥他', 'qet'],
  ['丫西夕汐', 'yxxx'],
  ['曾国安', 'zga'],
  ['欧阳·Tom 2', 'oytom2'],
  ['１２', ''],
  ['𠮷田', 't'],
])('the initials of %s are %s', (name, initials) => {
  expect(pinyinInitials(name)).toBe(initials);
});

// The text searched is 学生甲207xsj, which is why 甲207 matches across name and number. The query
// loses its spaces and full-width forms first; an empty one finds everyone.
test.each(['xsj', 'XSJ', '学', '207', '甲207', '２０７', ' 学 生 ', ''])('“%s” finds 学生甲, No. 207', (query) => {
  expect(matchesStudentQuery({ fullName: '学生甲', studentNo: '207' }, query)).toBe(true);
});

test('names decide the section; what has no letter comes under "#"', () => {
  expect(['·张三', 'Anna', '2号', '', '曾一'].map(studentAlphabetKey)).toEqual(['Z', 'A', '#', '#', 'Z']);
  // Sorting comes first because the anchor goes to the first row met in each section: here 曾一,
  // read as zeng, stands before 张三 and carries the Z.
  const rows = sortStudents(
    ['张三', '曾一', '陈二', '蔡四'].map((fullName) => ({ fullName })),
    'NAME',
    'ASC',
  );
  const { sections, anchorByRowId } = buildAlphabetSections(
    rows,
    (row) => row.fullName,
    (row) => row.fullName,
    'list',
  );
  expect(sections.map((section) => section.key)).toEqual(['C', 'Z']);
  expect([...anchorByRowId]).toEqual([
    ['蔡四', 'list-student-alpha-c'],
    ['曾一', 'list-student-alpha-z'],
  ]);
});

test('a pasted list finds everyone it names, once, and tells what it did not find', () => {
  const students = [
    { id: 1, fullName: '学生甲', studentNo: '1' },
    { id: 2, fullName: '学生甲', studentNo: '2' },
    { id: 3, fullName: '学生乙', studentNo: '207' },
    { id: 4, fullName: '学生丙' },
    { id: 5, fullName: '207' },
  ];
  // The token 207 is both a name and a number, and the name wins: it finds student 5, while
  // student 3 comes in by name. The token 2 finds student 2 again, who is still listed once.
  const { matched, unmatched, tokens } = matchStudentsByBatch('学生甲，学生乙 2\n@学生丙。\t路人|路人/207', students);
  expect(matched.map((student) => student.id)).toEqual([1, 2, 3, 4, 5]);
  expect(unmatched).toEqual(['路人', '路人']);
  expect(tokens).toEqual(['学生甲', '学生乙', '2', '学生丙', '路人', '路人', '207']);
});

test('numbers sort by value, equal ones by name in either order', () => {
  const rows = [
    { fullName: '乙', studentNo: '10' },
    { fullName: '丙', studentNo: '2' },
    { fullName: '甲', studentNo: '10' },
    { fullName: '安' },
  ];
  // 安 has no number and compares as empty text, so comes first upwards and last downwards. 甲 and 乙
  // share the number 10 and keep their order both ways.
  const names = (order: 'ASC' | 'DESC') => sortStudents(rows, 'STUDENT_NO', order).map((row) => row.fullName);
  expect(names('ASC')).toEqual(['安', '丙', '甲', '乙']);
  expect(names('DESC')).toEqual(['甲', '乙', '丙', '安']);
  expect([nextSortOrder('a', 'a', 'ASC'), nextSortOrder('a', 'a', 'DESC'), nextSortOrder('a', 'b', 'ASC')]).toEqual([
    'DESC',
    'ASC',
    'ASC',
  ]);
});
