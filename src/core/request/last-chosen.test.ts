/*
 * Checks the limits on remembered users and classes against a small cookie jar. Its Map keeps
 * insertion order, so a cookie deleted and set again moves to the end, as the code under test
 * needs to find the oldest.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { lastChosenIn, rememberChosenAccount, rememberChosenClass } from './last-chosen.ts';

afterEach(() => vi.unstubAllGlobals());

test('a computer that a whole school uses remembers who chose last, and its pages are asked for in few words', () => {
  const cookies = new Map<string, string>();
  vi.stubGlobal('document', {
    get cookie() {
      return [...cookies].map((pair) => pair.join('=')).join('; ');
    },
    set cookie(text: string) {
      const [pair = '', ...attributes] = text.split('; ');
      const [name = '', value = ''] = pair.split('=');
      if (attributes.includes('max-age=0')) cookies.delete(name);
      else cookies.set(name, value);
    },
  });
  cookies.set('theme', 'dark');
  rememberChosenAccount('first', 'school');
  for (let teacher = 0; teacher < 15; teacher += 1) rememberChosenAccount(`teacher-${teacher}`, 'school');
  // The lists run a; b,a; c,b,a; d,c,b; then c moves to the front: c,d,b. Writing them also puts
  // `first` behind teacher-14, so the later teachers push out teacher-0 to teacher-10 instead.
  for (const classId of ['a', 'b', 'c', 'd', 'c']) rememberChosenClass('first', classId);
  for (let teacher = 15; teacher < 30; teacher += 1) rememberChosenClass(`teacher-${teacher}`, 'x');

  expect(lastChosenIn(document.cookie, 'first')).toEqual({ accountId: 'school', classIds: ['c', 'd', 'b'] });
  expect(lastChosenIn(document.cookie, 'teacher-0')).toEqual({ accountId: undefined, classIds: [] });
  // Twenty users and the theme, which lacks the prefix and is never dropped.
  expect([cookies.size, cookies.get('theme')]).toEqual([21, 'dark']);
});
