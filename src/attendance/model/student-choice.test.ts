/*
 * Pins down how the students of a form are chosen: what survives a change of class, what a pasted
 * list adds, and when a proposed student gives way to the teacher's choice.
 */
import { expect, test } from 'vitest';
import { choiceWithin, chosenBy, readPastedStudents } from './student-choice.ts';

/**
 * Two students share the name 王伟, so that name alone doesn't say who is meant.
 */
const ROSTER = [
  { id: 'a', fullName: '陈思远', studentNo: '1' },
  { id: 'b', fullName: '孙逸', studentNo: '2' },
  { id: 'c', fullName: '王伟', studentNo: '3' },
  { id: 'd', fullName: '王伟', studentNo: '4' },
];

test.each([
  { chosen: [], isMeant: false, stays: ['a'], why: 'somebody is suggested' },
  { chosen: ['x'], isMeant: false, stays: ['a'], why: 'a suggestion gives way to that of this class' },
  { chosen: ['x', 'c', 'b'], isMeant: true, stays: ['c', 'b'], why: 'those of the class stay' },
  { chosen: ['x'], isMeant: true, stays: [], why: 'what is meant for one student is put under no other name' },
])('$chosen in another class: $why', ({ chosen, isMeant, stays }) => {
  expect(choiceWithin(ROSTER, chosen, isMeant)).toEqual(stays);
});

test('a class without students has nobody to suggest', () => {
  expect(choiceWithin([], [], false)).toEqual([]);
});

// In the first case two names match, `a` is chosen already and `b` is added, so one is known; 张三
// keeps it from being complete. A lone `2` is no list but matches exactly one student by number.
// 王伟 and 张三 do not, so they stay text to search for.
test.each([
  [
    '陈思远、孙逸，张三',
    ['a'],
    { added: ['b'], notice: '已匹配并加入 1 人；1 人已在关联学生中；未匹配：张三', isComplete: false },
  ],
  ['2', [], { added: ['b'], notice: '已匹配并加入 1 人', isComplete: true }],
  ['陈思远\n孙逸', ['a', 'b'], { added: [], notice: '2 人已在关联学生中', isComplete: true }],
  ['王伟', [], null],
  ['张三', [], null],
  ['  ', [], null],
])('pasting %j beside %j', (text, chosen, expected) => {
  expect(readPastedStudents(text, ROSTER, chosen)).toEqual(expected);
});

// `first` is what was chosen before. As a proposal it goes once `meant` is added; removing it
// without adding anybody leaves the choice empty.
test.each([
  ['somebody else', ['first', 'meant'], true, ['meant']],
  ['nobody', [], true, []],
  ['one more beside those chosen before', ['first', 'meant'], false, ['first', 'meant']],
])('a follow-up is about whom the teacher chose: %s', (_case, teacher, isProposal, chosen) => {
  expect(chosenBy(teacher, ['first'], isProposal)).toEqual(chosen);
});
