/*
 * Checks, on small directories built in memory, how a pulled directory is compared with what is
 * known from before. A table of cases goes through changesOf, each naming only the lists it
 * expects to be filled. Two shorter tables try what readWhole refuses and where isAlarming begins
 * to ask for a confirmation.
 */
import { expect, test } from 'vitest';
import type { PulledMember } from '../sign-on/work-chat.ts';
import { changesOf, isAlarming, type KnownDirectory, readWhole } from './changes.ts';

/**
 * null stands for what the platform doesn't tell, '' for what it tells is gone: the first keeps
 * the known value, the second clears it.
 */
const member = (id: string, change: Partial<PulledMember> = {}): PulledMember => ({
  id,
  name: id,
  title: null,
  staffNo: null,
  email: null,
  phone: null,
  avatarUrl: null,
  departmentIds: ['maths'],
  ...change,
});
/**
 * The row id differs from the outside id, so a mix-up of the two would show.
 */
const known = (id: string, change: Partial<KnownDirectory['members'][number]> = {}) => ({
  ...member(id),
  rowId: `row of ${id}`,
  isActive: true,
  hasOwnMain: false,
  ...change,
});

type Known = ReturnType<typeof known>;
const cases: [string, Known[], PulledMember[], { written?: string[]; retired?: string[]; conflicts?: string[] }][] = [
  ['nothing new', [known('a')], [member('a')], {}],
  ['a new title', [known('a')], [member('a', { title: '组长' })], { written: ['a'] }],
  [
    'what the platform tells no longer',
    [known('a', { phone: '13900000001', email: 'a@x.example' })],
    [member('a')],
    {},
  ],
  ['a phone that is gone', [known('a', { phone: '13900000001' })], [member('a', { phone: '' })], { written: ['a'] }],
  ['who left', [known('a'), known('b')], [member('a')], { retired: ['row of b'] }],
  ['who left before', [known('a'), known('b', { isActive: false })], [member('a')], {}],
  ['who is back', [known('a', { isActive: false })], [member('a')], { written: ['a'] }],
  [
    'another main department',
    [known('a', { departmentIds: ['maths', 'office'] })],
    [member('a', { departmentIds: ['office', 'maths'] })],
    { written: ['a'] },
  ],
  [
    'the same, where the school has chosen the main one itself',
    [known('a', { departmentIds: ['maths', 'office'], hasOwnMain: true })],
    [member('a', { departmentIds: ['office', 'maths'] })],
    {},
  ],
  ['the number of an entry kept by hand', [], [member('a', { staffNo: 'T1' })], { conflicts: ['a'] }],
  ['its address in other letters', [], [member('a', { email: 'Lin@Qinghe.example' })], { conflicts: ['a'] }],
  [
    'a number twice',
    [],
    [member('a', { staffNo: 'T5' }), member('b', { staffNo: 'T5' })],
    { written: ['a'], conflicts: ['b'] },
  ],
  [
    'two who swapped their numbers',
    [known('a', { staffNo: 'T5' }), known('b', { staffNo: 'T6' })],
    [member('a', { staffNo: 'T6' }), member('b', { staffNo: 'T5' })],
    { written: ['a', 'b'] },
  ],
  [
    'a conflict whose old number another one gets',
    [known('a', { staffNo: 'T5' })],
    [member('b', { staffNo: 'T5' }), member('a', { staffNo: 'T1' })],
    { conflicts: ['a', 'b'] },
  ],
];

// Written and conflicting people are named by their outside ids, retired ones by their row ids. In
// the last case b first takes T5, then a is refused T1, which the entry kept by hand has. So a
// keeps T5, and the next round refuses b as well: ['a', 'b'].
test.each(cases)('%s', (_which, members, pulled, { written = [], retired = [], conflicts = [] }) => {
  const others = [{ staffNo: 'T1', email: 'lin@qinghe.example' }];
  const changes = changesOf({ departments: [], members, others }, { departments: [], members: pulled });
  expect(changes.members.map(({ id }) => id)).toEqual(written);
  expect(changes.retiredMembers).toEqual(retired);
  expect(changes.conflicts).toEqual(conflicts);
});

// A name of blanks is empty once trimmed, and so is refused like no name.
test.each([
  ['nobody', []],
  ['somebody without a name', [member('a', { name: ' ' })]],
  ['somebody twice', [member('a'), member('a')]],
])('a directory with %s is not whole', (_which, members) => {
  expect(() => readWhole({ departments: [], members })).toThrow();
});

// Both limits must be passed: at least 5 people, and more than a tenth of the active ones. Of 40,
// 4 are too few and 5 are more than 4; of 50, 5 are just a tenth and pass unasked.
test.each([
  [40, 4, false],
  [40, 5, true],
  [50, 5, false],
  [5, 5, true],
])('of %i people %i leave: confirmed once more: %s', (count, leaving, expected) => {
  const members = Array.from({ length: count }, (_, index) => known(String(index)));
  const retiredMembers = members.slice(0, leaving).map(({ rowId }) => rowId);
  const changes = { departments: [], members: [], retiredDepartments: [], retiredMembers, conflicts: [] };
  expect(isAlarming({ departments: [], members, others: [] }, changes)).toBe(expected);
});
