/*
 * Checks the seating solver from outside, by what it returns for small rooms and for whole
 * benchmark classes. Plans are turned into a map from student to seat and held against the rules,
 * which are written out here a second time so that a slip in the solver's own checks can't hide
 * itself. Further tests pin down how failure is reported, where spare seats end up, how few
 * students move, and how several candidates are seeded and ranked. Exact seats, seeds and
 * sentences are expected in places, so a change in the search or its wording can show up here.
 */
import { describe, expect, test } from 'vitest';
import { BENCHMARK_SETS, benchmarkClass } from './benchmark-classes.ts';
import { defaultClassroomLayout } from './seat-layout.ts';
import { solveCandidates } from './solve-candidates.ts';
import { parseAndSolveSeating, solveSeating } from './solve-seating.ts';
import type {
  SeatAssignment,
  SeatingConstraint,
  SeatingResult,
  SeatingSolverInput,
  SeatNode,
} from './solver-records.ts';
import { buildInput, buildRoom, constraint, withoutWeights } from './testing.ts';

/**
 * Padded to two digits, s01 to s60, so that sorting as text keeps the order of the numbers.
 */
const ids = (count: number) => Array.from({ length: count }, (_, index) => `s${String(index + 1).padStart(2, '0')}`);
const seatsOf = ({ assignments }: SeatingResult) =>
  Object.fromEntries(assignments.map(({ studentId, seatId }) => [studentId, seatId]));
const apart = (studentAId: string, studentBId: string) =>
  constraint(`${studentAId}|${studentBId}`, 'not_adjacent', { studentAId, studentBId });
/**
 * Pairs the first student with the first seat and so on. The list of seats must be at least as
 * long as that of the students, or the rest get an empty seat id.
 */
const inOrder = (students: readonly string[], seats: readonly SeatNode[]): SeatAssignment[] =>
  students.map((studentId, index) => ({
    studentId,
    seatId: seats[index]?.seatId ?? '',
    locked: false,
    source: 'seeded-generator',
  }));

/** The rules once more, written as a teacher would read them off the chart. */
function brokenRules({ layout, request }: SeatingSolverInput, result: SeatingResult): string[] {
  const places = seatsOf(result);
  // A rule without the asked parameter finds no seat, and the cast hides the undefined. That is
  // why shareDesk and groups are functions: they read seats only for the rule types that have
  // them.
  const seatOf = (id: unknown) => layout.seats.find(({ seatId }) => seatId === places[String(id)]) as SeatNode;
  const keeps = ({ type, parameters }: SeatingConstraint) => {
    const { studentId, seatId, rows, studentIds, minimumDistance } = parameters;
    const [a, b] = [seatOf(parameters.studentAId), seatOf(parameters.studentBId)];
    // Neighbours are measured on x and not on the column number, and must differ by exactly 1
    // within the same row.
    const shareDesk = () => a.row === b.row && Math.abs(a.x - b.x) === 1;
    const groups = () => (studentIds as string[]).map((id) => seatOf(id).groupId);
    if (type === 'fixed_seat') return seatOf(studentId).seatId === seatId;
    if (type === 'student_zone') return (rows as number[]).includes(seatOf(studentId).row);
    if (type === 'not_adjacent') return !shareDesk();
    if (type === 'fixed_desk_mate') return shareDesk();
    if (type === 'minimum_distance') {
      // Far enough along one axis will do. With a minimum of 2, seats at x 1, y 1 and x 2, y 3
      // keep the rule: x differs by 1 only, but y by 2.
      return Math.abs(a.x - b.x) >= Number(minimumDistance) || Math.abs(a.y - b.y) >= Number(minimumDistance);
    }
    // A set drops duplicates, so it is as large as the list only when no two students share a
    // group.
    if (type === 'group_separate') return new Set(groups()).size === groups().length;
    if (type === 'group_together') return new Set(groups()).size === 1;
    // Rule types not named above count as kept, so an empty list of broken rules says nothing
    // about them.
    return true;
  };
  return request.constraints.filter((rule) => !keeps(rule)).map(({ id }) => id);
}

