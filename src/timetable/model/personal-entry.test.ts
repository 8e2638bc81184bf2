/*
 * Checks the reading of raw entries from three sides: the full normal form, single fields that are
 * tidied or dropped, and faults that cost the whole entry. The cases are mostly spread from four
 * base entries, one for each kind, so that a row shows just what differs from a sound one.
 * Accepted entries are read a second time to show that the normal form is stable.
 */
import { expect, test } from 'vitest';
import { normalizePersonalTimetableEntries, normalizePersonalTimetableEntry } from './personal-entry.ts';

/**
 * Two different ids that both pass isUuid, so that swapping organisation and term would show.
 */
const CLASS = '0b6e4500-0000-4000-8000-000000000001';
const OTHER = '0b6e4500-0000-4000-8000-000000000002';

const weekly = { id: 'a', kind: 'WEEKLY', scopeKind: 'UNBOUND', title: '数学', dayOfWeek: 1, periodNo: 2 };
/**
 * The null matters: a dated entry may have no weekday, and the 1 spread from weekly would break
 * it.
 */
const added = { ...weekly, kind: 'DATE_ADD', dayOfWeek: null, date: '2026-09-07' };
const replaced = { ...added, kind: 'DATE_REPLACE', baseEntryId: 'b' };
/**
 * Written out and not spread from weekly, because a cancellation must have neither title nor
 * period.
 */
const cancelled = { id: 'a', kind: 'DATE_CANCEL', scopeKind: 'UNBOUND', date: '2026-09-07', baseEntryId: 'b' };

/**
 * toEqual overlooks undefined keys but not null ones, so the nulls that the reader fills in have
 * to be spelled out.
 */
const noClass = { targetType: null, classGroupId: null, timetableClassId: null, classNameSnapshot: null };
const noTexts = { subject: null, location: null, remark: null, color: null, linkId: null };

test('an entry in its normal form: what is unknown is gone, what is missing has its place', () => {
  // toEqual fails on an extra key, so this also shows that owner does not get through.
  expect(normalizePersonalTimetableEntry({ ...weekly, id: ' a ', title: ' 数学 ', owner: 7 })).toEqual({
    ...weekly,
    organizationId: null,
    academicTermId: null,
    startTime: null,
    endTime: null,
    weekParity: 'ALL',
    ...noClass,
    ...noTexts,
  });
  // An empty title counts as none, so the cancellation stands. Its result has no time fields at
  // all, where the weekly course has them as null.
  expect(normalizePersonalTimetableEntry({ ...cancelled, title: '' })).toEqual({
    ...cancelled,
    organizationId: null,
    academicTermId: null,
    weekParity: 'ALL',
    ...noClass,
    ...noTexts,
  });
});

/**
 * The two forms of a time: 08:00 gains its seconds, 08:45:30 keeps them.
 */
const ownTimes = { periodNo: null, startTime: '08:00', endTime: '08:45:30' };

// Faults that an entry survives. '25:00' beside a period becomes null, month 13 costs only
// effectiveFrom, and a remark of 600 characters is over the 500 allowed and is dropped, not cut.
test.each<[object, object]>([
  [
    { ...weekly, kind: 'weekly', scopeKind: 'unbound' },
    { kind: 'WEEKLY', scopeKind: 'UNBOUND' },
  ],
  [
    { ...weekly, dayOfWeek: '7', periodNo: 30 },
    { dayOfWeek: 7, periodNo: 30 },
  ],
  [
    { ...weekly, ...ownTimes },
    { periodNo: null, startTime: '08:00:00', endTime: '08:45:30' },
  ],
  [
    { ...weekly, startTime: '25:00', endTime: '' },
    { periodNo: 2, startTime: null, endTime: null },
  ],
  [{ ...weekly, effectiveFrom: '2026-13-01', effectiveTo: '2026-10-01' }, { effectiveTo: '2026-10-01' }],
  [
    { ...weekly, remark: '长'.repeat(600), location: '长'.repeat(100) },
    { remark: null, location: '长'.repeat(100) },
  ],
  [
    { ...weekly, color: '#abcdef', weekParity: 'ODD' },
    { color: '#ABCDEF', weekParity: 'ODD' },
  ],
  [
    { ...weekly, color: '', weekParity: '', targetType: '' },
    { color: null, weekParity: 'ALL', targetType: null },
  ],
  [
    { ...weekly, classGroupId: CLASS },
    { targetType: 'KELVO_CLASS', timetableClassId: null },
  ],
  [{ ...weekly, timetableClassId: CLASS, targetType: 'timetable_class' }, { targetType: 'TIMETABLE_CLASS' }],
  [
    { ...weekly, scopeKind: 'ORGANIZATION_TERM', organizationId: CLASS, academicTermId: OTHER },
    { organizationId: CLASS, academicTermId: OTHER },
  ],
  [
    { ...replaced, baseEntryId: ' b ' },
    { baseEntryId: 'b', date: '2026-09-07' },
  ],
])('%j is read as %j', (value, read) => {
  const entry = normalizePersonalTimetableEntry(value);
  // toMatchObject compares the listed fields alone, so a row names only those it is about.
  expect(entry).toMatchObject(read);
  // If a second reading changed anything, an entry could drift from one save to the next.
  expect(normalizePersonalTimetableEntry(entry)).toEqual(entry);
});

