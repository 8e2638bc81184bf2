/*
 * Checks the draft behind the member editor: the defaults it starts with, the fields that a change
 * empties, and the choices refused before saving. Both tests start from the same small catalog and
 * a member without year or term.
 */
import { expect, test } from 'vitest';
import type { CollaborationMember } from '../contract/collaboration.ts';
import type { SchoolCatalog } from '../contract.ts';
import { changeMemberDraft, memberDraft, memberDraftError, memberPatchOf } from './collaboration.ts';

const year = (id: string, status: string) => ({ id, status, name: id, code: '', startsOn: '', endsOn: '' });
/**
 * An ended term stands before the active one in 2026, so taking simply the first would be noticed.
 */
const catalog = {
  academicYears: [year('2025', 'ENDED'), year('2026', 'ACTIVE')],
  terms: [
    { ...year('2025-2', 'ENDED'), academicYearId: '2025', sequence: 2 },
    { ...year('2026-1', 'ENDED'), academicYearId: '2026', sequence: 1 },
    { ...year('2026-2', 'ACTIVE'), academicYearId: '2026', sequence: 2 },
  ],
  subjects: [],
  gradeLevels: [],
} as SchoolCatalog;
const member = { duty: 'SUBJECT', subjectId: 'maths' } as CollaborationMember;

test('who has no year and term is offered the present ones', () => {
  const draft = memberDraft(member, catalog, '2027-03-01');
  expect(draft).toMatchObject({ academicYearId: '2026', termId: '2026-2', validFrom: '2027-03-01', validUntil: '' });
  // No term of 2025 is active, so the first one of that year is offered.
  expect(memberDraft({ ...member, academicYearId: '2025' }, catalog, '').termId).toBe('2025-2');
  expect(memberDraft(member, undefined, '')).toMatchObject({ academicYearId: '', termId: '' });
});

test('what no longer fits is emptied, and a half choice is refused', () => {
  const draft = memberDraft(member, catalog, '2027-03-01');
  expect(memberPatchOf(changeMemberDraft(draft, { duty: 'ASSISTANT' })).subjectId).toBeNull();
  // The chosen term belonged to 2026; emptying it leaves a year without a term, which is the half
  // choice.
  const otherYear = changeMemberDraft(draft, { academicYearId: '2025' });
  expect(otherYear.termId).toBe('');
  expect(memberDraftError(otherYear)).toBe('学年和学期需要同时选择。');
  expect(memberDraftError({ ...draft, subjectId: '' })).toBe('科任教师必须选择学科。');
  // With the year cleared as well, neither is chosen, and that is allowed.
  expect(memberDraftError(changeMemberDraft(otherYear, { academicYearId: '' }))).toBeNull();
});