test.each(BENCHMARK_SETS)('a plan for $students with $name keeps every rule', ({ students, rules }) => {
  for (const seed of [1, 2]) {
    const input = benchmarkClass(students, rules, seed);
    const result = solveSeating(input);
    expect(result).toMatchObject({ status: 'feasible', seed, solverVersion: 'seating-mrv-v5' });
    // Only the seated ids are sorted, so this also relies on the benchmark listing its students in
    // sorted order.
    expect(Object.keys(seatsOf(result)).sort()).toEqual(input.request.studentIds);
    // As many different seats as students means that nobody shares one.
    expect(new Set(Object.values(seatsOf(result))).size).toBe(students);
    expect(brokenRules(input, result)).toEqual([]);
    // Solving a deep copy must give an equal result, so a plan can't depend on object identity or
    // on anything left over from the first run.
    expect(solveSeating(structuredClone(input))).toEqual(result);
  }
});

describe('without a plan', () => {
  test('contradictions are named before anything is tried', () => {
    const rules = [
      constraint('fix-a', 'fixed_seat', { studentId: 'a', seatId: 'R1C1' }),
      constraint('fix-b', 'fixed_seat', { studentId: 'b', seatId: 'R1C1' }),
    ];
    const result = solveSeating(buildInput({ rules }));
    expect(result).toMatchObject({ status: 'infeasible', assignments: [], softViolations: [] });
    // Of two claims to one seat the earlier counts as satisfied, so fix-a is listed here and fix-b
    // is not.
    expect(result.satisfiedConstraints).toEqual(['hard-seat-availability', 'hard-capacity', 'fix-a']);
    expect(result.explanations).toEqual([
      '生成已停止：硬约束预检发现冲突，没有输出伪成功座位方案。',
      '座位 R1C1 同时被 a 和 b 占用。',
    ]);
    expect(result.suggestions).toEqual(['为每名学生分配不同的固定座位。']);
  });

  // A zone of a single seat binds as tightly as a fixed seat, but is stated as a zone rule.
  const inFront = (studentId: string) =>
    constraint(`zone-${studentId}`, 'student_zone', { studentId, seatIds: ['R1C1'] });
  test.each<[string, SeatingConstraint[], string[]]>([
    ['two on one seat', [inFront('a'), inFront('b')], ['zone-b']],
    ['a group that nobody can leave', [constraint('on', 'group_rotation', { studentIds: ['a', 'b'] })], ['on']],
    [
      'too few in a group',
      [
        constraint('least', 'group_capacity', { groupId: 'group-1', minimum: 3 }),
        constraint('most', 'group_capacity', { groupId: 'group-1', maximum: 2 }),
      ],
      ['least'],
    ],
  ])('a search that ends is a proof: %s', (_, rules, expected) => {
    // Each column is a group of its own, so group-1 has just two seats and a minimum of 3 can't be
    // reached there.
    const layout = buildRoom(2, 2, { change: ({ column }) => ({ groupId: `group-${column}` }) });
    // The budget is generous for four seats, so the search runs out of possibilities before it
    // runs out of nodes. Only then may the status be infeasible and not budget-exhausted.
    const result = solveSeating(buildInput({ layout, rules, request: { searchBudget: 100_000 } }));
    expect(result.status).toBe('infeasible');
    expect(result.conflicts?.map(({ ruleId }) => ruleId)).toEqual(expected);
  });

  test('a spent budget is no proof, and one node for each student is enough for a plan', () => {
    const tight = solveSeating(buildInput({ request: { searchBudget: 3 } }));
    expect(tight).toMatchObject({ status: 'budget-exhausted', assignments: [], suggestions: [expect.any(String)] });
    expect(tight.conflicts).toMatchObject([{ code: 'search-budget-exhausted', ruleId: 'search-budget' }]);
    // The same input with one node more: 3 fall short and 4 are enough, which puts the border
    // exactly between them.
    expect(solveSeating(buildInput({ request: { searchBudget: 4 } })).status).toBe('feasible');
  });
});

test('without a proof the rules that could not be met are named', () => {
  // Nine in a zone of eight seats.
  const rules = ids(9).map((studentId) => constraint(studentId, 'student_zone', { studentId, rows: [1] }));
  // The room has 32 seats for 20 students, so only the front row is short of space, not the room
  // as a whole.
  const result = solveSeating(buildInput({ layout: buildRoom(4, 8), rules, request: { studentIds: ids(20) } }));
  expect(result.status).toBe('budget-exhausted');
  expect(result.conflicts).toHaveLength(1);
  // Any of the nine may be the one left over, so the pattern accepts s01 to s09 and not one fixed
  // name.
  expect(result.explanations.at(-1)).toMatch(/^学生 s0\d 的座位不符合区域规则。$/);
});