// An empty string is not the same as a missing value everywhere: in date, organizationId or
// classGroupId it breaks the entry, while the rows above show it read as none in color, weekParity
// and targetType.
test.each<[string, unknown]>([
  ['no object', [weekly]],
  ['an id of 101 characters', { ...weekly, id: 'a'.repeat(101) }],
  ['an unknown kind', { ...weekly, kind: 'MONTHLY' }],
  ['an empty organisation of an own course', { ...weekly, organizationId: '' }],
  ["a term without its organisation's id", { ...weekly, scopeKind: 'ORGANIZATION_TERM', academicTermId: OTHER }],
  ['a title of 121 characters', { ...weekly, title: '长'.repeat(121) }],
  ['a title of blanks', { ...weekly, title: '  ' }],
  ['a cancellation with a title', { ...cancelled, title: '数学' }],
  ['a cancellation with period 0', { ...cancelled, periodNo: 0 }],
  ['a cancellation with an empty time', { ...cancelled, startTime: '' }],
  ['a cancellation of nothing', { ...cancelled, baseEntryId: ' ' }],
  ['a weekly course with an empty date', { ...weekly, date: '' }],
  ['a weekly course that replaces another', { ...weekly, baseEntryId: 'b' }],
  ['weekday 8', { ...weekly, dayOfWeek: 8 }],
  ['a day that is none', { ...added, date: '2026-02-29' }],
  ['a day with a weekday', { ...added, dayOfWeek: 1 }],
  ['a day with validity', { ...added, effectiveFrom: '' }],
  ['a day in odd weeks', { ...added, weekParity: 'ODD' }],
  ['period 31', { ...weekly, periodNo: 31 }],
  ['a period and a time', { ...weekly, startTime: '08:00' }],
  ['neither period nor times', { ...weekly, periodNo: null }],
  ['a start alone', { ...weekly, periodNo: null, startTime: '08:00' }],
  ['an end that is not later', { ...weekly, periodNo: null, startTime: '08:00', endTime: '08:00:00' }],
  ['a parity in small letters', { ...weekly, weekParity: 'odd' }],
  ['an end before the start', { ...weekly, effectiveFrom: '2026-10-01', effectiveTo: '2026-09-30' }],
  ['a colour without #', { ...weekly, color: 'abcdef' }],
  ['a class id that is none', { ...weekly, classGroupId: '' }],
  ['two classes', { ...weekly, classGroupId: CLASS, timetableClassId: OTHER }],
  ['the wrong kind of class', { ...weekly, targetType: 'KELVO_CLASS', timetableClassId: OTHER }],
  ['a kind of class without a class', { ...weekly, targetType: 'KELVO_CLASS' }],
])('%s breaks an entry', (_fault, value) => {
  // The sound entry beside it has to survive: a length of 1 shows that the faulty one goes and
  // does not take the list with it.
  expect(normalizePersonalTimetableEntries([value, weekly])).toHaveLength(1);
});
