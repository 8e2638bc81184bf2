/*
 * Checks that `termOf` finds a term for days in years that the new account doesn't have yet.
 */
import { expect, test } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { termOf } from './catalogue.ts';
import { buildTeacher } from './testing.ts';

const service = runTestService();

test('every day has its term, also in a school year that nobody has opened yet', async () => {
  const { accountId } = await buildTeacher(service.db);
  const named = async (day: string) => {
    const found = await termOf(service.db, accountId, day);
    return found && `${found.year.name} ${found.term.name}`;
  };
  // The days lie on both sides of each boundary: August 2031 still belongs to 2030-2031. All are
  // asked at once, so several may open the same year together.
  const days = ['2031-08-31', '2031-09-01', '2032-01-31', '2032-02-01', '2032-02-29', '2032-08-31'];
  expect(await Promise.all(days.map(named))).toEqual([
    '2030-2031 第二学期',
    ...Array(2).fill('2031-2032 第一学期'),
    ...Array(3).fill('2031-2032 第二学期'),
  ]);
});
