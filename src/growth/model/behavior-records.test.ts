/*
 * Checks the order of the listing by joining each record into one line of text, so that a swapped
 * pair shows at once.
 */
import { expect, test } from 'vitest';
import { defaultBehaviors, LATENESS } from './behavior-counts.ts';
import { listBehaviorRecords } from './behavior-records.ts';

test('the latest day comes first, then what was taken out, then the most', () => {
  const students = ['王晓彤', '陈思远', '孙逸'].map((fullName, index) => ({ id: 'abc'.charAt(index), fullName }));
  const state = {
    records: {
      '2024-03-05': { a: { talking: 9 } },
      '2024-03-06': { a: { talking: 1 }, b: { talking: 1, discipline: 2 }, c: { talking: 1 } },
    },
    revoked: { '2024-03-06': { c: { talking: 1 } } },
  };
  const records = listBehaviorRecords(
    state,
    { '2024-03-06': { a: { [LATENESS.id]: 2 } } },
    ['2024-03-05', '2024-03-06'],
    students,
    defaultBehaviors,
  );
  const lines = records.map(({ day, student, behavior, count, isRevoked }) =>
    [day.slice(8), student.fullName, isRevoked ? '已撤销' : '', behavior.name, count].join(' '),
  );
  // 孙逸 has 1 registered and 1 taken out, so the net of 0 drops out and just the revoked line
  // remains. Equal counts fall to the names, and the 9 of the older day still comes last.
  expect(lines).toEqual([
    '06 孙逸 已撤销 讲话 1',
    '06 陈思远  趴桌 2',
    '06 王晓彤  迟到 2',
    '06 陈思远  讲话 1',
    '06 王晓彤  讲话 1',
    '05 王晓彤  讲话 9',
  ]);
});
