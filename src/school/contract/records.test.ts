/*
 * Checks how the normalizers of units and teaching treat a single row: which gaps are filled with
 * a default, and which make the row drop out. Each case starts from a valid base record with at
 * most one field changed, and names the fields expected in the result, or null for a row that must
 * go. All cases run through the same assertion.
 */
import { expect, test } from 'vitest';
import { normalizeTeacherProfiles, normalizeTeachingAssignments } from './teaching.ts';
import { normalizeOrganizationUnits, normalizeUnitAuthorizations, normalizeUnitClassLinks } from './units.ts';

/**
 * The base rows lack fields such as managerName and classCode, so that the cases on defaults can
 * use them as they are.
 */
const unit = { id: 'u', kind: 'TEAM', code: 'A', name: '工作组', status: 'ACTIVE', version: 1 };
const grant = { id: 'g', organizationUnitId: 'u', teacherProfileId: 't', access: 'READ', status: 'ACTIVE', version: 3 };
const link = { id: 'l', organizationUnitId: 'u', classId: 'c', className: '初二1班', status: 'ACTIVE', version: 3 };
const profile = { id: 't', principalId: 7, displayName: '周明远' };
/**
 * startsOn carries a time, so the unchanged relation already tests the cut to 2026-09-01.
 */
const relation = {
  ...{ id: 'r', teacherProfileId: 't', classId: 'c', academicYearId: 'y' },
  ...{ duty: 'SUBJECT', startsOn: '2026-09-01T00:00:00Z', status: 'ACTIVE' },
};

// Versions follow two rules: units, grants and class links lose the row over a missing version, 0
// or 1.5, while profiles and assignments fall back to 1.
test.each([
  ['numeric text is a version', normalizeOrganizationUnits, { ...unit, version: '2' }, { version: 2 }],
  ['a unit without a manager', normalizeOrganizationUnits, unit, { managerTeacherProfileId: null, managerName: null }],
  ['no version', normalizeOrganizationUnits, { ...unit, version: undefined }, null],
  ['version 0', normalizeOrganizationUnits, { ...unit, version: 0 }, null],
  ['half a version', normalizeUnitAuthorizations, { ...grant, version: 1.5 }, null],
  ['an unknown kind', normalizeOrganizationUnits, { ...unit, kind: 'CLUB' }, null],
  ['a code that is no text', normalizeOrganizationUnits, { ...unit, code: 7 }, null],
  ['a grant without names', normalizeUnitAuthorizations, grant, { organizationId: '', teacherName: null }],
  ['an unknown access', normalizeUnitAuthorizations, { ...grant, access: 'OWN' }, null],
  ['a class without a code', normalizeUnitClassLinks, link, { classCode: null }],
  ['a class without a name', normalizeUnitClassLinks, { ...link, className: null }, null],
  ['a teacher without a version', normalizeTeacherProfiles, profile, { version: 1, staffNo: null, status: '' }],
  ['an id in text', normalizeTeacherProfiles, { ...profile, principalId: '7' }, { principalId: 7 }],
  ['an id that is none', normalizeTeacherProfiles, { ...profile, principalId: 'x' }, { principalId: 0 }],
  ['a day with a time', normalizeTeachingAssignments, relation, { startsOn: '2026-09-01', endsOn: null, version: 1 }],
  [
    'a last day with a time',
    normalizeTeachingAssignments,
    { ...relation, endsOn: '2027-01-31 00:00' },
    { endsOn: '2027-01-31' },
  ],
  ['an unknown duty', normalizeTeachingAssignments, { ...relation, duty: 'GUEST' }, null],
  ['an unknown state', normalizeTeachingAssignments, { ...relation, status: 'OPEN' }, null],
])('%s', (_, normalize, row, expected) => {
  // The null and the text around the row must vanish without a throw, so a good row leaves exactly
  // one entry. objectContaining ignores the fields that a case doesn't name.
  expect(normalize([null, row, 'no record'])).toEqual(expected ? [expect.objectContaining(expected)] : []);
});
