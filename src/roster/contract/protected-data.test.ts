/*
 * Tests the limits of the schemas for protected data: grants, private profiles, seating snapshots
 * and seating plans. Most tables start from a valid record and change one thing, so that a refusal
 * can be traced to that change. The rows that are accepted show that the starting record itself is
 * valid.
 */
import { expect, test } from 'vitest';
import { buildSeatPlan } from '../service/testing.ts';
import { privateProfile, profileGrant, seatingProfileSnapshot } from './private-profile.ts';
import { seatingPlanRecord, seatPlan } from './seating-plan.ts';

/**
 * A function, so that the time is worked out when a test runs: the schemas refuse an end that has
 * passed.
 */
const inAMinute = () => new Date(Date.now() + 60_000).toISOString();

test.each([
  ['both actions', { allowedActions: ['PROFILE_VIEW', 'PROFILE_EDIT'] }, true],
  ['editing without viewing', { allowedActions: ['PROFILE_EDIT'] }, false],
  ['an action twice', { allowedActions: ['PROFILE_VIEW', 'PROFILE_VIEW'] }, false],
  ['an unknown action', { allowedActions: ['PROFILE_VIEW', 'PROFILE_EXPORT'] }, false],
  ['a time that is over', { expiresAt: '2020-01-01T00:00:00Z' }, false],
  ['a short token', { grantToken: 'abc' }, false],
])('a grant with %s', (_, change, isAccepted) => {
  // `change` is spread last and replaces the valid field of the same name.
  const grant = {
    grantToken: 'x'.repeat(43),
    expiresAt: inAMinute(),
    allowedActions: ['PROFILE_VIEW'],
    policyVersion: 'student-profile-v1',
    ...change,
  };
  expect(profileGrant.safeParse(grant).success).toBe(isAccepted);
});

/**
 * Valid for student `a`. Its version is text on purpose: the row with an empty change shows that
 * this is accepted.
 */
const dimension = {
  key: 'height_cm',
  label: '身高',
  valueType: 'NUMBER',
  value: 150,
  unit: 'cm',
  sensitivity: 'PRIVATE',
  scope: { kind: 'STUDENT', id: 'a' },
  source: null,
  observedAt: null,
  confidence: null,
  version: '2',
};
test.each([
  ['a version written as text', {}, true],
  ['no confidence', { confidence: undefined }, false],
  ['the scope of another student', { scope: { kind: 'STUDENT', id: 'b' } }, false],
  ['a value that is no value', { value: Number.POSITIVE_INFINITY }, false],
])('a private profile whose one dimension has %s', (_, change, isAccepted) => {
  // The first dimension stays valid and the second takes the change, so a refusal shows that one
  // bad dimension fails the whole profile.
  const profile = { studentId: 'a', version: 0, updatedAt: null, dimensions: [dimension, { ...dimension, ...change }] };
  expect(privateProfile('a').safeParse(profile).success).toBe(isAccepted);
});

// 220 is the highest height allowed and 79.5 lies just below the lowest, 80. Text is not converted
// to a number here. In the last row the height is fine, but one student makes 3 possible values,
// not 2.
test.each([
  [220, 3, true],
  [79.5, 3, false],
  ['150', 3, false],
  [150, 2, false],
])('a snapshot with the height %s and %d possible values', (heightCm, valuesPossible, isAccepted) => {
  const features = { heightCm, frontSeatNeed: null, talkingTendency: null };
  const snapshot = {
    snapshotId: `sps_${'0'.repeat(64)}`,
    policyVersion: 'seating-profile-snapshot-v1',
    generatedAt: inAMinute(),
    expiresAt: inAMinute(),
    coverage: { studentsTotal: 1, studentsWithProfile: 1, valuesPresent: 1, valuesPossible },
    students: [{ studentId: 'a', features }],
  };
  expect(seatingProfileSnapshot.safeParse(snapshot).success).toBe(isAccepted);
});

/**
 * Shaped as UUIDs, with the index as the last group: 7 ends in `000000000007`. There are 501, one
 * more than the largest plan accepted.
 */
const ids = Array.from({ length: 501 }, (_, n) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`);
/**
 * The width is set to 50, the widest accepted, before `change` runs, so that a row can still
 * replace it with 51.
 */
const room = (students: number, change: (plan: ReturnType<typeof buildSeatPlan>) => void = () => {}) => {
  const plan = buildSeatPlan(ids.slice(0, students));
  plan.layout.width = 50;
  change(plan);
  return plan;
};
// The plans are built while the table is, before its tests run. Three rows alter the second
// assignment: S0 clashes with the first student's seat, S9 is not in the room, and `ids[0]` seats
// the first student twice.
test.each([
  ['500 seats', room(500), true],
  ['501 seats', room(501), false],
  ['a width of 51', room(2, (plan) => Object.assign(plan.layout, { width: 51 })), false],
  [
    'two students on one seat',
    room(2, (plan) => Object.assign(plan.generation.assignments[1] ?? {}, { seatId: 'S0' })),
    false,
  ],
  [
    'a seat that is not there',
    room(2, (plan) => Object.assign(plan.generation.assignments[1] ?? {}, { seatId: 'S9' })),
    false,
  ],
  [
    'a student twice',
    room(2, (plan) => Object.assign(plan.generation.assignments[1] ?? {}, { studentId: ids[0] })),
    false,
  ],
  ['a student without a real id', buildSeatPlan(['demo-student-001']), false],
])('a plan with %s', (_, plan, isAccepted) => {
  expect(seatPlan().safeParse(plan).success).toBe(isAccepted);
});

// Version 0 stands for a class that has no plan yet, so version 1 with a null plan is refused. The
// last case asks for class `b` and gets a record of `a`.
test('an empty plan has version 0 and belongs to its class', () => {
  const isPlanOf = (classId: string, record: unknown) => seatingPlanRecord(classId).safeParse(record).success;
  expect(isPlanOf('a', { classId: 'a', version: 0, plan: null })).toBe(true);
  expect(isPlanOf('a', { classId: 'a', version: 1, plan: null })).toBe(false);
  expect(isPlanOf('b', { classId: 'a', version: 0, plan: null })).toBe(false);
});
