/*
 * Checks how settings become a solver input and how locks and pairs are read back from its
 * constraints. The tests share one class of six and one input, and each rebuild gives a new input,
 * so none depends on another. Most compare the ids or order of what comes out; some ask for the
 * very same record.
 */
import { expect, test } from 'vitest';
import type { CustomSeatRule, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { buildClassroomLayout, defaultClassroomLayout } from './seat-layout.ts';
import {
  createInitialSeatingInput,
  eligibleStudentIds,
  fixedDeskMatePairs,
  fixedSeatMap,
  fixedSeatsToKeep,
  normalizeStudentPair,
  notAdjacentPairs,
  profilesOfClass,
  rebuildSeatingInput,
  rebuildWithRuleSettings,
  strategyWeightsFromToggles,
  withUpdatedHistory,
} from './solver-input.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from './strategy-tables.ts';
import { withoutWeights } from './testing.ts';
import { buildClass } from './testing-draft.ts';

/**
 * By index, so s2 is suspended and s3 is on long leave.
 */
const students = buildClass(6, (index) => ({
  enrollmentStatus: index === 1 ? 'SUSPENDED' : index === 2 ? 'LONG_LEAVE' : 'ATTENDING',
}));
/**
 * The first input seats all six, whatever their status; only a rebuild with `seatingRules` leaves
 * anybody out.
 */
const input = createInitialSeatingInput('class', students, 7);
/**
 * Cuts off the system rules, which stand first in each request. The 3 must follow their number.
 */
const idsOf = ({ request }: typeof input) => request.constraints.map(({ id }) => id).slice(3);

test('weights follow their switches', () => {
  expect(strategyWeightsFromToggles(DEFAULT_SEATING_RULES)).toEqual(withoutWeights);
  const rotating = { ...DEFAULT_SEATING_RULES, 'rotation-fairness': true };
  const { previousSeat, previousNeighbor, previousGroup } = DEFAULT_STRATEGY_WEIGHTS;
  // One switch governs three weights; the others stay at nothing.
  expect(strategyWeightsFromToggles(rotating)).toEqual({
    ...withoutWeights,
    previousSeat,
    previousNeighbor,
    previousGroup,
  });
  // A given weight is passed on as it is, even below zero.
  expect(strategyWeightsFromToggles(rotating, { ...DEFAULT_STRATEGY_WEIGHTS, previousSeat: -1 }).previousSeat).toBe(-1);
});

test.each([
  [true, true, 's1 s4 s5 s6'],
  [false, true, 's1 s2 s4 s5 s6'],
  [false, false, 's1 s2 s3 s4 s5 s6'],
])('without suspended: %s, without long leave: %s', (suspended, leave, ids) => {
  const toggles = { ...DEFAULT_SEATING_RULES, 'exclude-suspended': suspended, 'exclude-long-leave': leave };
  expect(eligibleStudentIds(students, toggles).join(' ')).toBe(ids);
  // Recomputed from the whole class, not from those seated before.
  expect(rebuildSeatingInput(input, { seatingRules: toggles }).request.studentIds.join(' ')).toBe(ids);
});

// Unknown and repeated ids go and the order asked for stays. If nobody asked for is known, the
// first student is seated, but an empty request stays empty.
test.each([
  [
    ['s3', 'gone', 's1', 's3'],
    ['s3', 's1'],
  ],
  [['gone'], ['s1']],
  [[], []],
])('of %j the class seats %j', (studentIds, seated) => {
  expect(rebuildSeatingInput(input, { studentIds }).request.studentIds).toEqual(seated);
});

const rule: CustomSeatRule = {
  id: 'rule',
  subject: { kind: 'class', ids: [] },
  condition: { kind: 'minimize-changes', parameters: {} },
  strength: 'preferred',
};
const mates: TemporaryLock = {
  id: 'mates',
  kind: 'fixed-desk-mate',
  studentIds: ['s5', 's6'],
  expiry: { kind: 'once' },
};
const seat: TemporaryLock = {
  id: 'seat',
  kind: 'fixed-seat',
  studentIds: ['s1'],
  seatId: 'R1C1',
  expiry: { kind: 'once' },
};

test('every rule has its place in the request, and what is not changed stays', () => {
  // Holds one of each oddity: a pair the wrong way round, a student paired with himself, an id
  // with a space before it and an empty seat.
  const full = rebuildWithRuleSettings(
    input,
    { customRules: [rule], temporaryLocks: [mates, seat] },
    {
      notAdjacentPairs: [
        ['s2', 's1'],
        ['s4', 's4'],
      ],
      fixedDeskMatePairs: [['s4', ' s3']],
      fixedSeats: { s6: 'R2C1', s4: 'R2C2', s5: '' },
      emptySeatZone: 'back',
    },
  );
  // The order is that of `constraintsFor`: pairs, desk mates, fixed seats sorted by student,
  // custom rules, temporary locks. The pair s4 with s4 and the empty seat of s5 leave no rule.
  expect(idsOf(full)).toEqual([
    'not-adjacent-s1-s2',
    'fixed-desk-mate-s3-s4',
    'fixed-s4-R2C2',
    'fixed-s6-R2C1',
    'rule',
    'temporary-lock:mates',
    'temporary-lock:seat',
  ]);
  expect(notAdjacentPairs(full.request.constraints)).toEqual([['s1', 's2']]);
  // A temporary lock read back would become one for ever.
  expect(fixedDeskMatePairs(full.request.constraints)).toEqual([['s3', 's4']]);
  // The seat R1C1 of s1 is missing because only a temporary lock holds it.
  expect(fixedSeatMap(full.request.constraints)).toEqual({ s4: 'R2C2', s6: 'R2C1' });

  // With only a seed given, the lists are read out of the constraints and made into rules again;
  // equality shows that nothing is lost on the way.
  const again = rebuildSeatingInput(full, { seed: 8 });
  expect(again).toEqual({ ...full, request: { ...full.request, seed: 8 } });
  // Asks for the same record, which an equal copy would not satisfy.
  expect(again.layout).toBe(full.layout);
  // An empty text clears the zone, whereas leaving the option out would keep `back`.
  expect(rebuildSeatingInput(again, { emptySeatZone: '' }).request.emptySeatZone).toBeUndefined();
  expect(() => rebuildSeatingInput(again, { emptySeatZone: 'x'.repeat(65) })).toThrow();
});

test('rules and locks apply to those who are seated', () => {
  // Without s6 the desk-mate lock lacks one of its two students and falls away, as does the fixed
  // seat of s6.
  const few = rebuildWithRuleSettings(
    input,
    { customRules: [rule], temporaryLocks: [mates, seat] },
    { studentIds: ['s5', 's1'], fixedSeats: { s6: 'R2C1' } },
  );
  expect(idsOf(few)).toEqual(['rule', 'temporary-lock:seat']);
  // Neither seat id is in this layout, so both locks are left out instead of failing.
  const elsewhere = [
    { ...seat, seatId: 'room-desk-1-seat-1' },
    { ...seat, seatId: ' ' },
  ];
  expect(idsOf(rebuildWithRuleSettings(input, { customRules: [], temporaryLocks: elsewhere }))).toEqual([]);
  // The rule stands just before the lock. Its students come in the order of the class, though s5
  // was asked for first.
  expect(few.request.constraints.at(-2)?.parameters).toEqual({ studentIds: ['s1', 's5'] });
});

test('a pair is the same from either side', () => {
  // Trimming comes before sorting and comparing, so spaces make neither another order nor another
  // student.
  expect(normalizeStudentPair('b ', 'a')).toEqual(['a', 'b']);
  expect(normalizeStudentPair('a', ' a')).toBeUndefined();
  expect(normalizeStudentPair('a', ' ')).toBeUndefined();
});

test('the lock of a child on leave waits, as do those in the other room', () => {
  const room = defaultClassroomLayout(6);
  // The switches leave s2 unseated, and the lock of s1 occupies R1C1.
  const seated = rebuildSeatingInput(input, {
    seatingRules: DEFAULT_SEATING_RULES,
    fixedSeats: { s1: 'R1C1' },
    layout: room,
  });
  // s1 has a newer lock, s3 wants the seat s1 now holds, s4 is seated without a lock in the input,
  // and R9C9 does not exist. Only s2, who is away and whose seat is free, keeps the stored one.
  const stored = { s1: 'R2C2', s2: 'R2C1', s3: 'R1C1', s4: 'R2C2', s5: 'R9C9', s6: 'desk' };
  const other = buildClassroomLayout(1, 1);
  const laboratory = { ...other, seats: other.seats.map((one) => ({ ...one, seatId: 'desk' })) };
  expect(fixedSeatsToKeep(stored, seated)).toEqual({ s1: 'R1C1', s2: 'R2C1' });
  // `desk` is not in the input's room but is in the one set up, so the lock of s6 is kept although
  // s6 is seated.
  expect(fixedSeatsToKeep(stored, seated, laboratory)).toEqual({ s1: 'R1C1', s2: 'R2C1', s6: 'desk' });
});

test('an input takes another history only when it says something else', () => {
  // An input without a history counts as having an empty one.
  expect(withUpdatedHistory(input, [])).toBeUndefined();
  const history = [{ id: 'snap', layout: input.layout, assignments: [] }];
  const updated = withUpdatedHistory(input, history);
  expect(updated?.previousHistory).toEqual(history);
  // A clone has the same content, and content is what is compared.
  expect(updated && withUpdatedHistory(updated, structuredClone(history))).toBeUndefined();
});

test('profiles of children whom the page does not know are left out', () => {
  const features = { heightCm: 150, frontSeatNeed: null, talkingTendency: null };
  const coverage = { studentsTotal: 2, studentsWithProfile: 2, valuesPresent: 2, valuesPossible: 6 };
  // Holds s1 and a student called `new`, who is not in the class.
  const snapshot = {
    snapshotId: `sps_${'0'.repeat(64)}`,
    policyVersion: 'seating-profile-snapshot-v1' as const,
    generatedAt: '2026-09-01T00:00:00Z',
    expiresAt: '2026-09-01T02:00:00Z',
    coverage,
    students: ['s1', 'new'].map((studentId) => ({ studentId, features })),
  };
  expect(() => rebuildSeatingInput(input, { profileSnapshot: snapshot })).toThrow('画像快照不得包含当前名册之外的学生');
  // Filtering takes out the student but leaves `coverage` and the snapshot id as they were.
  const known = rebuildSeatingInput(input, { profileSnapshot: profilesOfClass(snapshot, students) });
  expect(known.request).toMatchObject({
    profileSnapshotId: snapshot.snapshotId,
    strategy: { id: 'profile-aware-feasible' },
  });
  // Null removes the snapshot, and the strategy goes back with it; leaving the option out would
  // keep both.
  expect(rebuildSeatingInput(known, { profileSnapshot: null }).request).toMatchObject({
    profileSnapshotId: null,
    strategy: { id: 'seeded-feasible' },
  });
});
