/*
 * Checks that namesakes get their number behind the name, whole or shortened, and that the name
 * can be had without it again.
 */
import { expect, test } from 'vitest';
import { nameBesideNumber, tellApart } from './student-names.ts';

/**
 * Without `numbers` the default of `tellApart` applies, which is the whole number.
 */
const called = (students: [string, string][], numbers?: 'LAST_DIGITS') =>
  tellApart(
    students.map(([fullName, studentNo]) => ({ fullName, studentNo })),
    numbers,
  ).map(({ fullName }) => fullName);

// Each row holds the students, then the names with whole and with short numbers. The two long
// numbers share their last four digits, 0316, so it takes five to part them.
test.each<[string, [string, string][], string[], string[]]>([
  [
    'namesakes alone carry their number',
    [
      ['张伟', '20250310'],
      ['王越', '20250311'],
      ['张伟', '20250316'],
    ],
    ['张伟 20250310', '王越', '张伟 20250316'],
    ['张伟 10', '王越', '张伟 16'],
  ],
  [
    'as many digits as they differ by',
    [
      ['张伟', 'G33010620120316'],
      ['张伟', 'G33010620110316'],
    ],
    ['张伟 G33010620120316', '张伟 G33010620110316'],
    ['张伟 20316', '张伟 10316'],
  ],
  [
    'who has no number keeps the name alone',
    [
      ['张伟', ''],
      ['张　伟', '7'],
    ],
    ['张伟', '张　伟 7'],
    ['张伟', '张　伟 7'],
  ],
])('%s', (_, students, whole, short) => {
  expect(called(students)).toEqual(whole);
  expect(called(students, 'LAST_DIGITS')).toEqual(short);
});

// B2 looks like a number, but 20250311 does not end in it, so it stays part of the name.
test.each([
  [{ fullName: '张伟 10', studentNo: '20250310' }, '张伟'],
  [{ fullName: '张伟 20250310', studentNo: '20250310' }, '张伟'],
  [{ fullName: 'Anna B2', studentNo: '20250311' }, 'Anna B2'],
  [{ fullName: '张伟', studentNo: '' }, '张伟'],
])('beside its number the name stands alone: %o', (student, name) => {
  expect(nameBesideNumber(student)).toBe(name);
});
