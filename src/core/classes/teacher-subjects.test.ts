/*
 * Follows subject lists from input through storage to the default subject, for two users side by
 * side, and counts the announcements.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { getDefaultTeacherSubject, setTeacherSubjects, syncTeacherSubjects } from './teacher-subjects.ts';

afterEach(() => vi.unstubAllGlobals());

test('a subject list is cleaned, kept for its user, and announced only when it changes', () => {
  const tab = openTab();
  // The number and the 101-character name are dropped, and the two spellings of 语文 become one
  // after trimming.
  expect(setTeacherSubjects(7, [' 语文 ', '语文', 3, 'x'.repeat(101), '数学'])).toEqual(['语文', '数学']);
  expect([getDefaultTeacherSubject(7), getDefaultTeacherSubject(8)]).toEqual(['语文', null]);
  syncTeacherSubjects(7, ' 英语 ');
  syncTeacherSubjects(7, '英语');
  syncTeacherSubjects(8, null);
  expect(getDefaultTeacherSubject(7)).toBe('英语');
  // One for the first list and one for 英语. The repeated 英语 and the empty wish of user 8 match what
  // is stored.
  expect(tab.events).toEqual(['kelvo:teacher-subjects-change', 'kelvo:teacher-subjects-change']);
  tab.window.localStorage.setItem('kelvo.teacher-subjects.v1.7', 'not json');
  expect(getDefaultTeacherSubject(7)).toBeNull();
});
