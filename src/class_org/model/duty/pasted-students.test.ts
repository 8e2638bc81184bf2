/*
 * Checks when a pasted text counts as a list of students to add, when it is left to the search,
 * and which message sums up the result.
 */
import { expect, test } from 'vitest';
import { findPastedStudents } from './pasted-students.ts';

/**
 * Two students share a name, so one pasted name can match both.
 */
const students = [
  { id: 'chen', fullName: '陈思远', studentNo: '1' },
  { id: 'sun', fullName: '孙逸', studentNo: '2' },
  { id: 'other-sun', fullName: '孙逸', studentNo: '3' },
];

test.each([
  ['陈思远、孙逸', ['chen', 'sun', 'other-sun'], '已匹配并加入 3 人'],
  ['孙逸\n张三丰', ['sun', 'other-sun'], '已匹配并加入 2 人；未匹配：张三丰'],
  ['2', ['sun'], '已匹配并加入 1 人'],
  ['陈思远', ['chen'], '已匹配并加入 1 人'],
])('%j adds %j', (text, ids, message) => {
  const result = findPastedStudents(text, students, []);
  expect(result).toMatchObject({ message, hasUnmatched: message.includes('未匹配') });
  expect(result?.found.map(({ id }) => id)).toEqual(ids);
});

// 孙逸 alone has no separator and matches two, so it isn't clear who is meant. The last two hold no
// name at all.
test.each(['孙', '孙逸', ' ', '、'])('%j is searched for', (text) => {
  expect(findPastedStudents(text, students, [])).toBeNull();
});

test('who is there already is not added again', () => {
  expect(findPastedStudents('陈思远，孙逸', students, ['sun', 'other-sun'])?.message).toBe(
    '已匹配并加入 1 人；2 人已在当前岗位',
  );
});
