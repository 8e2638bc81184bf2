import { expect, test } from 'vitest';
import type { TeachingAssignment } from '../contract/teaching.ts';
import { assignmentsOfTerm, emptyAssignment, readAssignmentDraft, shownTermId } from './teaching-assignments.ts';

const relation = (id: string, termId: string | null, duty: TeachingAssignment['duty'] = 'SUBJECT') =>
  ({ id, termId, duty }) as TeachingAssignment;

test('a term shows its relations and every homeroom teacher', () => {
  const all = [relation('a', 'A'), relation('b', 'B'), relation('none', null), relation('home', 'A', 'HOMEROOM')];
  const shown = (termId: string) => assignmentsOfTerm(all, termId).map(({ id }) => id);
  expect(shown('B')).toEqual(['b', 'home']);
  expect(shown('')).toHaveLength(4);
});

test('a term that is gone gives way to the present one', () => {
  const term = (id: string, status: string) => ({ id, status, name: id, code: '', academicYearId: 'y', sequence: 1 });
  const terms = [term('past', 'ENDED'), term('now', 'ACTIVE')];
  expect(shownTermId(terms, 'past')).toBe('past');
  expect(shownTermId(terms, 'gone')).toBe('now');
  expect(shownTermId([], 'gone')).toBe('');
});

const draft = {
  ...emptyAssignment('2026-09-01'),
  teacherProfileId: 't',
  classId: 'c',
  academicYearId: 'y',
  termId: 't1',
  subjectId: 's',
};

test.each([
  [{ subjectId: '' }, '请完整填写'],
  [{ startsOn: '' }, '请完整填写'],
  [{ reason: ' 调 ' }, '请完整填写'],
  [{ reason: '调'.repeat(501) }, '不得超过 500'],
])('%o is not sent', (change, words) => {
  expect(readAssignmentDraft({ ...draft, ...change })).toEqual({ error: expect.stringContaining(words) });
});

test('without a last day none is sent', () => {
  const { endsOn: _, ...sent } = draft;
  expect(readAssignmentDraft({ ...draft, reason: ' 组织教学安排 ' })).toEqual({ assignment: sent });
});
