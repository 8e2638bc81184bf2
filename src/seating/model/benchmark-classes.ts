/*
 * Builds complete solver inputs whose content follows from a number of students, a set of rules
 * and a seed. One random source feeds the earlier plans, the order in which students are handed to
 * rules, the seats of fixed students and the profiles, in that sequence. Adding, removing or
 * moving a draw therefore changes the class that a seed stands for. Rules get their students
 * through `take`, which removes them from a shuffled list, so no student is handed out twice.
 */
import { defaultClassroomLayout } from './seat-layout.ts';
import { createSeededRandom, type RandomSource, seededShuffle } from './seeded-random.ts';
import {
  parseSeatingSolverInput,
  type SeatingConstraint,
  type SeatingConstraintType,
  type SeatingSolverInput,
  type SeatLayout,
} from './solver-records.ts';
import { DEFAULT_STRATEGY_WEIGHTS, SYSTEM_SEATING_CONSTRAINTS } from './strategy-tables.ts';

// Classes made up from a seed, with everything known about everybody, ten earlier plans and every switch on.

type Rules = (take: (count: number) => string[], layout: SeatLayout, random: RandomSource) => SeatingConstraint[];

/**
 * The id is made of type and parameters, so two rules with the same content would share it.
 */
const required = (type: SeatingConstraintType, parameters: Record<string, unknown>): SeatingConstraint => ({
  id: `${type}:${JSON.stringify(parameters)}`,
  type,
  strength: 'hard',
  weight: 0,
  parameters,
  enabled: true,
  source: 'teacher',
});

/**
 * Joins neighbours in the list: a, b, c, d gives a-b and c-d. The number of ids must be even, or
 * the last one has no partner.
 */
const pairs = (type: SeatingConstraintType, ids: readonly string[]) =>
  ids.flatMap((studentAId, index) =>
    index % 2 === 0 ? [required(type, { studentAId, studentBId: ids[index + 1] })] : [],
  );

/**
 * Everybody with everybody after them, so each pair comes once: 3 ids give 3 rules, 8 ids give 28.
 */
const apart = (ids: readonly string[], minimumDistance: number) =>
  ids.flatMap((studentAId, index) =>
    ids.slice(index + 1).map((studentBId) => required('minimum_distance', { studentAId, studentBId, minimumDistance })),
  );

/** What a teacher asks for on an ordinary day. */
const everyday: Rules = (take, layout, random) => {
  // Shuffled once and read from the front, so the two fixed students get different seats. Inactive
  // seats are left out, as nobody could be put there.
  const seats = seededShuffle(
    layout.seats.filter(({ active }) => active),
    random,
  );
  // Takes 2 + 12 + 8 + 4 + 3 = 29 students, each bound by one kind of rule only.
  return [
    ...take(2).map((studentId, index) => required('fixed_seat', { studentId, seatId: seats[index]?.seatId })),
    ...pairs('not_adjacent', take(12)),
    ...pairs('fixed_desk_mate', take(8)),
    ...take(4).map((studentId) => required('student_zone', { studentId, rows: [1, 2, 3] })),
    ...apart(take(3), 3),
  ];
};

/**
 * The everyday rules take their 29 students first; the two groups take 8 more, 37 in all.
 */
const groups: Rules = (take, ...room) => [
  ...everyday(take, ...room),
  required('group_separate', { studentIds: take(4) }),
  required('group_together', { studentIds: take(4) }),
];

/**
 * Two students for each pair: 18 pairs need 36 of 45, and 30 pairs bind all 60.
 */
const deskMates =
  (count: number): Rules =>
  (take) =>
    pairs('fixed_desk_mate', take(2 * count));

/**
 * `students` must cover what the rules take, since `take` gives fewer ids without complaint when
 * the list runs out.
 */
