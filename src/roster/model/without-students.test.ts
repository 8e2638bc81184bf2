/*
 * Checks that students vanish from documents of various shapes while everything else stays as it
 * was.
 */
import { expect, test } from 'vitest';
import { withoutStudents } from './without-students.ts';

// Only a whole value or key equal to the id goes: the text "a b" stays although it contains an a,
// and emptied lists remain as empty lists.
test.each([
  ['ids in lists', { monitors: ['a', 'b'], none: ['a'] }, { monitors: ['b'], none: [] }],
  ['keys', { day: { a: { talking: 1 }, b: {} } }, { day: { b: {} } }],
  ['what is theirs', { seats: [{ studentId: 'a', seatId: 1 }, { studentId: 'b' }] }, { seats: [{ studentId: 'b' }] }],
  ['single places', { S1: 'a', S2: 'b', captain: { studentId: 'a' }, text: 'a b' }, { S2: 'b', text: 'a b' }],
  ['nothing else', [[1, null, true], 'b', { studentId: null }], [[1, null, true], 'b', { studentId: null }]],
])('a document loses of a student: %s', (_, before, after) => {
  expect(withoutStudents(before, new Set(['a']))).toEqual(after);
});
