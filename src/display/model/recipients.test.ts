/*
 * Pins how a pasted text turns into recipients: which ids are new, what the notice says and
 * whether every token found its student, or null where the text should stay a search. Two students
 * share a name, so one bare name can match twice.
 */
import { expect, test } from 'vitest';
import { readPastedRecipients } from './recipients.ts';

const students = [
  { id: 'a', fullName: '王一诺', studentNo: '1' },
  { id: 'b', fullName: '李明', studentNo: '2' },
  { id: 'c', fullName: '李明', studentNo: '3' },
];

test.each([
  ['王一诺', [], { addedIds: ['a'], notice: '已匹配并加入 1 人', isWhole: true }],
  ['王一诺、 2', ['a'], { addedIds: ['b'], notice: '已匹配并加入 1 人；1 人已在提醒对象中', isWhole: true }],
  ['王一诺\n赵四', ['a'], { addedIds: [], notice: '1 人已在提醒对象中；未匹配：赵四', isWhole: false }],
  ['李明，', [], { addedIds: ['b', 'c'], notice: '已匹配并加入 2 人', isWhole: true }],
  ['李明', [], null], // two of them: let the teacher see both
  ['赵四', [], null],
  [' 、 ', [], null],
])('%j with %j chosen', (text, chosenIds, outcome) => {
  expect(readPastedRecipients(text, students, chosenIds)).toEqual(outcome);
});