test('students with fixed seats are locked there, and need no search', () => {
  const places = { a: 'R3C4', b: 'R1C1' };
  const rules = Object.entries(places).map(([studentId, seatId]) =>
    constraint(`fix-${studentId}`, 'fixed_seat', { studentId, seatId }),
  );
  const result = solveSeating(buildInput({ students: [{ id: 'a' }, { id: 'b' }], rules }));
  expect(result.assignments).toEqual([
    { studentId: 'a', seatId: 'R3C4', locked: true, source: 'fixed-seat' },
    { studentId: 'b', seatId: 'R1C1', locked: true, source: 'fixed-seat' },
  ]);
  expect(result.explanations.slice(0, 2)).toEqual([
    '使用 seed 1 生成一人一座方案；MRV 回溯检查 0 个求解节点。',
    '在预算内评估 0 次局部交换；固定座位 2 个，不可用座位 0 个。',
  ]);
});

describe('spare seats', () => {
  // 64 seats for 45 students leave 19 spare in the tests below.
  const layout = buildRoom(8, 8, { aisleAfter: 4 });
  const students = ids(45);
  const emptySeats = (request: Partial<SeatingSolverInput['request']>, rules: SeatingConstraint[] = []) => {
    const taken = new Set(
      Object.values(
        seatsOf(solveSeating(buildInput({ layout, rules, request: { studentIds: students, ...request } }))),
      ),
    );
    return layout.seats.filter(({ seatId }) => !taken.has(seatId));
  };
  // Three rules that restrict where students can sit, one of them holding s07 at the back, where
  // the spare seats are meant to gather.
  const bound = [
    constraint('back', 'student_zone', { studentId: 's07', zones: ['back'] }),
    apart('s01', 's02'),
    constraint('mates', 'fixed_desk_mate', { studentAId: 's10', studentBId: 's11' }),
  ];

  test('gather at the back, whoever has to stay there', () => {
    for (const seed of [1, 2, 3]) {
      const rows = emptySeats({ seed }, bound).map(({ row }) => row);
      // Rows 6 to 8 have 24 seats. With 18 of the 19 spare ones there, at most one lies further
      // forward.
      expect(rows.filter((row) => row >= 6).length).toBeGreaterThanOrEqual(18);
    }
  });

  test('leave nobody behind a seat that a rule about the size of groups leaves open', () => {
    const rule = constraint('size', 'group_capacity', { groupId: 'group-1', maximum: 8 });
    for (const seed of [1, 2, 3, 4, 5]) {
      const input = buildInput({ layout, rules: [rule], request: { studentIds: students, seed } });
      const taken = new Set(Object.values(seatsOf(solveSeating(input))));
      const rowsOf = (isTaken: boolean) =>
        layout.seats
          .filter(({ seatId, groupId }) => groupId !== 'group-1' && taken.has(seatId) === isTaken)
          .map(({ row }) => row);
      // Outside group-1 the rearmost taken row may equal the foremost row with a gap, but not lie
      // behind it: 6 and 6 pass, 7 and 6 fail.
      expect(Math.max(...rowsOf(true))).toBeLessThanOrEqual(Math.min(...rowsOf(false)));
    }
  });

  test('are scattered, or kept in a zone', () => {
    const scattered = emptySeats({ emptySeatStrategy: 'scatter' });
    expect(new Set(scattered.map(({ row }) => row)).size).toBe(8);
    const inFront = emptySeats({ emptySeatStrategy: 'zone', emptySeatZone: 'front' });
    expect(inFront.filter(({ zone }) => zone === 'front')).toHaveLength(16);
  });

  test('are scattered evenly', () => {
    const row = buildRoom(1, 10);
    const request = { studentIds: ids(7), emptySeatStrategy: 'scatter' as const };
    const taken = new Set(Object.values(seatsOf(solveSeating(buildInput({ layout: row, request })))));
    // Three gaps among ten seats, with two students before each of them and one after the last.
    expect(row.seats.filter(({ seatId }) => !taken.has(seatId)).map(({ column }) => column)).toEqual([3, 6, 9]);
  });

  test('stay where they are when a wish is turned round', () => {
    const strategyWeights = { ...withoutWeights, previousSeat: -1 };
    // Skipping the first 19 of 64 seats leaves exactly 45, one for each student.
    const previousAssignments = inOrder(students, layout.seats.slice(19));
    const input = buildInput({ layout, previousAssignments, request: { studentIds: students, strategyWeights } });
    expect(seatsOf(solveSeating(input))).toEqual(
      Object.fromEntries(previousAssignments.map(({ studentId, seatId }) => [studentId, seatId])),
    );
  });
});

