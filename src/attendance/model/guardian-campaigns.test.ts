/*
 * Checks that namesakes move to the front with both groups keeping their order, and that part of a
 * name is no match.
 */
import { expect, test } from 'vitest';
import { namesakesFirst } from './guardian-campaigns.ts';

test('whoever is called as the parent wrote stands in front, the class behind in its order', () => {
  const students = ['陈思远', '孙逸', '王伟', '胡静', '王伟'].map((fullName, id) => ({ id, fullName }));
  expect(namesakesFirst(students, ' 王伟 ').map(({ id }) => id)).toEqual([2, 4, 0, 1, 3]);
  expect(namesakesFirst(students, '伟').map(({ id }) => id)).toEqual([0, 1, 2, 3, 4]);
});