export const BENCHMARK_SETS: { name: string; students: number; rules: Rules }[] = [
  { name: 'everyday rules', students: 45, rules: everyday },
  { name: 'everyday rules', students: 60, rules: everyday },
  { name: 'and leaders apart, friends together', students: 45, rules: groups },
  { name: 'and leaders apart, friends together', students: 60, rules: groups },
  { name: '18 pairs of desk mates', students: 45, rules: deskMates(18) },
  { name: '25 pairs of desk mates', students: 60, rules: deskMates(25) },
  { name: '30 pairs of desk mates', students: 60, rules: deskMates(30) },
  { name: 'eight far from each other', students: 60, rules: (take) => apart(take(8), 3) },
];

const EARLIER_PLANS = 10;
const DAY = 86_400_000;
/**
 * The request and the snapshot both carry this id, so it is kept in one place.
 */
const SNAPSHOT_ID = `sps_${'0'.repeat(64)}`;

export function benchmarkClass(students: number, rules: Rules, seed: number): SeatingSolverInput {
  const random = createSeededRandom(seed);
  // A value listed more than once is drawn more often: 'NONE' stands three times among five needs
  // for a front seat, so it comes up in about 60% of draws.
  const anyOf = <Value>(...values: Value[]) => values[Math.floor(random() * values.length)] as Value;
  // Padded to three digits, so that sorting as text keeps the order of the numbers.
  const ids = Array.from({ length: students }, (_, index) => `student-${String(index + 1).padStart(3, '0')}`);
  const layout = defaultClassroomLayout(students);
  const seatIds = layout.seats.filter(({ active }) => active).map(({ seatId }) => seatId);
  // Plan 0 is the newest and each next one is seven days older, so plan 9 lies 63 days before it.
  // Plan 0 also serves as the previous assignments below.
  const history = Array.from({ length: EARLIER_PLANS }, (_, index) => ({
    id: `plan-${index}`,
    createdAt: new Date(Date.UTC(2026, 5, 1) - index * 7 * DAY).toISOString(),
    layout,
    assignments: seededShuffle(seatIds, random).map((seatId, place) => ({ studentId: ids[place] ?? '', seatId })),
  }));
  // A shuffled copy that the rules use up; `ids` itself stays whole for the students and profiles.
  const unbound = seededShuffle(ids, random);
  // Properties are evaluated from top to bottom, so the rules draw first, then gender and group,
  // then the profiles. Each profile has three features, hence 3 * students values in the coverage.
  return parseSeatingSolverInput({
    request: {
      spaceId: 'class',
      layoutVersionId: layout.layoutVersionId,
      studentIds: ids,
      profileSnapshotId: SNAPSHOT_ID,
      constraints: [...SYSTEM_SEATING_CONSTRAINTS, ...rules((count) => unbound.splice(0, count), layout, random)],
      strategy: { id: 'profile-aware-feasible', version: '1.0.0' },
      strategyWeights: DEFAULT_STRATEGY_WEIGHTS,
      seed,
      searchBudget: 256,
    },
    students: ids.map((id) => ({
      id,
      displayName: id,
      gender: anyOf('M', 'F'),
      academicGroup: anyOf('A', 'B', 'C'),
    })),
    layout,
    profileSnapshot: {
      snapshotId: SNAPSHOT_ID,
      policyVersion: 'seating-profile-snapshot-v1',
      generatedAt: '2026-06-01T00:00:00Z',
      expiresAt: '2026-06-01T02:00:00Z',
      coverage: {
        studentsTotal: students,
        studentsWithProfile: students,
        valuesPresent: 3 * students,
        valuesPossible: 3 * students,
      },
      students: ids.map((studentId) => ({
        studentId,
        features: {
          heightCm: Math.round(130 + random() * 50),
          frontSeatNeed: anyOf('NONE', 'NONE', 'NONE', 'PREFER', 'REQUIRED'),
          talkingTendency: anyOf('LOW', 'MEDIUM', 'HIGH'),
        },
      })),
    },
    previousAssignments: history[0]?.assignments.map((one) => ({
      ...one,
      locked: false,
      source: 'seeded-generator',
    })),
    previousHistory: history,
  });
}
