/*
 * Follows a teaching assignment from the list of a term to the form that creates one. The form
 * tests chain the steps as a page would: withTerm records a choice, withDefaults fills what is
 * still empty, and readAssignmentDraft accepts or refuses the result. Today's date is passed in,
 * so the outcome doesn't depend on the clock.
 */
import { expect, test } from 'vitest';
import type { TeachingAssignment } from '../contract/teaching.ts';
import {
  assignmentsOfTerm,
  emptyAssignment,
  readAssignmentDraft,
  shownTermId,
  withDefaults,
  withTerm,
} from './teaching-assignments.ts';

/**
 * Each term gets a year of its own, which shows whether the year follows the term.
 */
const term = (id: string, status: string, startsOn = '') => ({
  ...{ id, status, startsOn, name: id, code: '', academicYearId: `year of ${id}`, sequence: 1, endsOn: '' },
});

test('a term shows its relations and every homeroom teacher; the present one whoever teaches now', () => {
  const relation = (id: string, termId: string | null, change: Partial<TeachingAssignment> = {}) =>
    ({ id, termId, duty: 'SUBJECT', status: 'ENDED', ...change }) as TeachingAssignment;
  const all = [
    relation('autumn', 'past'),
    relation('all year', 'past', { status: 'ACTIVE' }),
    relation('spring', 'now', { status: 'ACTIVE' }),
    relation('none', null),
    relation('home', 'past', { duty: 'HOMEROOM' }),
  ];
  const terms = [term('past', 'ENDED'), term('now', 'ACTIVE'), term('next', 'PLANNED')];
  const shown = (termId: string) => assignmentsOfTerm(all, terms, termId).map(({ id }) => id);
  // 'all year' belongs to 'past' but is still active, so it appears here as well; 'home' appears
  // in each term for its duty.
  expect(shown('now')).toEqual(['all year', 'spring', 'home']);
  expect(shown('past')).toEqual(['autumn', 'all year', 'home']);
  expect(shown('next')).toEqual(['home']);
  // Without a term nothing is filtered, and even the relation that has no term stays.
  expect(shown('')).toHaveLength(5);
});

test('a term that is gone gives way to the present one', () => {
  const terms = [term('past', 'ENDED'), term('now', 'ACTIVE')];
  expect(shownTermId(terms, 'past')).toBe('past');
  expect(shownTermId(terms, 'gone')).toBe('now');
  // Without terms there is no present one either, hence the empty id.
  expect(shownTermId([], 'gone')).toBe('');
});

test('what is arranged for a coming term begins with it, unless a day was chosen', () => {
  const terms = [term('now', 'ACTIVE', '2026-02-01'), term('next', 'PLANNED', '2026-09-01')];
  const catalog = { academicYears: [], terms, subjects: [], gradeLevels: [] };
  const filled = (draft: typeof emptyAssignment) =>
    withDefaults(draft, { profiles: [], classes: [], catalog }, '2026-08-20');
  // The present term began before today, so the relation starts today. The next one begins after
  // today and brings its own first day, 2026-09-01.
  expect(filled(emptyAssignment)).toMatchObject({ termId: 'now', startsOn: '2026-08-20' });
  const next = withTerm(emptyAssignment, terms, { termId: 'next' });
  expect(filled(next)).toMatchObject({ academicYearId: 'year of next', startsOn: '2026-09-01' });
  // A chosen day is kept even though it lies before the term.
  expect(filled({ ...next, startsOn: '2026-08-25' }).startsOn).toBe('2026-08-25');
  expect(withTerm(next, terms, { academicYearId: 'year of now' }).termId).toBe('now');
});

/**
 * Complete but for the last day, which is optional; the reason comes from emptyAssignment.
 */
const draft = {
  ...emptyAssignment,
  startsOn: '2026-09-01',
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
  // The empty last day is left out altogether, and the reason is sent trimmed.
  const { endsOn: _, ...sent } = draft;
  expect(readAssignmentDraft({ ...draft, reason: ' 组织教学安排 ' })).toEqual({ assignment: sent });
});
