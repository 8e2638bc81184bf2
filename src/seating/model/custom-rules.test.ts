/*
 * Checks how the teacher's rules and locks become solver constraints, and how they run out. The
 * first tables compile one rule at a time against a small class and room, and look at the ids,
 * types and parameters that come out, or at the report that the rule can't apply. The later tests
 * fix the clock or pass snapshot ids, and follow rules and locks through several saves.
 */
import { expect, test } from 'vitest';
import type { CustomSeatRule, RuleExpiry, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import {
  advanceCustomRuleExpiry,
  advanceTemporaryLockExpiry,
  compileCustomRules,
  isExpired,
  temporaryLockConstraints,
} from './custom-rules.ts';
import { buildRoom } from './testing.ts';
import { buildClass } from './testing-draft.ts';

type Subject = CustomSeatRule['subject'];
const everybody: Subject = { kind: 'class', ids: [] };
const these = (...ids: string[]): Subject => ({ kind: 'student', ids });
const group = (...ids: string[]): Subject => ({ kind: 'group', ids });

/**
 * The id 'rule' returns at the start of the expected constraint ids. The cast lets a case pass
 * malformed values, such as 'x' among the rows.
 */
const rule = (
  subject: Subject,
  kind: string,
  parameters: Record<string, unknown> = {},
  more: Partial<CustomSeatRule> = {},
): CustomSeatRule => ({
  id: 'rule',
  subject,
  condition: { kind, parameters: parameters as CustomSeatRule['condition']['parameters'] },
  strength: 'required',
  ...more,
});

/**
 * Twelve seats, one of them switched off. The anchor cases need that one, while the default
 * maximum of a group still counts it and comes to 12.
 */
const layout = buildRoom(3, 4, { change: ({ seatId }) => ({ active: seatId !== 'R1C2' }) });
/**
 * Only B has two students, s1 and s3, so a split by academic group leaves a single group.
 */
const students = buildClass(4, (index) => ({ academicGroup: ['B', 'A', 'B', 'C'][index] }));
const compile = (one: CustomSeatRule, of = students) => compileCustomRules([one], { students: of, layout });

// Each row holds a name, the rule, the expected ids with their types, and parameters of the first
// constraint. Students are named out of order on purpose: the results follow the class. The last
// row expects neither constraints nor a report, since a group without students is no error.
test.each([
  [
    'a zone, for each student in the order of the class',
    rule(these('s2', 's1'), 'student-zone', { zone: ' front ', mode: 'exclude' }),
    ['rule:s1 student_zone', 'rule:s2 student_zone'],
    { studentId: 's1', zones: ['front'], seatIds: [], rows: [], mode: 'exclude' },
  ],
  [
    'rows',
    rule(these('s1'), 'seat-zone', { rows: [2, 0, 2, 'x', 1.5] }),
    ['rule:s1 student_zone'],
    { studentId: 's1', zones: [], seatIds: [], rows: [2] },
  ],
  [
    'neighbours, at least one seat between them',
    rule(these('s4', 's1'), 'not-adjacent', { minimumDistance: 1, metric: 'logical' }),
    ['rule:s1:s4 minimum_distance'],
    { studentAId: 's1', studentBId: 's4', minimumDistance: 2, metric: 'logical', includeDiagonals: true },
  ],
  [
    'a distance within bounds',
    rule(group('B'), 'minimum-distance', { minimumDistance: 30, includeDiagonals: false }),
    ['rule:s1:s3 minimum_distance'],
    { minimumDistance: 20, metric: 'physical', includeDiagonals: false },
  ],
  [
    'every academic group of more than one',
    rule(everybody, 'group-separate', { source: 'academic-group' }),
    ['rule:1 group_separate'],
    { studentIds: ['s1', 's3'] },
  ],
  [
    'a group of friends',
    rule(these('s3', 's1'), 'group-together'),
    ['rule:1 group_together'],
    { studentIds: ['s1', 's3'] },
  ],
  ['a rotation', rule(group('B'), 'group-rotation', { step: 0.5 }), ['rule group_rotation'], { step: 1 }],
  [
    'a seat for a leader',
    rule(these('s2'), 'group-leader-anchor', { seatId: ' R1C1 ' }),
    ['rule student_zone'],
    { studentId: 's2', seatIds: ['R1C1'] },
  ],
  [
    'as few changes as possible',
    rule(these('s2'), 'minimize-changes'),
    ['rule minimize_changes'],
    { studentIds: ['s2'] },
  ],
  [
    'the size of each group of desks',
    rule(everybody, 'group-capacity', { minimum: 1 }),
    ['rule:group-1 group_capacity', 'rule:group-2 group_capacity'],
    { groupId: 'group-1', minimum: 1, maximum: 12 },
  ],
  ['a group that nobody has', rule(group('D'), 'student-zone', { zone: 'front' }), [], {}],
])('a rule becomes constraints: %s', (_, given, ids, parameters) => {
  const { constraints, unsupportedRuleIds } = compile(given);
  expect(unsupportedRuleIds).toEqual([]);
  expect(constraints.map(({ id, type }) => `${id} ${type}`)).toEqual(ids);
  // toMatchObject compares only the keys that a row lists. With no constraint expected there is no
  // first one to look at.
  if (ids.length > 0) expect(constraints[0]).toMatchObject({ strength: 'hard', enabled: true, parameters });
});

// A single bad part makes the whole rule fail: with 'gone' missing, nothing is made for s1 either.
// The kind 'constructor' would be found on a plain object, which inherits that name, but not in a
// Map.
test.each([
  ['somebody who is not seated', rule(these('s1', 'gone'), 'group-together')],
  ['no place', rule(these('s1'), 'student-zone', { zones: [' '] })],
  ['one alone', rule(these('s1'), 'minimum-distance')],
  ['a seat that is switched off', rule(these('s1'), 'group-leader-anchor', { seatId: 'R1C2' })],
  ['two on one seat', rule(these('s1', 's2'), 'group-leader-anchor', { seatId: 'R1C1' })],
  ['a group that the room does not have', rule(group('group-9'), 'group-capacity', { maximum: 2 })],
  ['a group without limits', rule(group('group-1'), 'group-capacity')],
  ['students as groups', rule(these('s1'), 'group-capacity', { maximum: 2 })],
  ['an unknown kind', rule(everybody, 'constructor')],
])('a rule that can not apply is reported: %s', (_, given) => {
  expect(compile(given)).toEqual({ constraints: [], expiredRuleIds: [], unsupportedRuleIds: ['rule'] });
});

test('a rule means at most 2000 pairs', () => {
  const apart = rule(everybody, 'minimum-distance');
  // 63 students make 63 × 62 / 2 = 1953 pairs, while 64 make 2016, which is over the limit.
  expect(compile(apart, buildClass(63)).constraints).toHaveLength(1953);
  expect(compile(apart, buildClass(64)).unsupportedRuleIds).toEqual(['rule']);
});

// A missing weight counts as 1, and others are held between 0 and 1.5. At 0 only the rule with the
// preset's prefix is switched off.
test.each([
  ['teacher:seating:1', undefined, 1, true],
  ['teacher:seating:1', 2, 1.5, true],
  ['teacher:seating:1', -1, 0, true],
  ['preset:seating:1', 0, 0, false],
  ['preset:seating:1', 0.5, 0.5, true],
])('%s with the weight %s weighs %d and takes part: %s', (id, weight, expected, enabled) => {
  const [made] = compile(rule(these('s1'), 'minimize-changes', { weight }, { id, strength: 'preferred' })).constraints;
  expect(made).toMatchObject({ strength: 'soft', weight: expected, enabled });
});

/**
 * Months count from 0, so 8 is September. The hour is local, as the last day of a rule is a local
 * day.
 */
const noon = new Date(2026, 8, 1, 12);
// A snapshot id ends only a rule meant for once. Rotations end by their count, whatever the
// snapshot.
test.each<[RuleExpiry | undefined, string | undefined, boolean]>([
  [undefined, 'snap', false],
  [{ kind: 'once' }, undefined, false],
  [{ kind: 'once' }, 'snap', true],
  [{ kind: 'untilDate', date: '2026-09-01' }, undefined, false],
  [{ kind: 'untilDate', date: '2026-08-31' }, undefined, true],
  [{ kind: 'rotationsRemaining', remaining: 1 }, 'snap', false],
  [{ kind: 'rotationsRemaining', remaining: 0 }, undefined, true],
])('%j after %s: ended %s', (expiry, lastAppliedSnapshotId, ended) => {
  expect(isExpired({ expiry, lastAppliedSnapshotId }, noon)).toBe(ended);
  // The same ending must show in the compiler: an ended rule is listed as expired and leaves no
  // constraint.
  const compiled = compileCustomRules([rule(these('s1'), 'minimize-changes', {}, { expiry, lastAppliedSnapshotId })], {
    students,
    layout,
    now: noon,
  });
  expect(compiled.expiredRuleIds).toEqual(ended ? ['rule'] : []);
  expect(compiled.constraints).toHaveLength(ended ? 0 : 1);
});

test('a save uses up the rules that took part, once for each snapshot', () => {
  const twice: RuleExpiry = { kind: 'rotationsRemaining', remaining: 2 };
  // The ids 'a' and 'ab' begin alike, so a careless match of 'a:s1' would use up both. Rule 'c'
  // took part too, but a date doesn't change with a save.
  const rules = [
    rule(these('s1'), 'student-zone', {}, { id: 'a', expiry: twice }),
    rule(these('s1'), 'student-zone', {}, { id: 'ab', expiry: { kind: 'once' } }),
    rule(these('s1'), 'student-zone', {}, { id: 'c', expiry: { kind: 'untilDate', date: '2026-09-01' } }),
  ];
  const applied = new Set(['a:s1', 'c:s1']);
  const saved = advanceCustomRuleExpiry(rules, 'snap-1', applied);
  expect(saved[0]).toMatchObject({ expiry: { remaining: 1 }, lastAppliedSnapshotId: 'snap-1' });
  expect(saved.slice(1)).toEqual(rules.slice(1));
  // Saving the same snapshot again gives back the very same object, so nothing is counted twice.
  expect(advanceCustomRuleExpiry(saved, 'snap-1', applied)[0]).toBe(saved[0]);
  // Without applied ids each rule counts as having taken part. The one rotation left goes to 0 and
  // stays there.
  const again = advanceCustomRuleExpiry(advanceCustomRuleExpiry(saved, 'snap-2'), 'snap-3');
  expect(again[0]).toMatchObject({ expiry: { remaining: 0 } });
});

test('locks that end by themselves hold until then', () => {
  const lock = (id: string, expiry: RuleExpiry): TemporaryLock => ({
    id,
    kind: 'fixed-seat',
    studentIds: ['s1'],
    seatId: 'R1C1',
    expiry,
  });
  // The desk mates stay in the order given, s3 before s2, unlike the pairs of a rule.
  const mates: TemporaryLock = { id: 'b', kind: 'fixed-desk-mate', studentIds: ['s3', 's2'], expiry: { kind: 'once' } };
  const locks = [lock('a', { kind: 'once' }), mates, lock('c', { kind: 'untilDate', date: '2026-08-31' })];
  // Lock 'c' ended the day before, so it leaves no constraint.
  expect(temporaryLockConstraints(locks, noon).map(({ id, type, parameters }) => [id, type, parameters])).toEqual([
    ['temporary-lock:a', 'fixed_seat', { studentId: 's1', seatId: 'R1C1' }],
    ['temporary-lock:b', 'fixed_desk_mate', { studentAId: 's3', studentBId: 's2' }],
  ]);
  // Only lock 'a' was in the saved plan. Lock 'b' is also meant for once, yet it remains because
  // it hasn't been used.
  const saved = advanceTemporaryLockExpiry(locks, 'snap-1', new Set(['temporary-lock:a']));
  expect(temporaryLockConstraints(saved, noon).map(({ id }) => id)).toEqual(['temporary-lock:b']);
});
