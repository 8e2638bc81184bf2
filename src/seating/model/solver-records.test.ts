/*
 * Runs the input and result checks of the solver on small changes to one valid input and looks for
 * the expected value or error text. Limits are tested from both sides: 20 earlier plans pass and
 * 21 are refused, a seed of 4_294_967_295 passes and the next number is refused. The later tests
 * pin the lenient reading of rule parameters and the rounding of strategy weights.
 */
import { expect, test } from 'vitest';
import { validateStrategyWeights } from '#shell/preferences/model/seating-rules.ts';
import {
  constraintStudentIds,
  finalizeSeatingResult,
  numberParameter,
  parseSeatingSolverInput,
  type SeatingHistoryEntry,
  type SeatingResult,
  stringParameter,
} from './solver-records.ts';
import { DEFAULT_STRATEGY_WEIGHTS, normalizeStrategyWeight } from './strategy-tables.ts';
import { buildInput, buildRoom, constraint } from './testing.ts';

/**
 * The shared base that tests spread and never change in place. The case table below reads it while
 * the file loads, so it has to stand above that table.
 */
const input = buildInput();
const { request } = input;
const history = (length: number): SeatingHistoryEntry[] =>
  Array.from({ length }, () => ({ createdAt: '2026-05-01T08:00:00Z', layout: buildRoom(1, 2), assignments: [] }));
/**
 * The id is the same whatever students are passed, so a request can name `snapshot().snapshotId`
 * and still get a snapshot with other students in it. The coverage counts are not derived from
 * `ids` either.
 */
const snapshot = (...ids: string[]) => ({
  snapshotId: `sps_${'0'.repeat(64)}`,
  policyVersion: 'seating-profile-snapshot-v1',
  generatedAt: '2020-01-01T00:00:00Z',
  expiresAt: '2020-01-01T00:05:00Z',
  coverage: { studentsTotal: 1, studentsWithProfile: 0, valuesPresent: 0, valuesPossible: 3 },
  students: ids.map((studentId) => ({
    studentId,
    features: { heightCm: null, frontSeatNeed: null, talkingTendency: null },
  })),
});

test('what is not given is filled in, what nobody knows is dropped, ids are trimmed', () => {
  // Covers both ways of giving nothing: the first student lacks `enrollmentStatus`, the second has
  // it as null, and both end as ATTENDING. `seat` is a key the schema does not know, so it is
  // missing from the parsed student.
  const students = [
    { id: ' a ', displayName: '王芳', seat: 3 },
    { id: 'b', displayName: '李雷', enrollmentStatus: null, gender: 'M', academicGroup: ' A ' },
  ];
  expect(parseSeatingSolverInput({ ...input, students }).students).toEqual([
    { id: 'a', displayName: '王芳', gender: null, academicGroup: null, enrollmentStatus: 'ATTENDING' },
    { id: 'b', displayName: '李雷', gender: 'M', academicGroup: 'A', enrollmentStatus: 'ATTENDING' },
  ]);
});

// Each change is spread over the input one level deep, so a case that alters one field of the
// request has to spread `request` itself. Where only a field name is expected, the message is the
// general one and the path alone tells the cases apart.
test.each([
  [
    'the same student twice',
    { students: [input.students[0], input.students[0]] },
    ['输入名册中的 Student.id 必须唯一'],
  ],
  [
    'selected twice',
    { request: { ...request, studentIds: ['a', 'a'] } },
    ['studentIds 必须唯一，确保一人一座的输入不重复'],
  ],
  [
    'another room and a snapshot that is not there',
    { request: { ...request, layoutVersionId: 'old', profileSnapshotId: 'sps' } },
    [
      '请求的布局版本必须与输入布局一致（request.layoutVersionId）',
      '请求的画像快照标识必须与输入快照一致（request.profileSnapshotId）',
    ],
  ],
  [
    'a profile of a stranger',
    { request: { ...request, profileSnapshotId: snapshot().snapshotId }, profileSnapshot: snapshot('z') },
    ['画像快照不得包含当前名册之外的学生'],
  ],
  [
    'too long a group',
    { students: [{ id: 'a', displayName: 'a', academicGroup: 'A'.repeat(101) }] },
    ['academicGroup'],
  ],
  ['21 earlier plans', { previousHistory: history(21) }, ['previousHistory']],
  [
    'a time without its zone',
    { previousHistory: [{ ...history(1)[0], createdAt: '2026-05-01T08:00:00' }] },
    ['createdAt'],
  ],
  ['a seed of 33 bits', { request: { ...request, seed: 4_294_967_296 } }, ['request.seed']],
  ['no budget', { request: { ...request, searchBudget: 0 } }, ['request.searchBudget']],
  ['too large a budget', { request: { ...request, searchBudget: 100_001 } }, ['request.searchBudget']],
])('an input is refused with all that is wrong: %s', (_, change, faults) => {
  // `toThrow` with a text looks for a part of the message. A case with two faults therefore passes
  // only if both stand in the one error.
  for (const fault of faults) expect(() => parseSeatingSolverInput({ ...input, ...change })).toThrow(fault);
});

