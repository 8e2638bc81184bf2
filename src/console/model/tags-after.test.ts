/*
 * Checks that `tagsAfter` holds no tag twice when one is added, and that removal works without the
 * service's tag, by name alone.
 */
import { expect, test } from 'vitest';
import { tagsAfter } from './tags-after.ts';

const vip = { id: '1', name: 'VIP' };
const other = { id: '2', name: '种子用户' };

test('a tag that she has already is held once, now at the end', () => {
  expect(tagsAfter([vip, other], { name: 'vip', enabled: true, tag: vip })).toEqual([other, vip]);
});

test('taking a tag away goes by its name in any letters', () => {
  expect(tagsAfter([vip, other], { name: 'Vip', enabled: false })).toEqual([other]);
});