describe('least change', () => {
  const students = ids(60);
  const layout = defaultClassroomLayout(60);
  // Inactive seats are left out, so that everybody starts on a seat that is in use.
  const previousAssignments = inOrder(
    students,
    layout.seats.filter(({ active }) => active),
  );
  const least = constraint('least', 'minimize_changes', { studentIds: students }, { strength: 'soft', weight: 1.5 });
  const moved = (...rules: SeatingConstraint[]) => {
    const places = seatsOf(
      solveSeating(buildInput({ layout, previousAssignments, rules, request: { studentIds: students } })),
    );
    return previousAssignments.filter(({ studentId, seatId }) => places[studentId] !== seatId);
  };

  test('nobody moves without need, and two when two are to be parted', () => {
    expect(moved(least)).toEqual([]);
    const pair = moved(least, apart('s01', 's02')).map(({ studentId }) => studentId);
    // One exchange parts the pair and moves two students. One of them must be from the pair, or
    // the two would still sit as before.
    expect(pair).toHaveLength(2);
    expect(pair.some((id) => id === 's01' || id === 's02')).toBe(true);
  });

  test('whoever is locked on a seat takes it from who had it', () => {
    const lock = constraint('lock', 'fixed_seat', { studentId: 's01', seatId: 'R5C5' });
    // Those two are s01 and whoever had R5C5; everybody else stays.
    expect(moved(least, lock)).toHaveLength(2);
  });
});

test('several plans come best first, each from its own seed', () => {
  const input = benchmarkClass(45, BENCHMARK_SETS[0]?.rules ?? (() => []), 1);
  const request = { ...input.request, seed: 20_260_724 };
  const progress: number[][] = [];
  const results = solveCandidates({ ...input, request }, 7, (...step) => progress.push(step));
  // Seven are asked for, but the count is capped at 5, and progress is reported against the capped
  // total.
  expect(progress).toEqual([1, 2, 3, 4, 5].map((done) => [done, 5]));
  // Each seed adds 0x9e3779b9 to the one before, modulo 2 to the power of 32: 20260724 gives
  // 2674696493, and the next sum wraps round to 1034164966. They are sorted here because the
  // results come by score.
  expect(results.map(({ seed }) => seed).sort((a, b) => a - b)).toEqual([
    20_260_724, 1_034_164_966, 2_048_069_208, 2_674_696_493, 3_688_600_735,
  ]);
  const scores = results.map(({ score = -1 }) => score);
  expect(scores).toEqual([...scores].sort((a, b) => b - a));
  const [best] = results;
  // Solving again with the seed of the best candidate gives the same plan, so a candidate can be
  // repeated from its seed alone.
  expect(parseAndSolveSeating({ ...input, request: { ...request, seed: best?.seed } })).toEqual(best);
});

// The count is rounded down and is at least 1; NaN also falls back to 1.
test.each([
  [0, 1],
  [2.9, 2],
  [Number.NaN, 1],
])('asked for %d plans, %d are made; without a plan they come by seed', (count, expected) => {
  const rules = [constraint('on', 'group_rotation', { studentIds: ['a', 'b'] })];
  const results = solveCandidates(buildInput({ rules, request: { seed: 4_294_967_295 } }), count);
  // The highest seed wraps round to 0x9e3779b8 for the second candidate. That is the smaller
  // number, so it comes first although it was made last; with a single plan only the seed of the
  // request remains.
  expect(results.map(({ seed }) => seed)).toEqual([0x9e37_79b8, 4_294_967_295].slice(-expected));
});
