/*
 * Checks the order in which a class is called together with the short numbers shown in it, since a
 * missing number is replaced by the place in that order.
 */
import { expect, test } from 'vitest';
import type { EnrollmentType } from '#roster/contract/enrollment-type.ts';
import { numbersInClass, sortTaskRoster } from './task-roster.ts';

/**
 * The name is the same by default, so the order rests on the number and the type.
 */
const row = (studentNo: string, enrollmentType: EnrollmentType = 'NORMAL', name = '陈思远') => ({
  studentId: `${studentNo}${name}`,
  student: { name, studentNo, enrollmentType },
});
const sorted = (rows: ReturnType<typeof row>[], length = 2) => {
  const order = sortTaskRoster(rows, length);
  return [order.map(({ student }) => student.studentNo), numbersInClass(order, length)];
};
const upTo = (count: number, first = 701) => Array.from({ length: count }, (_, index) => row(`${first + index}`));

// Of 13 regular students 12 share the series 7, and 8 are enough, so 899 is set apart. The student
// without a number is 14th and is shown as 14.
test('a number of another series comes last, after those who joined later', () => {
  const [numbers = [], shown = []] = sorted([row('899'), row('730', 'TRANSFERRED'), row('', 'RESTORED'), ...upTo(12)]);
  expect(numbers.slice(10)).toEqual(['711', '712', '730', '', '899']);
  expect(shown.slice(10)).toEqual(['11', '12', '30', '14', '99']);
});

// In the second case 3 of 6 share a series, but 60% rounded up is 4.
test.each([
  ['fewer than three regular students', [row('9'), row('101'), row('55', 'RESTORED')]],
  ['no series of 60 %', [...upTo(3), row('801'), row('802'), row('901')]],
])('%s: nobody is set apart', (_, rows) => {
  const [numbers] = sorted(rows);
  const regular = rows
    .filter(({ student }) => student.enrollmentType === 'NORMAL')
    .map(({ student }) => student.studentNo);
  expect(numbers?.slice(0, regular.length)).toEqual(regular);
});

test('two students with the same last digits are told apart by a star, full-width digits are digits', () => {
  expect(sorted([row('102'), row('１０1'), row('201')], 1)).toEqual([
    ['１０1', '102', '201'],
    ['1*', '2', '1*'],
  ]);
});