test('the largest that is allowed, and a profile snapshot that has just ended', () => {
  const profileSnapshot = snapshot('a');
  const largest = {
    request: {
      ...request,
      profileSnapshotId: profileSnapshot.snapshotId,
      seed: 4_294_967_295,
      searchBudget: 100_000,
    },
    profileSnapshot,
    previousHistory: history(20),
  };
  expect(parseSeatingSolverInput({ ...input, ...largest })).toMatchObject(largest);
});

test('a result that says one thing and holds another never leaves the solver', () => {
  const seat = { studentId: 'a', seatId: 'R1C1', locked: false, source: 'seeded-generator' as const };
  const result: Omit<SeatingResult, 'seed' | 'solverVersion'> = {
    status: 'feasible',
    assignments: [seat],
    satisfiedConstraints: [],
    softViolations: [],
    explanations: [],
  };
  // Seed 0 must come back as 0 and not be taken for a missing seed.
  const seeded = buildInput({ request: { seed: 0 } });
  expect(finalizeSeatingResult(seeded, result)).toMatchObject({ seed: 0, solverVersion: 'seating-mrv-v5' });
  // The infeasible case keeps its one assignment and has neither conflicts nor suggestions, so
  // three checks fail together and all three texts are expected.
  for (const [change, ...faults] of [
    [{ assignments: [seat, seat] }, '为同一学生分配多个座位', '让多个学生占用同一座位'],
    [{ assignments: [] }, '可行结果必须包含座位分配'],
    [{ status: 'infeasible' }, '不得携带伪成功', '必须返回可定位的冲突', '必须返回可执行的处理建议'],
    [{ status: 'budget-exhausted' }, '不得携带未经完整求解确认的座位分配'],
  ] as const) {
    for (const fault of faults) {
      expect(() => finalizeSeatingResult(input, { ...result, ...change } as SeatingResult)).toThrow(fault);
    }
  }
});

test('parameters are read leniently and untrimmed', () => {
  const rule = constraint('rule', 'group_together', {
    studentIds: ['a', 'b', ' ', 3],
    studentAId: 'b',
    studentId: ' c ',
    studentBId: '  ',
    minimumDistance: '3',
  });
  // The blank text and the 3 are dropped, 'b' is named twice but kept once, and ' c ' keeps its
  // spaces. The distance '3' is text, so the fallback 2 is used.
  expect(constraintStudentIds(rule)).toEqual(['a', 'b', ' c ']);
  expect(stringParameter(rule, 'studentBId')).toBeUndefined();
  expect(numberParameter(rule, 'minimumDistance', 2)).toBe(2);
});

test('a slider near 0 snaps to off, and the account starts with the same weights', () => {
  // `toEqual` tells 0 from -0, so -0.1 has to become a plain 0.
  expect([0.1, -0.1, 0.15, 1.234, Number.NaN].map(normalizeStrategyWeight)).toEqual([0, 0, 0.15, 1.23, 0]);
  expect(validateStrategyWeights({})).toEqual(DEFAULT_STRATEGY_WEIGHTS);
});
